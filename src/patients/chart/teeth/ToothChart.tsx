/**
 * Takes no props and renders nothing, as it returns null.
 */
export function ToothChart() {
  return null;
}
