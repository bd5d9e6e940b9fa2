export const templates: Record<string, string> = {
  tplSearchBox:
    'Looks through titles, descriptions, keywords and code of all categories. Empty shows the chosen category again.',
};
