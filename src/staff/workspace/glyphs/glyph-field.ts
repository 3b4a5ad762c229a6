// The text fields that take clinical symbols, and how a symbol gets into them.

export type GlyphField = HTMLInputElement | HTMLTextAreaElement;

/** The marks of such a field: spread them on it. The id has to be unique on its screen. */
export const glyphField = (id: string) => ({ "data-glyph": "1", "data-glyph-id": id }) as const;

export const isGlyphField = (element: unknown): element is GlyphField =>
  (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) &&
  element.matches('[data-glyph="1"]');

export function findGlyphField(id: string): GlyphField | null {
  const field = document.querySelector(`[data-glyph-id="${CSS.escape(id)}"]`);
  return isGlyphField(field) ? field : null;
}

/** Whether somebody could type in it now: it is on the page, and neither read-only nor disabled. */
export const takesText = (field: GlyphField | null): field is GlyphField =>
  field?.isConnected === true && field.matches(":read-write");

/**
 * Replaces the selected text, or inserts at the cursor, which then stands after the new text. While a phone's keyboard
 * is composing a word, the value is set directly: that ends the word, and the next letter doesn't replace the symbol.
 */
export function insertAtCursor(field: GlyphField, text: string, isComposing: boolean): void {
  if (isComposing || !typeInto(field, text)) writeInto(field, text);
}

/**
 * Inserts the text as if it were typed, so that the browser can undo it. Returns false when that isn't possible, as
 * when the focus is neither in the field nor in the palette. People who work by keyboard stay in the palette.
 */
function typeInto(field: GlyphField, text: string): boolean {
  const focused = document.activeElement;
  const key = focused?.closest<HTMLElement>("#glyph-pop [data-code]");
  if (focused !== field && !key) return false;
  if (key) field.focus({ preventScroll: true });
  const isTyped = document.execCommand?.("insertText", false, text);
  key?.focus({ preventScroll: true });
  return isTyped;
}

/** Sets the value with the browser's own setter: otherwise React would not notice the change. */
function writeInto(field: GlyphField, text: string): void {
  const { value } = field;
  const start = field.selectionStart ?? value.length;
  const end = field.selectionEnd ?? start;
  const written = value.slice(0, start) + text + value.slice(end);
  setValue(field, written);
  if (field.value !== written) setValue(field, value); // a number field clears itself when it gets a symbol
  field.dispatchEvent(new Event("input", { bubbles: true }));
  placeCursor(field, start + text.length);
}

export function placeCursor(field: GlyphField, at: number): void {
  try {
    field.setSelectionRange(at, at);
  } catch {
    // an e-mail field doesn't let pages move its cursor
  }
}

function setValue(field: GlyphField, value: string): void {
  const kind = field instanceof HTMLInputElement ? HTMLInputElement : HTMLTextAreaElement;
  Object.getOwnPropertyDescriptor(kind.prototype, "value")?.set?.call(field, value);
}
