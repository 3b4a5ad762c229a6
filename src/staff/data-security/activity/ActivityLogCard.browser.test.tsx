/*
 * Runs the activity log's card in a browser against functions that stand in for the clinic's data.
 * Each test hands its own answers to open, which renders the card, and so decides what the log
 * returns, when it does and whether it fails. The tests then press buttons by their names and read
 * the outcome from the data-activity marks, polling where the card has to render an answer first.
 * They cover paging, reading again, filters, failures, undo and the names of people in both
 * languages.
 */
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { ActivityFilters } from "../../../data/api/clinic/administration.ts";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { ActivityEntry, SeatRoster } from "../../../data/records/administration.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { ACTION_WORDS } from "../../../data/tables/activity-words.ts";
import { comeBack } from "../../../kit/come-back-fixture.ts";
import { pressIfThere } from "../../../kit/press-fixture.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { ActivityLogCard } from "./ActivityLogCard.tsx";

/**
 * The rest comes last and wins over the defaults. Numbers become strings, so entry(101) is found
 * in the list as "101".
 */
const entry = (id: number | string, rest: Partial<ActivityEntry> = {}): ActivityEntry => ({
  ...{ id: `${id}`, at: "2025-03-09T09:05:00Z", action: "patient.create", actorName: "Zainab", ref: null },
  ...{ entityType: null, entityId: null, changes: null, undoable: false, undone: false, undoOf: null },
  impersonatedByEmail: null,
  ...rest,
});
/**
 * Both ends are included: entries(24, 48) gives 25 entries.
 */
const entries = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, place) => entry(from + place));
const renamed = entry("rename", {
  action: "workspace.rename",
  entityType: "clinic_workspace_setup",
  changes: { clinic_name_ar: { before: "النخلة", after: "Palm" } },
  undoable: true,
});

/**
 * Two people share an English name and differ in Arabic, so an entry by Ali Hasan can't be tied to
 * either of them.
 */
const roster = [
  { id: "noor", fullName: "Noor Adel", fullNameAr: "نور عادل" },
  { id: "ali", fullName: "Ali Hasan", fullNameAr: "علي حسن" },
  { id: "other-ali", fullName: "Ali Hasan", fullNameAr: "علي حسان" },
] as SeatRoster["roster"];

const open = (db: Partial<ClinicData>, lang: "en" | "ar" = "en") =>
  renderStaff(<ActivityLogCard />, {
    lang,
    db: { getSeats: async () => ({ isOwner: true, roster, unlinked: 0 }), ...db },
    staff: { refreshSession: async () => {} },
  });

/**
 * Looks in the document anew at each call and returns the first match only, so with several rows
 * it reads the topmost one.
 */
const mark = (name: string) => document.querySelector(`[data-activity-${name}]`);
/**
 * Gives a poll, not a string: it must be awaited with a matcher, which is tried again until it
 * holds or time runs out. A missing element reads as undefined.
 */
const textOf = (name: string) => expect.poll(() => mark(name)?.textContent);
const status = () => expect.poll(() => mark("card")?.getAttribute("data-activity-status"));
const button = (name: string) => page.getByRole("button", { name, exact: true });

// Entries 24 and 25 come on both pages, so 25 + 25 rows make 48 entries. The next offset must
// still be 50, as it counts the rows received and not those shown. The empty third page then takes
// away the plus and the button.
test("a page that repeats entries of the last one shows them once, and the next one begins after both", async () => {
  const pages: Record<number, ActivityEntry[]> = { 0: entries(1, 25), 25: entries(24, 48), 50: [] };
  const getActivity = vi.fn(async (_: ActivityFilters, offset: number) => ({ rows: pages[offset] ?? [] }));
  await open({ getActivity });
  await textOf("count").toBe("25 entries+");
  await button("Load more").click();
  await textOf("count").toBe("48 entries+");
  await button("Load more").click();
  await textOf("count").toBe("48 entries");
  expect(mark("loadmore")).toBeNull();
  expect(getActivity.mock.calls.map(([, offset]) => offset)).toEqual([0, 25, 50]);
});

