// What browsers are told about every page: which scripts may run in it, from where it may load things, and that no other
// site may frame it. A text that somebody managed to put into a page can then do nothing.
import { createHash } from "node:crypto";
import { KIT_PATH } from "../src/shell/routes/routes.ts";
import { neighbourOrigin } from "./core/origins.ts";

const forEveryPage = {
  "x-content-type-options": "nosniff",
  // Addresses name patients.
  "referrer-policy": "same-origin",
};

/**
 * For small pages that have no script, load only our own pictures and hold their font themselves. Forms may go anywhere,
 * since some lead back into the apps.
 */
export const plainPageHeaders: Record<string, string> = {
  ...forEveryPage,
  "content-security-policy":
    "default-src 'none'; style-src 'unsafe-inline'; img-src 'self'; font-src data:; base-uri 'none'; frame-ancestors 'none'",
};

/** The page's inline scripts as a policy names them. */
export const scriptsIn = (html: string): string[] =>
  [...html.matchAll(/<script(?![^>]*\ssrc=)[^>]*>([\s\S]*?)<\/script>/g)].map(
    ([, script = ""]) => `'sha256-${createHash("sha256").update(script).digest("base64")}'`,
  );

/** `services` are other origins that the pages were built to use. */
export function pageHeaders(address: URL, scripts: string[], services: string[]): Record<string, string> {
  const known = ["'self'", ...services];
  // At this machine, files are sent to another name of the server.
  const uploads = [address, ...services].flatMap((origin) => neighbourOrigin(new URL(origin)) ?? []);
  const rules = {
    "default-src": known,
    "script-src": [...known, ...scripts],
    // A worker whose code is part of the page's own script is started from a local address.
    "worker-src": ["'self'", "blob:"],
    // For the pages' `<style>` elements and `style` attributes.
    "style-src": [...known, "'unsafe-inline'"],
    "img-src": [...known, "data:", "blob:"],
    // The font of the Arabic zero stands in the style sheet itself.
    "font-src": [...known, "data:"],
    "media-src": [...known, "blob:"],
    "connect-src": [...known, ...uploads, "blob:"],
    "object-src": ["'none'"],
    "base-uri": ["'none'"],
    "form-action": ["'self'"],
    // The UI kit shows each of its pieces in a frame.
    "frame-ancestors": [address.pathname === KIT_PATH ? "'self'" : "'none'"],
  };
  const policy = Object.entries(rules).map(([name, sources]) => [name, ...new Set(sources)].join(" "));
  return { ...forEveryPage, "content-security-policy": policy.join("; ") };
}
