/*
 * Runs the patient list in a real browser, with styles, scrolling and focus, while the tests play
 * the clinic's server. The helper show() renders the list on a scripted listPatients and sorts the
 * questions into those for the newest patients and those for all. Many tests hold an answer back
 * in a promise or announce one by the key of its read, which fixes the order in which things
 * arrive. Page memory, timers, mocks and the scroll position outlast a render, so they are reset
 * after each test, and tests about coming back must unmount and render within one test.
 */
import "../../../shell/boot/global.css";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { PatientSelection } from "../../../data/api/clinic/patients.ts";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { noteCacheServe } from "../../../data/offline/reads/read-signals.ts";
import { announceRevalidated } from "../../../data/offline/reads/revalidation.ts";
import { markReachable, markUnreachable } from "../../../data/offline/sync-status.ts";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { AddPatientResult, Patient, PatientFilter } from "../../../data/records/patients.ts";
import { json, scriptFetch } from "../../../data/requests/fetch-fixture.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import { keyOfRead } from "../../workspace/reads/use-read.ts";
import { type Given, renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import { AddPatient } from "../add/AddPatient.tsx";
import { dropFilterChips } from "../list-cache.ts";
import { ProfilesList } from "./ProfilesList.tsx";

/**
 * They repeat after four patients, but people() appends the number, so "Ali Hassan 0" and "Ali
 * Hassan 4" are no namesakes. Tests that need namesakes make them.
 */
const NAMES = ["Ali Hassan", "Zainab Karim", "Omar Saad", "Huda Jabbar"];
/**
 * Even numbers are male and odd ones female: 130 people are 65 of each, which several counts below
 * rely on. An id follows from the place, so people(2) ends with p1, a woman named Zainab.
 */
const people = (count: number): Patient[] =>
  Array.from({ length: count }, (_, n) => ({
    ...{ id: `p${n}`, fullName: `${NAMES[n % 4]} ${n}`, fullNameAr: "", age: 30, mobilePhone: `0770${n}` },
    ...{ sex: n % 2 ? "female" : "male", dentalConditionCategory: "", dentalConditionCategoryAr: "" },
    createdAt: "2025-03-09T22:30:00Z",
  }));

/**
 * The id must be a number in digits, because the sort order is made from it. Keyword and label
 * differ, so a test can tell which of them a search has matched.
 */
const filter = (id: string, sectionKey: string | null): PatientFilter => ({
  ...{ id, label: `Filter ${id}`, keywords: [`word ${id}`], sectionKey, sortOrder: Number(id) },
});
const SECTIONS = [{ key: "ortho", label: "Orthodontics", labelAr: "تقويم" }];
/**
 * Filter 2 belongs to no section. That is what brings up the chip "Other", which is asked for with
 * the section key "-".
 */
const GROUPED = { filters: [filter("1", "ortho"), filter("2", null)], sections: SECTIONS };

/**
 * Like listPatients, but it may return more than the limit, because show() cuts the answer.
 */
type Find = (query?: string, selection?: PatientSelection, limit?: number) => Promise<Patient[]>;

/**
 * The key has to equal that of the list's own limited read, including the 100, or an announced
 * answer reaches nobody.
 */
const newest = (...[search, selection]: Parameters<Find>) =>
  keyOfRead("listPatients", search, selection, 100);

/** `find` answers for the clinic. `asked` has the questions for the newest patients, `askedForAll` those for all who match. */
async function show(
  find: Find,
  saved: object | Promise<object> = { filters: [], sections: [] },
  given: Given = {},
) {
  // A promise that is still open keeps the filters loading, and a rejected one makes their request
  // fail.
  scriptFetch(async () => json(await saved));
  const asked: Parameters<Find>[] = [];
  const askedForAll: Parameters<Find>[] = [];
  const listPatients: ClinicData["listPatients"] = async (query, selection, limit) => {
    // Only the limited reads carry a limit. A missing selection is left out of the entry, so a
    // plain search is recorded as [""] and not as a pair with undefined.
    (limit ? asked : askedForAll).push(selection ? [query, selection] : [query]);
    // Without a limit, slice keeps everything. From 130 people the first read therefore brings 100
    // and the full one 130.
    return (await find(query, selection, limit)).slice(0, limit);
  };
  // Never settles, so a patient's own reads can't change anything while a test looks at the list.
  const unread = () => new Promise<never>(() => {});
  const db = { listPatients, getPatient: unread, getBaseline: unread, ...given.db };
  // db stands after the spread of given. The other way round, given.db would replace the scripted
  // reads instead of adding to them.
  const view = await renderStaff(<ProfilesList />, { path: "/app/profiles", ...given, db });
  return { ...view, asked, askedForAll };
}

const search = page.getByRole("searchbox", { name: "Search by name or phone…" });
const chip = (name: string) => page.getByRole("button", { name, exact: true });
/**
 * Read afresh on each call, because rows come and go while a test runs.
 */
const rows = () => [...document.querySelectorAll<HTMLElement>("[data-role=profiles-list] button")];
const count = () => rows().length;
/**
 * The string "true" or "false", as the attribute holds it. It is undefined while no list is
 * rendered.
 */
const isBehind = () => document.querySelector("[data-role=profiles-list]")?.ariaBusy;
const dateAlert = page.getByText("Could not apply the date filter — showing the unfiltered list.");

/**
 * Only timeouts are faked. The clock of Date, promises and animation frames go on as usual.
 */
const TIMERS = { toFake: ["setTimeout", "clearTimeout"] } satisfies Parameters<typeof vi.useFakeTimers>[0];

beforeEach(() => void page.viewport(1280, 800));
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  // Otherwise the next test would start with the list, filters or patient that this one left in
  // memory.
  forgetPageMemory();
  // The document does the scrolling, and it stays when the list is unmounted.
  document.documentElement.scrollTop = 0;
});

