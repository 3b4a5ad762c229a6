/**
 * Renders an empty labelled section, with neither props nor state.
 */
export function InvoicesScreen() {
  return <section data-screen-label="Invoices" />;
}
