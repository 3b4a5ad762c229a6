/** What was pressed in a row of the home goes. Whoever works by keyboard goes on in that row. */
export const stayInRow = (pressed: Element): void => pressed.closest("li")?.focus({ preventScroll: true });