/** On a busy machine, simulated keys come so slowly that each is followed by a pause. */
function typeAtOnce(...texts: string[]): void {
  const field = search.element() as HTMLInputElement;
  // React puts a setter of its own on the element to notice changes. Going through the prototype's
  // setter passes it by, so the input event that follows counts as a real change.
  const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set;
  for (const text of texts) {
    setValue?.call(field, text);
    // It has to bubble, because React listens at the root and not at the field.
    field.dispatchEvent(new InputEvent("input", { bubbles: true }));
  }
}

test("typing searches after a pause, Enter and an emptied field at once, and only the last answer counts", async () => {
  // Keeps the resolver of each search, so that the answers can come in another order than the
  // questions.
  const answers: Record<string, (found: Patient[]) => void> = {};
  const { asked } = await show((query = "") => new Promise((resolve) => (answers[query] = resolve)));
  typeAtOnce("٠", "٠٧", "٠٧٧");
  // Three texts in a row lead to one question. The two in between are never asked, because no
  // pause followed them.
  await expect.poll(() => asked).toEqual([[""], ["٠٧٧"]]);
  await userEvent.type(search, "٠{Enter}");
  // No polling here: Enter has to ask at once, without the pause.
  expect(asked.at(-1)).toEqual(["٠٧٧٠"]);
  answers["٠٧٧٠"]?.(people(1));
  await expect.poll(count).toBe(1);
  // The late answer to the earlier search has three patients. The one row that is still there at
  // the end shows that it was dropped.
  answers["٠٧٧"]?.(people(3));
  await userEvent.fill(search, "  ");
  // Two spaces count as an empty field, and the question goes out trimmed.
  expect(asked.at(-1)).toEqual([""]);
  expect(count()).toBe(1);
});

test("the arrow keys lead from the search through the hits, and typing a letter leads back", async () => {
  await show(async () => people(3));
  // Rows carry a patient id and the search field doesn't, so whatever has none is reported as the
  // search.
  const focused = () => (document.activeElement as HTMLElement).dataset.patientId ?? "search";
  await expect.poll(count).toBe(3);
  const way = ["search"];
  for (const key of "↓ ↓ ↓ ↓ ↑ ↑ ↑".split(" ")) {
    await userEvent.keyboard(key === "↓" ? "{ArrowDown}" : "{ArrowUp}");
    way.push(focused());
  }
  // The fourth press down stays on the last row, and the third press up leaves the first row for
  // the search field.
  expect(way.join(" ")).toBe("search p0 p1 p2 p2 p1 p0 search");
  await userEvent.keyboard("{ArrowDown}{ArrowDown}");
  // Only the row with the focus can be reached with Tab, here the second.
  expect(rows().map(({ tabIndex }) => tabIndex)).toEqual([-1, 0, -1]);
  // The row moves the focus while the key is going down, so the browser puts the same letter into
  // the field.
  await userEvent.keyboard("Z");
  await expect.element(search).toHaveFocus();
  await expect.element(search).toHaveValue("Z");
});

/**
 * p0 and p1. Ali is the only hit before the search, so an Enter that acted too early would open
 * him.
 */
const [ALI, ZAINAB] = people(2);

