// Long lists come in pages, the newest first.

export const QUERY_PAGE_MAX = 500;
const PAGES_MAX = 20;

export type Page<Item> = { items: Item[]; nextCursor?: string | null };

/**
 * All items, the oldest page first. Fails when one page fails, so that nobody takes a part for the whole list. Without a
 * `limit` the clinic's platform answers all in one page.
 */
export async function readPages<Item>(
  path: string,
  readPage: (address: string) => Promise<Page<Item>>,
  limit: number | null = QUERY_PAGE_MAX,
): Promise<Item[]> {
  const asking = (address: string, query: string) => `${address}${address.includes("?") ? "&" : "?"}${query}`;
  const first = limit ? asking(path, `limit=${limit}`) : path;
  let all: Item[] = [];
  let cursor: string | null | undefined;
  for (let page = 0; page < PAGES_MAX; page++) {
    const answer = await readPage(cursor ? asking(first, `before=${encodeURIComponent(cursor)}`) : first);
    all = all.length > 0 ? [...answer.items, ...all] : answer.items;
    cursor = answer.nextCursor;
    if (!cursor) break;
  }
  return all;
}
