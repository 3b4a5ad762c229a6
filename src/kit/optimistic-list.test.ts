/*
 * Drives a list of two booked rows through changes and reads whose answers the test holds back.
 * `begin` starts a change and gives the means to answer or fail it, and `shown` writes the visible
 * rows as one short text. So each case can compare the list before and after every answer.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { optimisticList } from "./optimistic-list.ts";

type Row = { id: string; status: string; note?: string };

const onShow = vi.fn();
let list: ReturnType<typeof optimisticList<Row>>;
/** "a:booked b:booked" */
const shown = () =>
  list
    .rows()
    .map(({ id, status, note }) => [id, status, note].filter(Boolean).join(":"))
    .join(" ");

beforeEach(() => {
  list = optimisticList<Row>(onShow);
  list.setRows([
    { id: "a", status: "booked" },
    { id: "b", status: "booked" },
  ]);
});

/** A change whose answer the test gives. */
function begin(id: string, patch: Partial<Row> | null) {
  // Until this promise settles the change stays under way, and `done` is what the caller of
  // `change` gets.
  const answer = Promise.withResolvers<Partial<Row> | null>();
  const done = list.change(id, patch, () => answer.promise);
  return {
    answer(row: Partial<Row> | null) {
      answer.resolve(row);
      return done;
    },
    fail() {
      answer.reject(new Error("no network"));
      return done;
    },
  };
}

test("a refused change takes back only itself", async () => {
  const arrive = begin("a", { status: "arrived" });
  const note = begin("a", { note: "late" });
  const remove = begin("b", null);
  expect(shown()).toBe("a:arrived:late");
  expect(await arrive.answer(null)).toBeNull();
  expect(shown()).toBe("a:booked:late");
  // The error reaches the caller, but the removal is taken back first, so "b" is visible again.
  await expect(remove.fail()).rejects.toThrow("no network");
  expect(shown()).toBe("a:booked:late b:booked");
  // The server's note replaces the one that was sent, because the answer is laid over the patch.
  await note.answer({ note: "10 min late" });
  expect(shown()).toBe("a:booked:10 min late b:booked");
  expect(onShow).toHaveBeenLastCalledWith(list.rows());
});

test("of two changes to one field the later one counts, in whatever order they are answered", async () => {
  const arrive = begin("a", { status: "arrived" });
  const complete = begin("a", { status: "completed" });
  // This change is saved but has to wait, because the older one of the same row has no answer yet.
  // Once that comes, both go into the server's rows in the order they were made, and "completed"
  // is last.
  await complete.answer({ status: "completed" });
  await arrive.answer({ status: "arrived" });
  expect(shown()).toBe("a:completed b:booked");

  const cancel = begin("b", { status: "canceled" });
  const miss = begin("b", { status: "no_show" });
  // Only the later change goes, so the older one, still without an answer, shows through.
  await miss.answer(null);
  expect(shown()).toBe("a:completed b:canceled");
  await cancel.answer(null);
  expect(shown()).toBe("a:completed b:booked");
});

test("reading the list doesn't undo a change under way", async () => {
  const arrive = begin("a", { status: "arrived" });
  list.setRows([
    { id: "c", status: "booked" },
    { id: "a", status: "booked", note: "new" },
  ]);
  expect(shown()).toBe("c:booked a:arrived:new");

  // This answer is from before the change was saved, so the list is read once more.
  const old = Promise.withResolvers<Row[]>();
  const read = vi.fn(async (): Promise<Row[]> => [{ id: "a", status: "arrived" }]);
  read.mockImplementationOnce(() => old.promise);
  const loaded = list.load("today", read);
  // An empty answer still counts as saved and keeps the patch. It raises `saved` from 0 to 1 while
  // the first read is out, which makes `load` read again.
  await arrive.answer({});
  old.resolve([{ id: "a", status: "booked" }]);
  expect(await loaded).toBe(true);
  expect(read).toHaveBeenCalledTimes(2);
  expect(shown()).toBe("a:arrived");
});

test("an answer with a part of the list is joined to the server's rows, without the changes under way", async () => {
  const arrive = begin("a", { status: "arrived" });
  const read = async (): Promise<Row[]> => [{ id: "c", status: "booked" }];
  await list.load("today", read, (known, told) => [...told, ...known]);
  expect(shown()).toBe("c:booked a:arrived b:booked");
  // The join was given "a" as booked, not as arrived, so the refusal finds the old status
  // underneath.
  await arrive.answer(null);
  expect(shown()).toBe("c:booked a:booked b:booked");
});
