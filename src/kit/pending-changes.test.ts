/*
 * Tests the functions for pending changes without a list or any waiting. `known` stands for the
 * server's rows and `changes` for what is under way; `begin` adds to the second, and an answer
 * moves settled changes into the first. What is shown is worked out anew from both each time.
 */
import { beforeEach, expect, test } from "vitest";
import { answered, layOver, type PendingChange, type PendingChanges, settled } from "./pending-changes.ts";

type Row = { id: string; status: string; note?: string };

let known: Row[];
let changes: PendingChanges<Row>;
/** "a:booked b:booked" */
const shown = () =>
  layOver(known, changes)
    .map(({ id, status, note }) => [id, status, note].filter(Boolean).join(":"))
    .join(" ");

beforeEach(() => {
  known = [
    { id: "a", status: "booked" },
    { id: "b", status: "booked" },
  ];
  changes = [];
});

/** Makes a change. The returned function gives it its answer, as a list does. */
function begin(id: string, patch: Partial<Row> | null) {
  // `answered` finds a change by identity, so the object put into the list must be the one passed
  // later.
  const change: PendingChange<Row> = { id, patch, isSaved: false };
  changes = [...changes, change];
  return (answer: Partial<Row> | null) => {
    // What is done must go into `known` as it leaves `changes`, or a saved change would vanish
    // from the rows.
    const { done, waiting } = settled(answered(changes, change, answer));
    known = layOver(known, done);
    changes = waiting;
  };
}

test("a refused change takes back only itself", () => {
  const arrive = begin("a", { status: "arrived" });
  const note = begin("a", { note: "late" });
  const remove = begin("b", null);
  expect(shown()).toBe("a:arrived:late");
  arrive(null);
  expect(shown()).toBe("a:booked:late");
  remove(null);
  expect(shown()).toBe("a:booked:late b:booked");
  note({ note: "10 min late" });
  expect(shown()).toBe("a:booked:10 min late b:booked");
  // Refused changes are dropped and saved ones have moved to `known`, so nothing is left waiting.
  expect(changes).toEqual([]);
});

test("of two changes to one field the later one counts, in whatever order they are answered", () => {
  const arrive = begin("a", { status: "arrived" });
  const complete = begin("a", { status: "completed" });
  // Saved, but held back by the older change of "a". Laid over the rows at once, it would be
  // overwritten when "arrived" is answered.
  complete({ status: "completed" });
  arrive({ status: "arrived" });
  expect(shown()).toBe("a:completed b:booked");

  const cancel = begin("b", { status: "canceled" });
  const miss = begin("b", { status: "no_show" });
  miss(null);
  expect(shown()).toBe("a:completed b:canceled");
  cancel(null);
  expect(shown()).toBe("a:completed b:booked");
});

test("a change that has no answer yet lies over whatever is read meanwhile", () => {
  const arrive = begin("a", { status: "arrived" });
  // Replaces the rows as a new read would. The change finds its row by id, so the new order and
  // the new note both stay.
  known = [
    { id: "c", status: "booked" },
    { id: "a", status: "booked", note: "new" },
  ];
  expect(shown()).toBe("c:booked a:arrived:new");
  arrive(null);
  expect(shown()).toBe("c:booked a:booked:new");
});