const firstRow = () =>
  expect.poll(() => mark("list")?.firstElementChild?.getAttribute("data-activity-row-id"));

// Two pages of 25 are open when three entries are added in front of the 60. Reading again must
// give 50 rows from 101 to 47, and the next page the remaining 13, which makes 63.
test("whoever comes back to the log sees what was recorded meanwhile, and the pages that they had opened", async () => {
  let log = entries(1, 60);
  let isAway = false;
  const getActivity = async (_: ActivityFilters, offset: number) => {
    if (isAway) throw staffFailure("/activity", 500);
    return { rows: log.slice(offset, offset + 25) };
  };
  await open({ getActivity });
  await button("Load more").click();
  await textOf("count").toBe("50 entries+");
  log = [...entries(101, 103), ...log];
  comeBack();
  await expect.poll(() => document.querySelectorAll("[data-activity-list] > li").length).toBe(50);
  await firstRow().toBe("101");
  await textOf("count").toBe("50 entries+");
  await button("Load more").click();
  await textOf("count").toBe("63 entries");

  // A failed second reading may only add a message. The 63 entries already on screen have to stay.
  isAway = true;
  comeBack();
  await expect.element(page.getByText("could not be read again")).toBeVisible();
  await textOf("count").toBe("63 entries");
});

test("a page that somebody opens while the others are being read again stays", async () => {
  const answers: (() => void)[] = [];
  let isSlow = false;
  let log = entries(1, 60);
  const getActivity = async (_: ActivityFilters, offset: number) => {
    // While isSlow is on, a request waits here until the test calls its resolve function.
    if (isSlow) await new Promise<void>((resolve) => answers.push(resolve));
    return { rows: log.slice(offset, offset + 25) };
  };
  await open({ getActivity });
  await textOf("count").toBe("25 entries+");
  isSlow = true;
  log = [...entries(101, 101), ...log];
  comeBack();
  await button("Load more").click();
  // Both the repeated reading and the new page must be under way before either is answered, or the
  // two would not overlap.
  await expect.poll(() => answers.length).toBe(2);
  // Switched off before the answers go out, so that a request which follows from them doesn't wait
  // for a release that never comes.
  isSlow = false;
  for (const answer of answers) answer();
  await firstRow().toBe("101");
  await textOf("count").toBe("50 entries+");
});

/**
 * Maps the code of each option to its words, in the order shown. It throws if the filter isn't on
 * the page yet, so the card must be rendered first.
 */
const offered = () => {
  const { options } = mark("filter-action") as HTMLSelectElement;
  return new Map([...options].map(({ value, text }) => [value, text]));
};

// Answers are held back by area and offset, so the test can give them in another order than they
// were asked for: "billing0" is the first page of Billing, "25" the second page without an area.
test("only the answer to the last filters counts, and filters never shorten the list of actions", async () => {
  const answers = new Map<string, (rows: ActivityEntry[]) => void>();
  const getActivity = ({ section }: ActivityFilters, offset: number) =>
    new Promise<{ rows: ActivityEntry[] }>((resolve) => {
      // A repeated request replaces the older function under the same key. After Billing is
      // switched off, "0" therefore answers the new request and not the first one.
      answers.set(`${section}${offset}`, (rows) => resolve({ rows }));
    });
  await open({ getActivity });
  answers.get("0")?.(entries(1, 25));
  await button("Load more").click();
  await button("Team").click();
  await button("Billing").click();
  await status().toBe("loading");
  // This action arrives only with the entry in Billing. It must still be offered at the end, when
  // that filter is off and the log is empty.
  const undone = "undo.workspace.rename";
  answers.get("billing0")?.([entry("undone", { action: undone })]);
  await textOf("count").toBe("1 entry");
  // Both answers belong to filters that are no longer chosen. They arrive while Billing is listed
  // and must change nothing.
  answers.get("team0")?.(entries(1, 3));
  answers.get("25")?.(entries(26, 30));
  await button("Billing").click();
  await status().toBe("loading");
  await expect.element(button("All areas")).toHaveAttribute("aria-pressed", "true");
  answers.get("0")?.([]);
  await textOf("empty").toBe("Nothing recorded yetOnce your team makes a change, it will show up here.");
  expect(new Set(offered().keys())).toEqual(new Set(["", ...Object.keys(ACTION_WORDS), undone]));
});

