// The clinic's public website and the patients' app.
export function SiteSection() {
  return null;
}
