// What the PDF and the Word file have in common on paper. Sizes are in points.
export type Style = { size: number; color: string; isBold?: boolean };

/** As on the papers that the app prints in its usual colours. */
export const ACCENT = "#1257c6";
/** Behind the letterhead and the heads of tables. */
export const BAND = "#e6edf8";
export const HAIRLINE = "#d5dbe3";
const INK = "#1c2420";
export const SOFT = "#5c6660";

export const MARGIN = 40;

export const TEXT: Style = { size: 10, color: INK };
export const STRONG: Style = { ...TEXT, isBold: true };
export const SMALL: Style = { size: 8.5, color: SOFT };
export const COLUMN: Style = { ...SMALL, isBold: true };
export const FACT: Style = { size: 11, color: INK, isBold: true };
export const HEADING: Style = { size: 11, color: ACCENT, isBold: true };
export const CLINIC: Style = { size: 15, color: INK, isBold: true };
export const LETTER: Style = { size: 22, color: ACCENT, isBold: true };
export const TITLE: Style = { size: 17, color: ACCENT, isBold: true };
export const TOTAL: Style = { size: 15, color: ACCENT, isBold: true };

/** For what remains to be paid: red while somebody owes it. */
export const restStyle = (isOwed: boolean): Style => ({ ...STRONG, color: isOwed ? "#8a1c12" : "#1e6b41" });
