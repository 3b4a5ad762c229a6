// Addresses that screens give to the browser: media to load, links to open outside the app.
import { API_ORIGIN } from "../settings.ts";

const begins = (address: unknown, start: string): address is string =>
  typeof address === "string" && address.startsWith(start);

/** `origin` is the API's; empty when the pages are served from it. */
export function createAddresses(origin: string) {
  function mediaSrc(address: string): string {
    return begins(address, "/api/") ? origin + address : address;
  }

  return {
    /** The address to load a media file from. */
    mediaSrc,

    /** The same with "retry=<attempt>" in its query, so that the browser asks again after a failure. */
    mediaRetrySrc(address: string, attempt: number): string {
      const isMedia = begins(address, "/api/") || (origin !== "" && begins(address, `${origin}/api/`));
      const count = Math.floor(attempt);
      if (!isMedia || !(count > 0)) return mediaSrc(address);
      const cut = address.indexOf("#");
      const [file, fragment] = cut < 0 ? [address, ""] : [address.slice(0, cut), address.slice(cut)];
      return mediaSrc(`${file}${file.includes("?") ? "&" : "?"}retry=${count}${fragment}`);
    },

    /** An app path as a full address, for links that lead out of an installed app. */
    externalUrl(address: string): string {
      return begins(address, "/") && !address.startsWith("//") ? origin + address : address;
    },

    /** The origin of links to public pages that people share. */
    publicOrigin: (): string => origin || location.origin,
  };
}

export const { mediaSrc, mediaRetrySrc, externalUrl, publicOrigin } = createAddresses(API_ORIGIN);