test.each([
  ["opens the only hit", "{Enter}", [ZAINAB], "/app/profiles/p1"],
  ["opens none of several", "{Enter}", [ZAINAB, ALI], "/app/profiles"],
  ["opens nobody once the person types on", "{Enter}a", [ZAINAB], "/app/profiles"],
  ["leads to the hits with the arrow", "{ArrowDown}", [ZAINAB, ALI], "p1"],
])("a key that comes before the answer %s, never one of the search before", async (_, keys, hits, where) => {
  const answer = Promise.withResolvers<Patient[]>();
  // Matches by the beginning, because one case types on to "Zainaba" and has to wait for the same
  // answer.
  const find: Find = async (query) => (query?.startsWith("Zainab") ? answer.promise : [ALI as Patient]);
  const { asked, history } = await show(find);
  await expect.poll(count).toBe(1);
  await userEvent.keyboard(`Zainab${keys}`);
  expect(asked).toContainEqual(["Zainab"]);
  // The question is out but unanswered: no file has been opened and the focus has not moved.
  expect([history.at(-1), document.activeElement]).toEqual(["/app/profiles", search.element()]);
  answer.resolve(hits as Patient[]);
  // Zainab comes first in each set of hits, so p1 at the top proves that the new answer is on the
  // page.
  await expect.poll(() => rows()[0]?.dataset.patientId).toBe("p1");
  const focused = () => (document.activeElement as HTMLElement).dataset.patientId;
  // Gives the focused row if there is one, otherwise the last address. One column of the table can
  // so describe both outcomes.
  await expect.poll(() => focused() ?? history.at(-1)).toBe(where);
});

test("while the hits are only a copy, Enter waits for the clinic's answer", async () => {
  const { history } = await show(async (query) => {
    // Marks the answer as served from the device's copy. The first list, with an empty search,
    // counts as the clinic's own.
    if (query) noteCacheServe();
    return people(1);
  });
  vi.useFakeTimers(TIMERS);
  await userEvent.keyboard("Ali{Enter}");
  vi.advanceTimersByTime(1000);
  await expect.element(page.getByRole("status").filter({ hasText: "Slow connection" })).toBeVisible();
  expect(history.at(-1)).toBe("/app/profiles");
  // The clinic's answer has only p1 where the copy had only p0. The address at the end shows which
  // of them Enter has used.
  announceRevalidated(newest("Ali"), { ok: true, value: people(2).slice(1) });
  await expect.poll(() => history.at(-1)).toBe("/app/profiles/p1");
});

test("who is booked but has no file is found by name or phone, and a press opens the day of their next visit", async () => {
  // Only the date is fixed, to 9 March, so that polling still works with real timeouts.
  vi.useFakeTimers({ now: Date.parse("2026-03-09T07:00:00Z"), toFake: ["Date"] });
  const booking = (id: string, day: string, given: Partial<Reservation> = {}) =>
    ({
      ...{ id, name: "Noor Salim", nameAr: "نور سالم", mobilePhone: "07701234567", patientId: null },
      ...{ status: "booked", slotStart: `2026-03-${day}T14:30:00Z`, ...given },
    }) as Reservation;
  // The later visit comes first on purpose, so taking the first match would fail. The canceled
  // one, the one with a file and the one of 8 March must all be passed over.
  const listReservations = async () => [
    booking("later", "17"),
    booking("next", "12"),
    booking("canceled", "11", { status: "canceled" }),
    booking("of a patient", "10", { patientId: "p1" }),
    booking("missed", "08"),
  ];
  // Without a network a device doesn't know whether the clinic has a file with this number.
  const find: Find = async (typed) => (typed?.startsWith("0770") ? noNetwork() : []);
  // A search by this number fails as it does without a network, and the booking has to show all
  // the same.
  const { history } = await show(find, undefined, { db: { listReservations } });
  const newcomer = page.getByRole("button", { name: /^Noor Salim/ });
  // By the Arabic name, by a name that nobody has, and by the beginning of the number with a space
  // in it.
  for (const [typed, isFound] of [
    ["نور", true],
    ["Huda", false],
    ["0770 123", true],
  ] as const) {
    await userEvent.fill(search, typed);
    await userEvent.keyboard("{Enter}");
    await expect.element(newcomer).toHaveLength(isFound ? 1 : 0);
  }
  // The clinic's zone is three hours ahead, so 14:30 in UTC reads 5:30 PM.
  await expect.element(newcomer).toMatchTextContent("Thu · 12 March · 5:30 PM");
  await newcomer.click();
  expect(history.at(-1)).toBe("/app/reservations?date=2026-03-12&res=next");
});

