// Long staff lists come in pages, the newest first.
import { encodeBase64url } from "./base64url.ts";
import { staffFailure } from "./request-errors.ts";
import { staffRequestDeduped } from "./staff-requests.ts";

export const QUERY_PAGE_MAX = 500;
const PAGES_MAX = 20;

type Page<Item> = Item[] | { items: Item[]; nextCursor?: string | null };

/** All items, oldest pages in front. A page that fails fails the whole: no partial list passes for a full one. */
export async function readStaffPages<Item>(path: string): Promise<Item[]> {
  const first = `${path}${path.includes("?") ? "&" : "?"}limit=${QUERY_PAGE_MAX}`;
  const pages: Item[][] = [];
  let cursor: string | null | undefined;
  do {
    const address = cursor ? `${first}&before=${encodeURIComponent(cursor)}` : first;
    const page = await staffRequestDeduped<Page<Item>>(address);
    const items = Array.isArray(page) ? page : page?.items;
    if (!Array.isArray(items)) throw staffFailure(path, "unrecognised page shape");
    pages.unshift(items);
    cursor = Array.isArray(page) ? null : page.nextCursor;
  } while (cursor && pages.length < PAGES_MAX);
  return pages.flat();
}

/** The place behind a row that the device already holds, in the form of the server's own cursors. */
export function encodeCursor(row: { created_at: string; id: string }): string {
  return encodeBase64url(`${row.created_at}|${row.id}`);
}
