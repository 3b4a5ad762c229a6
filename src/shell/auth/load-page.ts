// Leaves for another page with a fresh document.
import { externalUrl } from "../../data/requests/addresses.ts";
import { isShellRoute, shellHref } from "../routes/routes.ts";

export function loadPage(path: string): void {
  location.assign(isShellRoute(path) ? shellHref(path) : externalUrl(path));
}
