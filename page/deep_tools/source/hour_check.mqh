string hours = "," + BlockedHours + ",";
StringReplace(hours, " ", "");
// 3, 03 or 03:xx
StringReplace(hours, ":xx", "");
return StringFind(hours, StringFormat(",%d,", now.hour)) < 0 && StringFind(hours, StringFormat(",%02d,", now.hour)) < 0;
