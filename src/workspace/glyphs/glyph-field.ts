// The text fields that take clinical symbols, and how a symbol gets into them.

export type GlyphField = HTMLInputElement | HTMLTextAreaElement;

/** The marks of such a field, to be spread on it. The id is unique on its screen. */
export const glyphField = (id: string) => ({ "data-glyph": "1", "data-glyph-id": id }) as const;

export const isGlyphField = (element: unknown): element is GlyphField =>
  (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) &&
  element.matches('[data-glyph="1"]');

export function findGlyphField(id: string): GlyphField | null {
  const field = document.querySelector(`[data-glyph-id="${CSS.escape(id)}"]`);
  return isGlyphField(field) ? field : null;
}

/** Somebody could type in it now: it is on the page and neither locked nor out of use. */
export const takesText = (field: GlyphField | null): field is GlyphField =>
  field?.isConnected === true && field.matches(":read-write");

/** In place of what is selected in the field, or at its cursor, which then stands behind the text. A word that a
    phone's keyboard is still composing has to end before, or the next letter would replace it: writing does that. */
export function insertAtCursor(field: GlyphField, text: string, isComposing: boolean): void {
  if (isComposing || !typeInto(field, text)) writeInto(field, text);
}

/** As if typed: only so can the browser still undo this and what was typed before. Who works with the keyboard stands
    in the palette and comes back there. Where the focus is elsewhere the field doesn't take it. */
function typeInto(field: GlyphField, text: string): boolean {
  const focused = document.activeElement;
  const key = focused?.closest<HTMLElement>("#glyph-pop [data-code]");
  if (focused !== field && !key) return false;
  if (key) field.focus({ preventScroll: true });
  const isTyped = document.execCommand?.("insertText", false, text);
  key?.focus({ preventScroll: true });
  return isTyped;
}

/** React would take a text that is set past the browser's own setter for the one it knows, and tell nobody. */
function writeInto(field: GlyphField, text: string): void {
  const { value } = field;
  const start = field.selectionStart ?? value.length;
  const end = field.selectionEnd ?? start;
  const written = value.slice(0, start) + text + value.slice(end);
  setValue(field, written);
  if (field.value !== written) setValue(field, value); // a number field empties itself at a symbol
  field.dispatchEvent(new Event("input", { bubbles: true }));
  placeCursor(field, start + text.length);
}

export function placeCursor(field: GlyphField, at: number): void {
  try {
    field.setSelectionRange(at, at);
  } catch {
    // an e-mail field has no cursor to place
  }
}

function setValue(field: GlyphField, value: string): void {
  const kind = field instanceof HTMLInputElement ? HTMLInputElement : HTMLTextAreaElement;
  Object.getOwnPropertyDescriptor(kind.prototype, "value")?.set?.call(field, value);
}
