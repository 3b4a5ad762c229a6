// A link to the product's public web site. The pages may be drawn before it is known on which host they run: the first
// link is the one of the web site's own host.
import { useInBrowser } from "../boot/use-in-browser.ts";
import { isTavrinAppHost, websiteHref } from "./website.ts";

export const useWebsiteHref = (path: string): string =>
  useInBrowser(() => websiteHref(path, isTavrinAppHost(location.hostname)), websiteHref(path, true));