test('"no results" waits for the answer to the corrected search', async () => {
  const answer = Promise.withResolvers<Patient[]>();
  // Every search but the corrected one is answered at once with nobody.
  await show((query) => (query?.startsWith("Zainab") ? answer.promise : found(0)));
  const nobody = page.getByText("No patients match your search.");
  // With an empty search, no rows mean a clinic without patients, which is a different message
  // from a search without hits.
  await expect.element(page.getByText("This clinic has no patients yet.")).toBeVisible();
  await userEvent.type(search, "Zaniab{Enter}");
  await expect.element(nobody).toBeVisible();
  await userEvent.fill(search, "Zainab");
  // The message about the misspelled name has to go as soon as the new search is open, or it would
  // seem to be about the new name.
  await expect.element(page.getByText("Loading…")).toBeVisible();
  answer.resolve([]);
  await expect.element(nobody).toBeVisible();
});

test("scrolling down renders more rows, and the sex filters them without another request", async () => {
  const { asked } = await show(async () => people(130));
  await expect.poll(count).toBe(48);
  // Far more than the page is high. The browser stops at the bottom, which brings the end of the
  // rendered rows into view.
  document.documentElement.scrollTop = 1e6;
  await expect.poll(count).toBe(96);
  document.documentElement.scrollTop = 1e6;
  // The third window would reach 144, but there are only 130. The last 30 come from the full read.
  await expect.poll(count).toBe(130);
  await userEvent.click(chip("Female"));
  // There are 65 women, so 48 rows mean that the window has started over with the new choice.
  await expect.poll(count).toBe(48);
  await userEvent.click(page.getByRole("button", { name: "Clear filters" }));
  await expect.element(chip("Female")).toHaveAttribute("aria-pressed", "false");
  // The sex is applied to rows that are already here, so neither choosing nor clearing it asks for
  // the newest patients again.
  expect(asked).toHaveLength(1);
});

test("a section shows its filters, and a chosen filter counts instead of its section", async () => {
  const { asked } = await show(async () => people(3), GROUPED);
  await userEvent.click(page.getByRole("button", { name: "Main section: Orthodontics" }));
  await userEvent.click(page.getByRole("group", { name: "Orthodontics" }).getByText("Filter 1"));
  await userEvent.click(page.getByRole("button", { name: "Main section: Other" }));
  // The chosen filter goes out without its section, and choosing another section drops the filter.
  const chosen = [undefined, { sectionKey: "ortho" }, { filterId: "1" }, { sectionKey: "-" }];
  await expect.poll(() => asked.map(([, selection]) => selection)).toEqual(chosen);
  // The dialog may have changed the keywords of the chosen filter.
  await userEvent.click(page.getByRole("button", { name: "Manage patient filters" }));
  await expect.element(page.getByRole("dialog")).toBeVisible();
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => asked.length).toBe(5);
  // Closing the dialog repeats the fourth question unchanged, although nothing was edited.
  expect(asked.at(-1)).toEqual(asked.at(-2));
});

test("the filters of a long section can be searched by name and keyword", async () => {
  const filters = [1, 2, 3, 4, 5].map((id) => filter(String(id), "ortho"));
  // Spelled with a hamza and a final ta marbuta, which the search further down leaves out.
  filters[4] = { ...filter("5", "ortho"), label: "أقواس معدنية" };
  await show(async () => [], { filters, sections: SECTIONS });
  await userEvent.click(page.getByRole("button", { name: "Main section: Orthodontics" }));
  const field = page.getByRole("searchbox", { name: "Search filters in this section by name or keyword" });
  const found = () => document.querySelectorAll("[data-role=profiles-section-row] [data-filter-id]").length;
  expect(found()).toBe(5);
  // Only the keyword "word 3" can match, since the label is "Filter 3". Capitals and the spaces
  // around it must not matter.
  await userEvent.fill(field, " WORD 3 ");
  await expect.poll(found).toBe(1);
  await userEvent.fill(field, "اقواس معدنيه");
  await expect.poll(found).toBe(1);
  // "$&" has a meaning in a replacement string. It must appear in the message as typed, without
  // the space after it.
  await userEvent.fill(field, "$& ");
  await expect.element(page.getByText("No filter here matches “$&”.")).toBeVisible();
});

test("the filters that have no room can be shown and hidden again", async () => {
  // One more than fits on a wide screen, so exactly one is folded away.
  const filters = Array.from({ length: 9 }, (_, n) => filter(String(n), null));
  await show(async () => [], { filters, sections: [] });
  const shown = () => document.querySelectorAll("[data-filter-id]").length;
  await userEvent.click(page.getByRole("button", { name: "+1 more" }));
  expect(shown()).toBe(9);
  await userEvent.click(chip("Filter 8"));
  await userEvent.click(page.getByRole("button", { name: "Show less" }));
  // The chosen filter is the ninth. Folding keeps it beside the first eight, so all nine still
  // show.
  expect(shown()).toBe(9);
  await userEvent.click(chip("Filter 8"));
  // Once it is no longer chosen, it is hidden like any other that has no room.
  await expect.poll(shown).toBe(8);
});

