import { encodeBase64url } from "./base64url.ts";
import { noteOrigin, originOf } from "./held-answers.ts";
import { type Page, readPages } from "./pages.ts";
import { staffFailure } from "./request-errors.ts";
import { staffRequestDeduped } from "./staff-requests.ts";

/** All pages of a staff list. An answer that is a plain list counts as the last page. */
export function readStaffPages<Item>(path: string, limit?: number | null): Promise<Item[]> {
  const readPage = async (address: string): Promise<Page<Item>> => {
    const page = await staffRequestDeduped<Item[] | Page<Item>>(address);
    if (Array.isArray(page)) return { items: page };
    if (!Array.isArray(page?.items)) throw staffFailure(path, "unrecognised page shape");
    // The device keeps only the list. If no other page follows, the list is the whole answer.
    const origin = originOf(page);
    if (origin && !page.nextCursor) noteOrigin(page.items, origin);
    return page;
  };
  return readPages(path, readPage, limit);
}

/** The cursor for the page that follows this row, in the server's own form. */
export function encodeCursor(row: { created_at: string; id: string }): string {
  return encodeBase64url(`${row.created_at}|${row.id}`);
}
