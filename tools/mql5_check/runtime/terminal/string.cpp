// The members of MQL5's string, which programs only see declared.
#include <string>

#include "prelude.hpp"

namespace mql {

string::string() : units(*new std::u16string) {}
string::string(mql_null_t) : string() {}
string::string(const std::u16string& text) : units(*new std::u16string(text)), is_null(false) {}
string::string(const char16_t* text, std::size_t length)
    : units(*new std::u16string(text, length)), is_null(false) {}
string::string(const string& other) : units(*new std::u16string(other.units)), is_null(other.is_null) {}
string::string(string&& other) : string() { *this = std::move(other); }
string::~string() { delete &units; }

string& string::operator=(const string& other) {
  units = other.units;
  is_null = other.is_null;
  return *this;
}
string& string::operator=(string&& other) {
  units.swap(other.units);
  is_null = other.is_null;
  return *this;
}

ushort string::operator[](mql_long index) const {
  if (index < 0 || index >= Length()) mql_fail("string index out of range");
  return units[index];
}
int string::Length() const { return static_cast<int>(units.size()); }
ushort string::GetChar(int index) const { return index >= 0 && index < Length() ? units[index] : 0; }

string& string::operator+=(const string& other) {
  units += other.units;
  is_null = false;
  return *this;
}
string operator+(const string& left, const string& right) { return string(left.units + right.units); }

int string::compare(const string& other) const { return units.compare(other.units); }

}  // namespace mql
