// What a browser knows a page by: its title, and the manifest with which it is installed. Staff app and patient portal are
// installed as two apps. The portal's pages change their title once they know the clinic's name.
import { surfaceOf } from "./language.ts";

const IDENTITIES = {
  staff: {
    title: "Tavrin — Clinic Management",
    manifest: "/manifest.webmanifest",
    touchIcon: "",
  },
  portal: {
    title: "بوابة المرضى · Patient portal",
    manifest: "/portal/manifest.webmanifest",
    /** The clinic's own, for iPhones. They prefer it to that of all pages, because it tells its size. */
    touchIcon: `<link rel="apple-touch-icon" sizes="180x180" href="/portal/touch-icon.png">`,
  },
};

export const identityOf = (path: string) => IDENTITIES[surfaceOf(path)];

/** Only somebody who goes from one app to the other, without a new document, changes anything. */
export function showIdentity(path: string): void {
  const { title, manifest, touchIcon } = identityOf(path);
  const link = document.querySelector("link[rel=manifest]");
  if (!link || link.getAttribute("href") === manifest) return;
  link.setAttribute("href", manifest);
  document.querySelector("link[rel=apple-touch-icon][sizes]")?.remove();
  link.insertAdjacentHTML("beforebegin", touchIcon);
  document.title = title;
}
