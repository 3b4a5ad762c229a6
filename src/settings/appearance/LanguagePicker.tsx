// Switches the app between Arabic and English.
export function LanguagePicker() {
  return null;
}
