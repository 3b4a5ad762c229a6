// A link to the product's public web site. A prerendered page doesn't know yet on which host it runs, so its first
// links are those for the web site's own host.
import { useInBrowser } from "../../kit/store.ts";
import { isTavrinAppHost, websiteHref } from "./website.ts";

export const useWebsiteHref = (path: string): string =>
  useInBrowser(() => websiteHref(path, isTavrinAppHost(location.hostname)), websiteHref(path, true));
