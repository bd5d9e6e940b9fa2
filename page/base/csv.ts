/** A text from outside as a cell of a table with commas: never a formula, also where ";" or tabs part the cells. */
export function csvText(text: string): string {
  const harmless = text.replace(/(^|[;\t\r\n])(?=[\s"]*[=+\-@]|[\t\r])/g, "$1'");
  return /[",\r\n]/.test(harmless) ? `"${harmless.replaceAll('"', '""')}"` : harmless;
}
