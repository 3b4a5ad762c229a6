/** Focuses the field to type in. Not on a touch screen, where the keyboard would cover the page. */
export function beginTyping(field: HTMLInputElement | null | undefined): void {
  if (matchMedia("(pointer: fine)").matches) field?.focus();
}
