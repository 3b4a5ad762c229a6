// Everything that is fixed when the pages are built. Choices of a person live on the device, settings of a
// clinic on the server.

const env: Record<string, string | undefined> = import.meta.env ?? {};
const text = (value: string | undefined) => (value ?? "").trim();
const origin = (value: string | undefined) => text(value).replace(/\/+$/, "");

/** Origin of the HTTP API; empty when the pages are served from it. */
export const API_ORIGIN = origin(env.VITE_API_ORIGIN);

/** Address of the hosted sign-in service. */
export const HOSTED_AUTH_URL = origin(env.VITE_HOSTED_AUTH_URL) || `${API_ORIGIN}/hosted-auth`;
export const HOSTED_AUTH_KEY = text(env.VITE_HOSTED_AUTH_KEY) || "tavrin-local";

/**
 * Scheme and host of the product's public web site. Without the setting it is the API's origin or that of the pages,
 * as on the local platform.
 */
export const PUBLIC_WEB_ORIGIN =
  origin(env.VITE_PUBLIC_WEB_ORIGIN) || API_ORIGIN || globalThis.location?.origin || "https://tavrin.example";

/** Domain under which the hosting platform shows previews of the web site; empty matches no host. */
export const PREVIEW_DOMAIN = text(env.VITE_PREVIEW_DOMAIN).toLowerCase();

/** Package identifier of the phone app, and so the scheme of the address that leads back into it. */
export const PHONE_APP_ID = text(env.VITE_PHONE_APP_ID) || "example.tavrin.clinic";

/** The phone app's package that was published when these pages were built. Its name contains the version. */
export const PHONE_PACKAGE = text(env.VITE_PHONE_PACKAGE);

/** The application server's public key for web push (base64url); without it the pages offer no web push. */
export const WEB_PUSH_KEY = text(env.VITE_WEB_PUSH_KEY);

/** The outside captcha service: the address of its script, and this site's key. Without a key there is no captcha. */
export const CAPTCHA_SCRIPT = text(env.VITE_CAPTCHA_SCRIPT);
export const CAPTCHA_SITE_KEY = text(env.VITE_CAPTCHA_SITE_KEY);

/** How long a read or write waits for an answer of this device's store before it goes on without it. */
export const STORE_OPEN_LIMIT_MS = Number(text(env.VITE_STORE_OPEN_LIMIT_MS)) || 3000;

/**
 * How long a staff page waits before it loads the code of the screens that open without a network. Short tests never get
 * there.
 */
export const OTHER_SCREENS_AFTER_MS = Number(text(env.VITE_OTHER_SCREENS_AFTER_MS)) || 0;

/**
 * Whether there are pages for trying out the clinic's data and the UI kit. The build reads the same setting from its
 * environment and leaves the pages out without it.
 */
export const HAS_TRIAL_PAGES =
  (import.meta.env ? import.meta.env.VITE_TRIAL_PAGES : process.env.VITE_TRIAL_PAGES) === "1";
