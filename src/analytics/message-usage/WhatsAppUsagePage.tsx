/**
 * Renders an empty section that its `data-screen` attribute marks as "wa-usage".
 */
export function WhatsAppUsagePage() {
  return <section data-screen="wa-usage" />;
}
