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
 * Scheme and host of the product's public web site. Without the setting it is taken to stand where the pages or
 * the API do, as it does on the local platform.
 */
export const PUBLIC_WEB_ORIGIN =
  origin(env.VITE_PUBLIC_WEB_ORIGIN) || API_ORIGIN || globalThis.location?.origin || "https://tavrin.example";

/** Domain under which the hosting platform shows previews of the web site; empty matches no host. */
export const PREVIEW_DOMAIN = text(env.VITE_PREVIEW_DOMAIN).toLowerCase();

/** Package identifier of the phone app, and so the scheme of the address that leads back into it. */
export const PHONE_APP_ID = text(env.VITE_PHONE_APP_ID) || "example.tavrin.clinic";

/** The phone app's package that stood on the server when these pages were built; its name holds the version. */
export const PHONE_PACKAGE = text(env.VITE_PHONE_PACKAGE);

/** The application server's public key for web push (base64url); without it the pages offer no web push. */
export const WEB_PUSH_KEY = text(env.VITE_WEB_PUSH_KEY);

/** The outside captcha service: the address of its script, and the key of this site. Without a key there is none. */
export const CAPTCHA_SCRIPT = text(env.VITE_CAPTCHA_SCRIPT);
export const CAPTCHA_SITE_KEY = text(env.VITE_CAPTCHA_SITE_KEY);

/** How long a read or write waits for this device's store to open before it goes on without it. */
export const STORE_OPEN_LIMIT_MS = Number(text(env.VITE_STORE_OPEN_LIMIT_MS)) || 3000;

/**
 * The pages for trying things out: the clinic's records before the workspace has its screens, and the UI kit. The
 * build itself reads the setting too, from its environment, and leaves them out where it is not set.
 */
export const HAS_TRIAL_PAGES =
  (import.meta.env ? import.meta.env.VITE_TRIAL_PAGES : process.env.VITE_TRIAL_PAGES) === "1";