test("on a phone the chips take two lines, however many there are, and the date field is fully in view", async () => {
  await page.viewport(320, 600);
  await show(async () => [], { filters: [..."123456789"].map((id) => filter(id, null)), sections: [] });
  // Nine filters less the four that fit on a phone.
  await userEvent.click(page.getByRole("button", { name: "+5 more" }));
  await userEvent.click(chip("Month"));
  const chips = [...document.querySelectorAll("[aria-pressed]")];
  // Counts the different heights at which chips stand. A chip that wrapped onto a new line would
  // add a third.
  expect(new Set(chips.map((one) => one.getBoundingClientRect().top)).size).toBe(2);
  const field = page.getByLabelText("Month").element().getBoundingClientRect();
  const clear = page.getByRole("button", { name: "Clear filters" }).element().getBoundingClientRect();
  // The date line has scrolled to its end, so the field is not covered by the button that clears
  // the filters.
  expect(field.right).toBeLessThanOrEqual(clear.left);
});

test("where the browser has no picker for months, month and year are chosen from lists", async () => {
  const { asked } = await show(async () => []);
  // Setting the type now does nothing, so a new input stays "text" as in a browser without the
  // picker. It has to happen before the chip is pressed, because that renders the field.
  vi.spyOn(HTMLInputElement.prototype, "type", "set").mockImplementation(() => {});
  await userEvent.click(chip("Month"));
  // The year comes first on purpose: the value is "2024-" for a moment, and that must not get lost
  // when the month follows.
  await userEvent.selectOptions(page.getByRole("combobox", { name: "Year" }), "2024");
  await userEvent.selectOptions(page.getByRole("combobox", { name: "Month" }), "February");
  // A month is asked for from its first to its last day, and 2024 is a leap year.
  await expect.poll(() => asked.at(-1)).toEqual(["", { from: "2024-02-01", to: "2024-02-29" }]);
});

const refusal = () => Promise.reject(new Error("patients → 500"));
/**
 * A browser's fetch rejects with a TypeError when it gets no answer at all. That is how this
 * differs from a refusal by the server.
 */
const noNetwork = () => Promise.reject(new TypeError("Failed to fetch"));
const REFUSED = "This list could not be loaded";

test.each<[string, Find, rows: number, text: string | null]>([
  ["are left out when they are refused", (_, asked) => (asked?.from ? refusal() : found(5)), 5, null],
  ["are not to blame when everything is refused", refusal, 0, REFUSED],
  ["are not to blame for a missing network", noNetwork, 0, "This list could not be loaded offline"],
])("the dates %s", async (_, find, patients, text) => {
  // Off while the section and the kind of date are chosen, so that only the read with the year can
  // fail.
  let isRefusing = false;
  const answer: Find = (...asked) => (isRefusing ? find(...asked) : found(2));
  const { asked } = await show(answer, GROUPED);
  await userEvent.click(page.getByRole("button", { name: "Main section: Orthodontics" }));
  await userEvent.click(chip("Year"));
  isRefusing = true;
  await userEvent.fill(page.getByRole("textbox", { name: "Year" }), "٢٠٢٤");
  await expect.poll(count).toBe(patients);
  if (text) {
    await expect.element(page.getByText(text, { exact: true })).toBeVisible();
    // When the read fails without the dates as well, the dates are not named as the cause.
    expect(dateAlert.elements()).toEqual([]);
  } else {
    await expect.element(dateAlert).toBeVisible();
    // The read is repeated without the dates but with the section, so only the refused part is
    // given up.
    expect(asked.slice(-2)).toEqual([
      ["", { sectionKey: "ortho", from: "2024-01-01", to: "2024-12-31" }],
      ["", { sectionKey: "ortho" }],
    ]);
    // This is the key of the read without dates. Its newer answer may change the rows, but the
    // alert has to stay, because the dates are still not applied.
    announceRevalidated(newest("", { sectionKey: "ortho" }), { ok: true, value: people(6) });
    await expect.poll(count).toBe(6);
    await expect.element(dateAlert).toBeVisible();
  }
  isRefusing = false;
  // Pressing the chosen kind again takes the dates out of the choices, and the alert goes with
  // them.
  await userEvent.click(chip("Year"));
  await expect.poll(count).toBe(2);
  expect(dateAlert.elements()).toEqual([]);
});
/**
 * The tests above may use it although it is declared here, because their bodies run only after the
 * whole module has been read.
 */