// The log's promise never settles, so all that is offered has to come from the table of words.
test("the filter offers all actions by their words before the log has answered", async () => {
  await open({ getActivity: () => new Promise(() => {}) });
  const [all, ...phrases] = offered().values();
  expect(all).toBe("All actions");
  // toSorted returns a copy. With sort, phrases itself would be reordered and the comparison would
  // hold whatever the card had shown.
  expect(phrases).toEqual(phrases.toSorted((one, other) => one.localeCompare(other, "en")));
  expect(phrases).toHaveLength(Object.keys(ACTION_WORDS).length);
  expect(offered().get("payment.delete")).toBe("deleted a payment");
});

test.each([
  [403, "denied", "Owner access only"],
  [500, "unavailable", "Activity log is unavailable right now"],
])("a log that answers %i is %s, not empty", async (code, shown, title) => {
  // Only the first request fails, so trying again after the 500 finds the renamed clinic. After a
  // 403 there is no button to try again, and the test ends there.
  const getActivity = vi
    .fn(async () => ({ rows: [renamed] }))
    .mockRejectedValueOnce(staffFailure("/activity", code));
  await open({ getActivity });
  await status().toBe(shown);
  await expect.element(page.getByRole("alert")).toMatchTextContent(title);
  if (code === 403) return expect(mark("retry")).toBeNull();
  await button("Try again").click();
  await textOf("sentence").toBe(`Zainab changed the clinic's Arabic name from "النخلة" to "Palm"`);
});

// The first page was read, yet the failure of the second replaces the whole list. Trying again
// must ask for offset 0, since offset 25 would fail once more.
test("when a later page can't be read, the log begins again at the first", async () => {
  const getActivity = vi.fn(async (_: ActivityFilters, offset: number) => {
    if (offset > 0) throw staffFailure("/activity", 500);
    return { rows: entries(1, 25) };
  });
  await open({ getActivity });
  await button("Load more").click();
  await status().toBe("unavailable");
  await button("Try again").click();
  await textOf("count").toBe("25 entries+");
});

/**
 * Without an answer the card can't know whether the request was carried out.
 */
const lost = staffFailure("/activity", "no answer");
const refused = (reason: string) => staffFailure("/activity", 409, { error: reason, reason });

// answer is the error that the request ends with, or null if it succeeds. isDone says whether the
// change was undone all the same, and isLogAway whether the log stops answering too. An undo whose
// answer is lost counts as done if the log shows it, and stays unconfirmed if the log can't be
// read.
test.each<[string, { answer: Error | null; isDone: boolean; isLogAway?: boolean }, string]>([
  ["is done", { answer: null, isDone: true }, "Change undone."],
  ["is done, but its answer gets lost", { answer: lost, isDone: true }, "Change undone."],
  ["never arrives", { answer: lost, isDone: false }, "Could not undo — the undo service is unavailable."],
  [
    "gets lost with the network",
    { answer: lost, isDone: true, isLogAway: true },
    "hasn’t confirmed the undo",
  ],
  ["comes too late", { answer: refused("value_changed_since"), isDone: false }, "A later change affected"],
  ["is refused for a new reason", { answer: refused("locked"), isDone: false }, "Could not undo: locked"],
])("an undo that %s", async (_, { answer, isDone, isLogAway }, told) => {
  let rows = [renamed];
  let isAway = false;
  const undoActivity = vi.fn(async () => {
    // A completed undo adds an entry that points to the old one through undoOf, and marks the old
    // one as undone. This happens before the throw below, as when a request arrives and only its
    // answer is lost.
    if (isDone) rows = [entry("undo", { undoOf: renamed.id }), { ...renamed, undoable: false, undone: true }];
    isAway = isLogAway ?? false;
    if (answer) throw answer;
    return { ok: true };
  });
  await open({
    undoActivity,
    getActivity: async () => {
      if (isAway) throw lost;
      return { rows };
    },
  });
  await button("Undo").click();
  await expect.element(page.getByRole("heading", { name: "Undo this change?" })).toHaveFocus();
  await page.getByRole("dialog").getByRole("button", { name: "Undo" }).click();
  await expect.element(page.getByText(told)).toBeVisible();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  // Exactly one call: a lost answer must not make the card send the undo again.
  expect(undoActivity.mock.calls).toEqual([[renamed.id]]);
  await textOf("undone-tag").toBe(told === "Change undone." ? "Undone" : undefined);
});

