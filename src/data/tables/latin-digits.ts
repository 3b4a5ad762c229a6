/** The text with 0 to 9 in place of the digits that Arabic and Persian keyboards type. */
export const latinDigits = (text: string): string =>
  text.replace(/[٠-٩۰-۹]/g, (digit) => String(digit.charCodeAt(0) & 0xf));