const found = async (patients: number) => people(patients);

test("a refused list says so and can be read again", async () => {
  let isRefusing = true;
  await show(async () => (isRefusing ? refusal() : people(2)));
  await expect.element(page.getByText(REFUSED, { exact: true })).toBeVisible();
  expect(dateAlert.elements()).toEqual([]);
  isRefusing = false;
  await userEvent.click(page.getByRole("button", { name: "Try again" }));
  await expect.poll(count).toBe(2);
});

/**
 * Answers like a device without a network that has an earlier copy of the list.
 */
const copy = () => {
  noteCacheServe();
  return found(130);
};

test.each<[string, Find, rows: number]>([
  ["a list from a copy keeps its place", copy, 96],
  ["a list that could not be read loads by itself", noNetwork, 48],
])("when the network is back, %s", async (_, withoutNetwork, patients) => {
  markUnreachable();
  vi.useFakeTimers(TIMERS);
  // Can be exchanged while the list is on the page, which is how the network comes back below.
  let find: Find = withoutNetwork;
  const { asked } = await show((...question) => find(...question), noNetwork());
  await expect.element(page.getByText("Could not load filters.")).toBeVisible();
  document.documentElement.scrollTop = 1e6;
  // The copy has a second window to scroll to. Without any rows there is nothing to scroll.
  await expect.poll(count).toBe(withoutNetwork === copy ? 96 : 0);
  find = () => found(131);
  scriptFetch(async () => json(GROUPED));
  markReachable();
  // Moves the faked timeouts on, because reading again after the network is back may wait for one.
  vi.advanceTimersByTime(500);
  await expect.element(page.getByRole("button", { name: "Main section: Orthodontics" })).toBeVisible();
  // The copy keeps its two windows of 48 when the new answer replaces it. The list that had failed
  // starts with one.
  await expect.poll(count).toBe(patients);
  // One read before and one after. The return of the network must not ask twice.
  expect(asked).toHaveLength(2);
  await expect.poll(() => document.querySelector("[data-list-read]")).toBeNull();
});

test("the clinic's answer replaces the copy, also when it is a refusal", async () => {
  const { askedForAll } = await show(async () => people(2));
  // Wait until the full read is under way, since its key is the one used below.
  await expect.poll(() => askedForAll).toEqual([[""]]);
  announceRevalidated("listPatients|", { ok: true, value: people(3) });
  await expect.poll(count).toBe(3);
  announceRevalidated("listPatients|other", { ok: true, value: people(1) });
  // A 403 takes the rows away, because the person may not see them any more. After a 500 they
  // stay, as a later test shows.
  announceRevalidated("listPatients|", { ok: false, error: new Error("patients → 403") });
  await expect.element(page.getByText(REFUSED, { exact: true })).toBeVisible();
  expect(count()).toBe(0);
});

test("the newest patients can be used before the others are here, and don't pass for all", async () => {
  const all = Promise.withResolvers<Patient[]>();
  // The limited reads answer at once and the full one waits, so the page has only the newest 100
  // until all is resolved.
  const { asked } = await show((query, _, limit) => (limit ? found(query ? 1 : 130) : all.promise));
  const isSaid = (text: string) => page.getByRole("status").filter({ hasText: text }).elements().length === 1;
  await expect.poll(count).toBe(48);
  // The second window ends at 96, and the third stops at the 100 that are here.
  for (const drawn of [96, 100]) {
    document.documentElement.scrollTop = 1e6;
    await expect.poll(count).toBe(drawn);
  }
  await expect.element(page.getByText("Loading more patients…")).toBeVisible();
  // No number may be announced yet, because 100 would pass for the whole clinic.
  expect(isSaid("patients")).toBe(false);
  await userEvent.type(search, "Huda{Enter}");
  await expect.poll(count).toBe(1);
  expect(asked).toEqual([[""], ["Huda"]]);
  await userEvent.fill(search, "");
  await expect.poll(count).toBeGreaterThan(1);
  all.resolve(people(130));
  await expect.poll(() => isSaid("130 patients")).toBe(true);
});

