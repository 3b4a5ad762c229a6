/** The text with 0 to 9 in place of the digits that Arabic and Persian keyboards type. */
export const latinDigits = (text: string): string =>
  text.replace(/[٠-٩۰-۹]/g, (digit) => String(digit.charCodeAt(0) & 0xf));

/** What counts when texts are compared: blanks around them and the kind of their digits don't. */
export const comparable = (text: string): string => latinDigits(text).trim();
