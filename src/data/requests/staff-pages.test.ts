/*
 * Checks how readStaffPages follows cursors and joins the pages, what it does with failures and
 * unchanged lists, and how encodeCursor writes a cursor. The scripted fetch records the requests,
 * so their addresses and number are checked too.
 */
import { afterEach, expect, test, vi } from "vitest";
import { json, lines, scriptFetch, status } from "./fetch-fixture.ts";
import { encodeCursor, readStaffPages } from "./staff-pages.ts";

afterEach(() => vi.unstubAllGlobals());

test("pages are joined, the older ones first", async () => {
  const pages = [{ items: [5, 6], nextCursor: "a+b" }, { items: [3, 4], nextCursor: "c" }, [1, 2]];
  const sent = scriptFetch(() => json(pages.shift()));
  expect(await readStaffPages("/queries?open=1")).toEqual([1, 2, 3, 4, 5, 6]);
  expect(lines(sent)).toEqual([
    "GET /api/staff/queries?open=1&limit=500",
    "GET /api/staff/queries?open=1&limit=500&before=a%2Bb",
    "GET /api/staff/queries?open=1&limit=500&before=c",
  ]);
});

test("an empty list is one request, and an endless one ends after 20", async () => {
  let sent = scriptFetch(() => json({ items: [], nextCursor: null }));
  expect(await readStaffPages("/queries")).toEqual([]);
  expect(lines(sent)).toEqual(["GET /api/staff/queries?limit=500"]);

  let page = 0;
  // The item is read before ++page, so the first page holds 0 and names c1. A next cursor is
  // always there, so reading ends at the limit of 20 pages.
  sent = scriptFetch(() => json({ items: [page], nextCursor: `c${++page}` }));
  expect(await readStaffPages("/queries")).toHaveLength(20);
  expect(sent).toHaveLength(20);
});

test("a list that came in one page isn't sent again while it is the same", async () => {
  const sent = scriptFetch(({ headers }) =>
    headers.get("if-none-match") === "1"
      ? new Response(null, { status: 304 })
      : Response.json({ items: [1, 2], nextCursor: null }, { headers: { etag: "1" } }),
  );
  const list = await readStaffPages("/queries", null);
  expect(list).toEqual([1, 2]);
  // The 304 brings no body. The same array comes back, because its origin was noted when no other
  // page followed.
  expect(await readStaffPages("/queries", null)).toBe(list);
  expect(sent.map(({ headers }) => headers.get("if-none-match"))).toEqual([null, "1"]);
});

test("one page that fails or has other content makes the whole list fail", async () => {
  scriptFetch(({ url }) => (url.includes("before") ? status(403) : json({ items: [1], nextCursor: "c" })));
  await expect(readStaffPages("/queries")).rejects.toThrow("→ 403");
  scriptFetch(() => json({ rows: [] }));
  await expect(readStaffPages("/queries")).rejects.toThrow(
    new Error("/api/staff/queries → unrecognised page shape"),
  );
});

test("a cursor made here is base64url without padding", () => {
  // The 24 bytes of the time are followed by "|a?", whose encoding ends in _, and "bc>", whose
  // encoding ends in -. The last letter takes two bytes, which would need one = as padding.
  const row = { created_at: "2025-03-09T11:05:00.000Z", id: "a?bc>د" };
  const cursor = encodeCursor(row);
  expect(cursor).toBe(Buffer.from("2025-03-09T11:05:00.000Z|a?bc>د").toString("base64url"));
  expect(cursor).toMatch(/_.*-/);
});
