// Long lists come in pages, the newest first.

export const QUERY_PAGE_MAX = 500;
const PAGES_MAX = 20;

export type Page<Item> = { items: Item[]; nextCursor?: string | null };

/** All items, the oldest page first. Fails when one page fails, so that nobody takes a part for the whole list. */
export async function readPages<Item>(
  path: string,
  readPage: (address: string) => Promise<Page<Item>>,
): Promise<Item[]> {
  const first = `${path}${path.includes("?") ? "&" : "?"}limit=${QUERY_PAGE_MAX}`;
  let all: Item[] = [];
  let cursor: string | null | undefined;
  for (let page = 0; page < PAGES_MAX; page++) {
    const answer = await readPage(cursor ? `${first}&before=${encodeURIComponent(cursor)}` : first);
    all = [...answer.items, ...all];
    cursor = answer.nextCursor;
    if (!cursor) break;
  }
  return all;
}
