// Opens a page by loading it anew, so that nothing of the present one stays.
import { externalUrl } from "../../data/requests/addresses.ts";
import { beginLeaving } from "../../data/tables/leaving.ts";
import { isShellRoute, shellHref } from "../routes/routes.ts";

export function loadAnew(path: string): void {
  beginLeaving();
  location.assign(isShellRoute(path) ? shellHref(path) : externalUrl(path));
}