test("an entry says who of the support acted and why there is no undo, and names keep their own direction", async () => {
  const support = { actorName: null, impersonatedByEmail: "help@support.example" };
  const rows = [{ ...renamed, ...support, undoable: false }];
  await open({ getActivity: async () => ({ rows }) }, "ar");
  await textOf("impersonation").toBe("help@support.example (دعم كورفال) — بصفة النظام");
  await textOf("undo-reason").toContain("هناك تغيير لاحق");
  // The isolated parts in reading order: who acted, the field, the value before and the value
  // after.
  const names = [...(mark("sentence")?.querySelectorAll("bdi") ?? [])].map((name) => name.textContent);
  expect(names).toEqual(["النظام", "اسم العيادة بالعربية", "النخلة", "Palm"]);
});

test.each<[string, Partial<ActivityEntry>, boolean]>([
  ["deleted X-ray", { action: "patient.xray_delete", entityType: "patient_file" }, true],
  ["payment", { action: "payment.create" }, true],
  ["renamed clinic", { ...renamed, changes: null, undoable: false }, false],
])(
  "why there is no undo of a %s stands beside it only where there could be one",
  async (_, fields, isInDetail) => {
    await open({ getActivity: async () => ({ rows: [entry(1, fields)] }) });
    // Waits until a reason is shown. contains(null) is false, so the last case would otherwise
    // pass for a row that gives no reason at all.
    await textOf("undo-reason").toBeTruthy();
    expect(mark("detail")?.contains(mark("undo-reason"))).toBe(isInDetail);
  },
);

test.each([
  ["an older entry of a service", { lacksNumbers: true }, 1],
  ["any other entry", {}, 0],
])("before %s is undone, people read whether a price and a duration stay", async (_, fields, times) => {
  await open({ getActivity: async () => ({ rows: [{ ...renamed, ...fields }] }) });
  await button("Undo").click();
  const question = page.getByRole("dialog");
  await expect.element(question.getByText("This will set the value back")).toBeVisible();
  // elements() looks once and doesn't wait. The check above makes sure that the question is there,
  // or a count of 0 would prove nothing.
  expect(question.getByText("the price and the duration stay").elements()).toHaveLength(times);
});

// Noor Adel matches one seat and gets the Arabic name. Ali Hasan matches two and Zainab none, so
// both stay as the log has them.
test("in Arabic people have their Arabic names, unless it could be somebody else's", async () => {
  const rows = ["Noor Adel", "Ali Hasan", "Zainab"].map((actorName) => entry(actorName, { actorName }));
  await open({ getActivity: async () => ({ rows }) }, "ar");
  const actors = () =>
    [...document.querySelectorAll("[data-activity-sentence] bdi")].map((b) => b.textContent);
  await expect.poll(actors).toEqual(["نور عادل", "Ali Hasan", "Zainab"]);
});

test("colleagues who couldn't be read aren't missing from the filter unseen", async () => {
  // Rejects at each call until the test gives it a value below, so reading again can't succeed too
  // early.
  const getSeats = vi.fn<() => Promise<SeatRoster>>().mockRejectedValue(staffFailure("/seats", 500));
  await open({ getSeats, getActivity: async () => ({ rows: entries(1, 2) }) });
  await expect.element(page.getByText(/^Your colleagues’ names could not be loaded/)).toBeVisible();
  getSeats.mockResolvedValue({ isOwner: true, roster, unlinked: 0 });
  pressIfThere(button("Retry"));
  await expect.element(page.getByRole("option", { name: "Noor Adel" })).toBeInTheDocument();
});