test.each([390, 1280])(
  "%i px wide, namesakes show their age once both are here, and no row becomes higher",
  async (width) => {
    await page.viewport(width, 800);
    const everybody = people(1200);
    const [ali] = everybody as [Patient];
    // Has the name of the first patient but stands at place 1100, far outside the newest 100. The
    // first row can therefore learn of the namesake only from the full read.
    everybody[1100] = { ...ali, id: "other", mobilePhone: "0780", age: 7 };
    const all = Promise.withResolvers<Patient[]>();
    await show(async (_, __, limit) => (limit ? everybody : all.promise));
    await expect.poll(count).toBe(48);
    // Measured before the age appears, to compare with afterwards.
    const height = rows()[0]?.offsetHeight;
    expect(rows()[0]?.textContent).not.toContain("Age");
    all.resolve(everybody);
    await expect.poll(() => rows()[0]?.textContent).toContain("Age 30");
    // The second patient has no namesake, so nothing is added to that row.
    expect(rows()[1]?.textContent).not.toContain("Age");
    expect(rows()[0]?.offsetHeight).toBe(height);
  },
);

test.each<Lang>(["ar", "en"])("what tells namesakes apart is never cut off, in %s", async (lang) => {
  const twins = people(2).map((one) => ({ ...one, fullName: "Noor", createdAt: "2026-12-30T08:45:00Z" }));
  await show(async () => twins, undefined, { lang });
  await expect.poll(count).toBe(2);
  const mark = document.querySelector("[data-role=pl-namesake]") as Element;
  // One pixel inside either end of the mark. If that end were cut off, another element would be
  // found at the point. Both ends are tried, because Arabic and English run in opposite
  // directions.
  const { left, right, top, height } = mark.getBoundingClientRect();
  for (const end of [left + 1, right - 1]) {
    expect(document.elementFromPoint(end, top + height / 2)).toBe(mark);
  }
});

test("nobody is said to be missing before all patients are here", async () => {
  const all = Promise.withResolvers<Patient[]>();
  // None of the newest 100 is a woman, so the filter finds nobody among them while the full read
  // is still open.
  const men = people(130).map((patient) => ({ ...patient, sex: "male" }) as const);
  await show(async (_, __, limit) => (limit ? men : all.promise));
  await userEvent.click(chip("Female"));
  await expect.element(page.getByText("Loading…")).toBeVisible();
  // Adds one woman at the very end, where only the full read reaches.
  all.resolve([...men, ...people(2).slice(1)]);
  await expect.poll(count).toBe(1);
});

test("what is known of the list stays when more of it can't be read, and somebody is told", async () => {
  let isRefusing = true;
  // Reads with a limit always succeed. Only the full one is refused, until the flag is turned.
  await show((_, __, limit) => (limit || !isRefusing ? found(130) : refusal()));
  await expect.poll(count).toBe(48);
  for (const drawn of [96, 100]) {
    document.documentElement.scrollTop = 1e6;
    await expect.poll(count).toBe(drawn);
  }
  await expect.element(page.getByText("The other patients could not be loaded")).toBeVisible();
  isRefusing = false;
  await userEvent.click(page.getByRole("button", { name: "Retry" }));
  await expect.poll(count).toBeGreaterThan(100);
  // This time the full list is already here. A failed reading leaves its rows in place and adds a
  // note that they may be out of date.
  announceRevalidated("listPatients|", { ok: false, error: new Error("patients → 500") });
  await expect
    .element(page.getByText("This list could not be read again, and may have changed."))
    .toBeVisible();
  expect(count()).toBeGreaterThan(100);
});

test("rows that a colleague's new patient has pushed down take no press for a moment", async () => {
  const { askedForAll } = await show(() => found(130));
  const areResting = () => getComputedStyle(rows()[0] as HTMLElement).pointerEvents === "none";
  const pushed = vi.spyOn(Element.prototype, "animate");
  await expect.poll(() => askedForAll).toEqual([[""]]);
  await expect.poll(count).toBe(48);
  // The first rows, and more of them at the end, move nothing under the pointer, so nothing may
  // rest yet.
  expect([areResting(), pushed.mock.calls.length]).toEqual([false, 0]);
  // The new patient comes first and pushes every row down by one place.
  announceRevalidated("listPatients|", { ok: true, value: [{ ...people(1)[0], id: "new" }, ...people(130)] });
  await expect.poll(areResting).toBe(true);
});

/**
 * Expects a list of 65, one sex out of 130, and goes to its end first so that all are rendered.
 * Returns the scroll position that the browser has really taken.
 */
async function openPatient(): Promise<number> {
  document.documentElement.scrollTop = 1e6;
  await expect.poll(count).toBe(65);
  document.documentElement.scrollTop = 1500;
  rows()[40]?.click();
  return document.documentElement.scrollTop;
}

