// In which numbering the clinic reads its teeth.
export function ToothNumberingCard() {
  return null;
}
