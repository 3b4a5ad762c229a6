/*
 * Runs layOver on a table of small cases. A row holds the rule in words, the copy as the server
 * gave it, the same copy with this device's changes, the server's new answer and what must be
 * shown. A difference between the second and third value counts as a change made here and is laid
 * over the fourth.
 */
import { expect, it } from "vitest";
import { layOver } from "./lay-over.ts";

const ali = { id: "ali", phone: "1", note: "" };
const mona = { id: "mona", phone: "2", note: "" };
const made = { id: "pending:1", phone: "3", note: "" };

it.each([
  ["a record made here stays", [ali], [made, ali], [ali, mona], [made, ali, mona]],
  [
    "one that the server has taken stands there once",
    [ali],
    [{ ...made, note: "x" }, ali],
    [made, ali],
    [made, ali],
  ],
  ["a record deleted here stays away", [ali, mona], [mona], [ali, mona], [mona]],
  [
    "a field changed here stays, the others follow the server",
    [ali],
    [{ ...ali, phone: "9" }],
    [{ ...ali, note: "new" }],
    [{ ...ali, phone: "9", note: "new" }],
  ],
  ["what was not touched here follows the server", [ali, mona], [ali, mona], [mona], [mona]],
  [
    "what was changed here and deleted there is gone",
    [ali, mona],
    [{ ...ali, phone: "9" }, mona],
    [mona],
    [mona],
  ],
  [
    "teeth go by their number",
    [],
    [{ tooth: "11", status: "watch" }],
    [{ tooth: "12" }],
    [{ tooth: "11", status: "watch" }, { tooth: "12" }],
  ],
  [
    "a tooth's history has the entries of both",
    [{ tooth: "11", history: [{ at: "1" }] }],
    [{ tooth: "11", history: [{ at: "1" }, { at: "3" }] }],
    [{ tooth: "11", history: [{ at: "1" }, { at: "2" }] }],
    [{ tooth: "11", history: [{ at: "1" }, { at: "2" }, { at: "3" }] }],
  ],
  ["lists by category", {}, { plan: [made] }, { done: [ali] }, { done: [ali], plan: [made] }],
])("%s", (_rule, before, own, fresh, shown) => {
  // In the row about a changed field, the phone went from 1 to 9 here, so 9 stays. The note is
  // equal in both copies, so the server's "new" stands.
  expect(layOver(before, own, fresh)).toEqual(shown);
});