test("the list is as it was left when somebody comes back from a patient", async () => {
  const first = await show(async () => people(130), GROUPED);
  await userEvent.type(search, "a{Enter}");
  await userEvent.click(chip("Male"));
  await userEvent.click(page.getByRole("button", { name: "Main section: Orthodontics" }));
  await userEvent.click(chip("Month"));
  await userEvent.fill(page.getByLabelText("Month"), "2025-03");
  // The empty search, "a", the section and the month. The sex asks nothing, and neither does the
  // kind of date while it has no value.
  await expect.poll(() => first.asked.length).toBe(4);
  // If the patient were opened before the rows have caught up, the list would be remembered as one
  // that answers an earlier search.
  await expect.poll(isBehind).toBe("false");
  const top = await openPatient();
  // Row 40 of the men is p80, because only the even numbers are men.
  await expect.poll(() => first.history.at(-1)).toBe("/app/profiles/p80");
  await first.unmount();
  document.documentElement.scrollTop = 0;

  // The filters have to load again. Until then a read would replace the list with all patients.
  dropFilterChips();
  const filters = Promise.withResolvers<object>();
  // One patient fewer than before, but p129 is a woman, so the men are still 65.
  const again = await show(async () => people(129), filters.promise);
  // Checked without polling: rows and scroll position have to be there at once, and no full read
  // may go out before the filters are known.
  expect([count(), document.documentElement.scrollTop, again.askedForAll]).toEqual([65, top, []]);
  expect((document.activeElement as HTMLElement).dataset.patientId).toBe("p80");
  filters.resolve(GROUPED);
  const days = { from: "2025-03-01", to: "2025-03-31" };
  // The first full read already has the search, the section and the dates. One without them would
  // have brought all patients.
  await expect.poll(() => again.askedForAll).toEqual([["a", { sectionKey: "ortho", ...days }]]);
  await expect.element(search).toHaveValue("a");
  await expect.element(page.getByLabelText("Month")).toHaveValue("2025-03");
  const pressed = [...document.querySelectorAll("[aria-pressed=true]")].map(({ textContent }) => textContent);
  expect(pressed).toEqual(["Male", "Orthodontics", "Month"]);
  expect(count()).toBe(65);
  await userEvent.click(chip("Month"));
  // A changed choice ends the restored state, and the window starts over with 48.
  await expect.poll(count).toBe(48);
});

test("a patient opened while the search was loading leads back to a search that is still loading", async () => {
  const answer = Promise.withResolvers<Patient[]>();
  const find: Find = (query) => (query ? answer.promise : found(3));
  const first = await show(find);
  await expect.poll(count).toBe(3);
  await userEvent.fill(search, "Huda");
  // The rows still answer the empty search here, although the field says "Huda".
  rows()[0]?.click();
  await first.unmount();
  await show(find);
  expect(count()).toBe(3);
  // The old rows come back marked as behind, so that they don't pass for hits of the search.
  expect(isBehind()).toBe("true");
  answer.resolve(people(1));
  await expect.poll(count).toBe(1);
});

test("the list of one person is never shown to another", async () => {
  const first = await show(async () => people(130));
  await userEvent.click(chip("Male"));
  await openPatient();
  await first.unmount();
  const clinician = { ...SESSION.clinician, id: "other" };
  // Nothing is ever answered here, so any row could only come from what the first person left in
  // memory.
  await show(() => new Promise(() => {}), undefined, { session: { clinician } });
  expect(count()).toBe(0);
  await expect.element(page.getByText("Loading…")).toBeVisible();
});

test("a patient whose save took long appears in the list that was opened meanwhile", async () => {
  const answer = Promise.withResolvers<AddPatientResult>();
  let patients = 2;
  // This test doesn't use the file's show(), so it has to answer the request for the saved filters
  // itself.
  scriptFetch(() => json({ filters: [], sections: [] }));
  // This show is the one that renderStaff returns, not the helper above. It puts the list in place
  // of the form while the save is still open.
  const { show } = await renderStaff(<AddPatient />, {
    db: { addPatient: () => answer.promise, listPatients: () => found(patients) },
  });
  await userEvent.fill(page.getByRole("textbox", { name: "Full name" }), "Huda Jabbar");
  await userEvent.click(chip("Female"));
  await userEvent.click(chip("Save patient"));
  await show(<ProfilesList />);
  await expect.poll(count).toBe(2);
  // Raised before the save is answered, so that a read caused by the answer already finds the
  // third patient.
  patients = 3;
  answer.resolve({ duplicate: false, patient: people(3)[2] as Patient });
  // Nobody presses anything in between: the finished save alone has to make the list read again.
  await expect.poll(count).toBe(3);
});
