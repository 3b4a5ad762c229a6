// Opens a page by loading it anew, so that nothing of the present one stays.
import { externalUrl } from "../../data/requests/addresses.ts";
import { writesAreKept } from "../../data/requests/kept-writes.ts";
import { beginLeaving } from "../../data/tables/leaving.ts";
import { isShellRoute, shellHref } from "../routes/routes.ts";

export async function loadAnew(path: string): Promise<void> {
  await writesAreKept();
  beginLeaving();
  location.assign(isShellRoute(path) ? shellHref(path) : externalUrl(path));
}
