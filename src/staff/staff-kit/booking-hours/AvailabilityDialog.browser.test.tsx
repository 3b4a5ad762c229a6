/*
 * Drives the booking hours dialog in a browser page while a scripted fetch plays the server. Reads
 * are answered with `HOURS` unless a test scripts fetch again, and writes go to `onSave`, which a
 * test can replace halfway to refuse, delay or alter the answer. The tests work the dialog through
 * its accessible names, then check the words on the page and the request bodies that `saves` takes
 * out of `sent`. Both `onSave` and `sent` are set afresh before a test, and a delayed answer has
 * to be prepared before the click that sends the save.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { BookingAvailability } from "../../../data/records/bookings.ts";
import { json, type Sent, scriptFetch, status } from "../../../data/requests/fetch-fixture.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { skipPauses } from "../skip-pauses-fixture.ts";
import { AvailabilityDialog } from "./AvailabilityDialog.tsx";

const OPEN = { open: "09:00", close: "17:00" };
/**
 * Sunday opens at 08:50, which is no quarter of an hour, and carries a `room` that must survive an
 * edit of its hours. Friday is the closed day.
 */
const days = {
  sun: { open: "08:50", close: "14:00", room: 2 },
  mon: OPEN,
  tue: OPEN,
  wed: OPEN,
  thu: OPEN,
  fri: null,
  sat: OPEN,
};
/**
 * Sara has hours of her own, equal to the clinic's, and Ali has none, so he follows the clinic.
 * Visit counts and earlier hours of closed days are left out, so that tests which need them add
 * them.
 */
const HOURS: BookingAvailability = {
  bookingHours: { days, slotMinutes: 30, zone: "+03" },
  team: [
    {
      teamId: "sara",
      nameEn: "Dr. Sara",
      nameAr: "د. سارة",
      tagAr: "تقويم",
      availability: { days, room: 2 },
    },
    { teamId: "ali", nameEn: "Dr. Ali", nameAr: "", availability: null },
  ],
};

/** The server's answer to a save. Without another one it stores what it is sent. */
let onSave: (sent: Sent) => Response | Promise<Response>;
/**
 * Holds the reads as well as the writes. A test that scripts fetch again and wants to count
 * requests has to assign the new list here.
 */
let sent: Sent[];
beforeEach(() => {
  onSave = stored;
  // `onSave` is looked up when a request comes in, so replacing it after the dialog has opened
  // still works.
  sent = scriptFetch((request) => (request.method === "POST" ? onSave(request) : json(HOURS)));
});
// `onClose` and `onSaved` are shared by the tests, so their calls have to be cleared or
// `toHaveBeenCalledOnce` would count those of an earlier test.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

/**
 * A request without a body makes `JSON.parse` throw, which fails the test.
 */
const bodyOf = ({ init }: Sent) => JSON.parse(String(init?.body));
/**
 * Lays the days that were sent over those of the fixture, not over those of an earlier save. The
 * team comes back as in `HOURS`, whatever was sent for it, so after a save Sara has her own hours
 * again.
 */
function stored(request: Sent) {
  const { bookingHours } = bodyOf(request);
  const week = { ...days, ...bookingHours?.days };
  return json({ ...HOURS, bookingHours: { ...HOURS.bookingHours, ...bookingHours, days: week }, ok: true });
}
const saves = () => sent.filter(({ method }) => method === "POST").map(bodyOf);

const onClose = vi.fn();
const onSaved = vi.fn();
const open = (lang: "ar" | "en" = "en") =>
  renderStaff(<AvailabilityDialog onClose={onClose} onSaved={onSaved} />, { lang });
/**
 * With a doctor's row open, the clinic and the doctor have fields of the same name. The clinic's
 * section comes first in the page, so `.last()` picks the doctor's.
 */
const choice = (name: string) => page.getByRole("combobox", { name, exact: true });
const box = (name: string) => page.getByRole("checkbox", { name, exact: true });
/**
 * A locator looks for its element when it is used, so one constant serves a whole test and the
 * next ones, however often the page is drawn again.
 */
const save = page.getByRole("button", { name: "Save", exact: true });
const saved = page.getByText("Saved", { exact: true });

test("a day's hours are changed and stored; a time between the quarters stays as it is", async () => {
  await open();
  // The list of times has to contain 08:50 besides the quarters, or the select could not show it.
  await expect.element(choice("Sunday — From")).toHaveValue("08:50");
  await expect.element(choice("Friday — From")).not.toBeInTheDocument();
  await expect.element(page.getByText(/^The opening hours that visitors read on your website/)).toBeVisible();
  await box("Friday — Closed").click();
  await choice("Friday — To").selectOptions("12:15");
  await box("Monday — Closed").click();
  await choice("Sunday — To").selectOptions("15:00");
  await choice("Slot length").selectOptions("60 min");
  await save.click();
  await expect.element(saved).toBeVisible();
  // Just the changed days are sent, with what had been found for them under `seen`, where ""
  // stands for a closed day. Friday opened with 09:00 to 17:00 and then got 12:15 as its end.
  // Sunday keeps its `room`.
  expect(saves()).toEqual([
    {
      bookingHours: {
        zone: "+03",
        days: {
          sun: { ...days.sun, close: "15:00" },
          fri: { open: "09:00", close: "12:15" },
          mon: null,
        },
        slotMinutes: 60,
        seen: { sun: [days.sun], fri: [""], mon: [OPEN], slotMinutes: [30] },
      },
    },
  ]);
  // there is nothing new to send
  await save.click();
  // Saving without changes says "Saved" too, but sends no request and doesn't call `onSaved`
  // again.
  await expect.element(saved).toBeVisible();
  expect(saves()).toHaveLength(1);
  expect(onSaved).toHaveBeenCalledOnce();
  await choice("Sunday — From").selectOptions("09:00");
  await expect.element(saved).not.toBeInTheDocument();
  // 08:50 must still be on offer after the day has moved to 09:00.
  await choice("Sunday — From").selectOptions("08:50");
});

test("a day that is opened again has the hours that it had, for the clinic and for a doctor", async () => {
  const evening = { open: "16:10", close: "22:00" };
  // The clinic's and the doctor's weeks differ in `lastOpen`, so the test can tell whose earlier
  // hours come back on a Friday.
  const [clinic, doctor] = [evening, { open: "18:00", close: "23:00" }].map((fri) => ({
    ...{ days, lastOpen: { fri } },
  }));
  // The earlier hours arrive with the answer to the save. Until then the dialog has `HOURS`, which
  // knows none for Friday.
  onSave = () =>
    json({ ...HOURS, bookingHours: clinic, team: [{ ...HOURS.team?.[0], availability: doctor }], ok: true });
  await open();
  // Ticks the day open and reads both times. `.last()` means the clinic's row as long as no
  // doctor's is open, and the doctor's afterwards.
  const openAgain = async (day: string) => {
    await box(`${day} — Closed`).last().click();
    const times = ["From", "To"].map((name) => choice(`${day} — ${name}`).last().element());
    return times.map((time) => (time as HTMLSelectElement).value);
  };
  // Never open before.
  expect(await openAgain("Friday")).toEqual(["09:00", "17:00"]);
  await choice("Monday — To").selectOptions("21:00");
  await box("Monday — Closed").click();
  // 21:00 was typed but not saved, and still comes back instead of the 17:00 that was loaded.
  expect(await openAgain("Monday")).toEqual(["09:00", "21:00"]);
  await box("Monday — Closed").click();
  await save.click();
  await expect.element(saved).toBeVisible();
  // The answer has replaced the draft, so Friday is closed again and now opens with its
  // `lastOpen`.
  expect(await openAgain("Friday")).toEqual(["16:10", "22:00"]);
  await page.getByRole("button", { name: "Dr. Sara" }).click();
  expect(await openAgain("Friday")).toEqual(["18:00", "23:00"]);
});

test("whoever closes a day reads how many visits are booked then, unless that isn't known", async () => {
  const none = { sun: 0, mon: 0, tue: 0, wed: 0, thu: 0, fri: 0, sat: 0 };
  const [sara, ali] = HOURS.team ?? [];
  const team = [{ ...sara, coming: { ...none, mon: 2 } }, ali];
  // Ali gets no `coming`, which means that his visits are unknown. That differs from the zeros in
  // `none`, which are known and are told.
  scriptFetch(() => json({ ...HOURS, coming: { ...none, mon: 12 }, team }));
  await open();
  const told = (text: string) => expect.element(page.getByText(text, { exact: true })).toBeVisible();
  const coming = page.getByText(/Visits booked on coming/);
  // Friday was closed from the start, so its count isn't told although it is known. Waiting for
  // the row first gives the next check a loaded dialog to look at.
  await expect.element(box("Friday — Closed")).toBeChecked();
  await expect.element(coming).not.toBeInTheDocument();
  await box("Monday — Closed").click();
  await told("Visits booked on coming Mondays: 12");
  await box("Tuesday — Closed").click();
  await told("Visits booked on coming Tuesdays: 0");
  await page.getByRole("button", { name: "Dr. Sara" }).click();
  await box("Monday — Closed").last().click();
  await told("Visits booked on coming Mondays: 2");
  await page.getByRole("button", { name: "Dr. Ali" }).click();
  await box("Follows clinic hours").last().click();
  await box("Monday — Closed").last().click();
  // Waits until Ali's Monday is closed, so that a count shown for him would be on the page before
  // the notes are counted.
  await expect.element(box("Monday — Closed").last()).toBeChecked();
  // Three notes: 12 and 0 for the clinic's Monday and Tuesday, and 2 for Sara's Monday. Ali's
  // closed Monday adds none.
  expect(coming.elements()).toHaveLength(3);
});

test("whoever closes a day reads which doctors can still be booked then", async () => {
  await open();
  // Sara is named because she has Monday hours of her own. Ali follows the clinic, so he closes
  // along with it.
  const still = page.getByText("Can still be booked then, by hours of their own: Dr. Sara", { exact: true });
  await expect.element(box("Monday — Closed")).toBeVisible();
  // Nobody on Friday.
  await expect.element(still).not.toBeInTheDocument();
  await box("Monday — Closed").click();
  await expect.element(still).toBeVisible();
});

test("whoever changes a day's hours reads who still comes outside them, and who can still be booked then", async () => {
  const none = { sun: [], mon: [], tue: [], wed: [], thu: [], fri: [], sat: [] };
  const at = (from: string, to: string, visits: number) => ({ from, to, visits });
  // The numbers differ so that a sum shows which visits were counted: 43 can only be 3 and 40, and
  // 44 has the 1 as well.
  const mon = [
    at("09:00", "09:30", 1),
    at("13:30", "14:00", 20),
    at("13:45", "14:15", 3),
    at("14:00", "14:30", 40),
  ];
  const [sara, ali] = HOURS.team ?? [];
  const team = [{ ...sara, comingAt: { ...none, mon: [at("16:00", "17:00", 2)] } }, ali];
  // Tuesday has the same visits as Monday but isn't changed, so a note about it would break the
  // lists below.
  scriptFetch(() => json({ ...HOURS, comingAt: { ...none, mon, tue: mon }, team }));
  await open();
  const notes = page.getByRole("status");
  // Compares the whole list of notes, so a note too many, a missing one or another order fails.
  // Without texts it waits until no note is left.
  const told = (...texts: string[]) =>
    expect
      .poll(() => notes.elements().flatMap((note) => [...note.children].map((p) => p.textContent)))
      .toEqual(texts);
  const still = "Can still be booked outside these hours, by hours of their own: Dr. Sara";
  const outside = (visits: number) => `Visits booked outside these hours on coming Mondays: ${visits}`;

  await choice("Monday — To").selectOptions("14:30");
  await told(still);
  await choice("Monday — To").selectOptions("14:00");
  // With 14:00 as the end, 13:45 to 14:15 runs over it and 14:00 to 14:30 lies after it: 3 + 40 =
  // 43. The 20 visits that end at 14:00 sharp are inside.
  await told(still, outside(43));
  await choice("Monday — From").selectOptions("09:15");
  // From 09:15 the visit at 09:00 falls outside as well, so 43 becomes 44.
  await told(still, outside(44));
  // Longer than Dr. Sara's.
  await choice("Monday — From").selectOptions("08:00");
  await choice("Monday — To").selectOptions("20:00");
  await told();
  await page.getByRole("button", { name: "Dr. Sara" }).click();
  await choice("Monday — To").last().selectOptions("16:45");
  // Her visits from 16:00 to 17:00 run past 16:45. No doctor is named here, as that note belongs
  // to the clinic's days.
  await told(outside(2));
  await choice("Monday — To").last().selectOptions("17:00");
  // 17:00 is what the day had at first, so it no longer counts as changed.
  await told();
});

test("a doctor has their own hours or follows the clinic's, and the row stays open after a save", async () => {
  await open();
  await page.getByRole("button", { name: "Dr. Sara" }).click();
  await box("Follows clinic hours").click();
  await save.click();
  await expect.element(saved).toBeVisible();
  // Sara's row is still open after the save. Folding it leaves one "Follows clinic hours" on the
  // page once Ali's row opens, so the locator below is unambiguous.
  await page.getByRole("button", { name: "Dr. Sara" }).click();
  await page.getByRole("button", { name: "Dr. Ali" }).click();
  await box("Follows clinic hours").click();
  // Hours of his own begin as a copy of the clinic's, down to the 08:50.
  await expect.element(choice("Sunday — From").last()).toHaveValue("08:50");
  // Tuesday opens at 09:00, so closing at 08:00 is the wrong order.
  await choice("Tuesday — To").last().selectOptions("08:00");
  await save.click();
  await expect
    .element(page.getByRole("alert"))
    .toMatchTextContent("Doctor: Dr. Ali — Closing time must be after opening time on: Tuesday");
  await choice("Tuesday — To").last().selectOptions("13:00");
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
  await save.click();
  await expect.element(saved).toBeVisible();
  await expect
    .element(page.getByRole("button", { name: "Dr. Ali" }))
    .toHaveAttribute("aria-expanded", "true");
  // Two bodies in all, so the attempt with the wrong order sent nothing.
  expect(saves()).toMatchObject([
    { team: [{ teamId: "sara", availability: null }] },
    { team: [{ teamId: "ali", availability: { days: { tue: { open: "09:00", close: "13:00" } } } }] },
  ]);
});

test("during a save nothing can be edited or sent again, and a refusal keeps the changes", async () => {
  skipPauses();
  // Replaced as soon as the request arrives, after which the test decides when the server answers.
  let answer = (_: Response) => {};
  onSave = () => new Promise((resolve) => (answer = resolve));
  await open();
  await box("Monday — Closed").click();
  await save.dblClick();
  await expect
    .element(page.getByRole("button", { name: "Saving…" }))
    .toHaveAttribute("aria-disabled", "true");
  await expect.element(box("Monday — Closed")).toBeDisabled();
  await expect.element(choice("Sunday — From")).toBeDisabled();
  // The button has the focus and is merely `aria-disabled`, so the key still reaches it. The
  // running save has to be what stops a second one.
  await userEvent.keyboard("{Enter}");
  // It is sent again by itself before people are told.
  onSave = () => status(503);
  // `onSave` had to change before this, since the answer sets off the repeat that it is to refuse.
  answer(status(503));
  await expect.element(page.getByRole("alert")).toMatchTextContent("Could not save. Try again.");
  await expect.element(box("Monday — Closed")).toBeChecked();
  // The first request and its automatic repeat. The second click and the Enter key added none.
  expect(saves()).toHaveLength(2);

  onSave = stored;
  await save.click();
  await expect.element(saved).toBeVisible();
  // After the lost answer the server may hold either the hours that were found or the closed day
  // that was sent, so `seen` lists both and the save is accepted in either case.
  expect(saves()[2]).toEqual({
    bookingHours: { zone: "+03", days: { mon: null }, seen: { mon: [OPEN, ""] } },
  });
});

test("whoever changes a day that a colleague has changed too reads what the clinic has, and loses nothing", async () => {
  // The colleague closed Tuesday, which is edited here too, and Wednesday, which isn't. So one day
  // is in conflict and the other can simply be taken over.
  const theirs = { ...days, tue: null, wed: null };
  const present = { ...HOURS, bookingHours: { ...HOURS.bookingHours, days: theirs } };
  onSave = () => json({ error: "changed_meanwhile", present }, 409);
  await open();
  await choice("Monday — To").selectOptions("15:00");
  await choice("Tuesday — To").selectOptions("13:00");
  await save.click();
  await expect
    .element(page.getByRole("alert"))
    .toMatchTextContent(/a colleague has changed the same meanwhile\. The clinic now has Tuesday: Closed\./);
  await expect.element(choice("Monday — To")).toHaveValue("15:00");
  await expect.element(choice("Tuesday — To")).toHaveValue("13:00");
  await expect.element(box("Wednesday — Closed")).toBeChecked();
  onSave = stored;
  await save.click();
  await expect.element(saved).toBeVisible();
  const sent = { mon: { ...OPEN, close: "15:00" }, tue: { ...OPEN, close: "13:00" } };
  // The second save goes by what the refusal reported: Tuesday was seen closed, so 13:00 may now
  // replace that.
  expect(saves()[1].bookingHours).toMatchObject({ days: sent, seen: { mon: [OPEN], tue: [""] } });
});

test("a dialog that is closed during a save still saves, and the late answer changes nothing in the next one", async () => {
  let answer = () => {};
  // The answer is built from the request of the first dialog, so it has Monday closed and Tuesday
  // open.
  onSave = (request) => new Promise((resolve) => (answer = () => resolve(stored(request))));
  const { show } = await open();
  await box("Monday — Closed").click();
  await save.click();
  await expect.poll(saves).toHaveLength(1);
  await userEvent.keyboard("{Escape}");
  expect(onClose).toHaveBeenCalledOnce();
  // The new `key` makes React drop the old dialog and mount another. This one gets no `onSaved`,
  // so the call expected below must come from the first.
  await show(<AvailabilityDialog key="again" onClose={onClose} />);
  await box("Monday — Closed").click();
  await box("Tuesday — Closed").click();
  expect(sent.some(({ init }) => init?.signal?.aborted)).toBe(false);
  expect(onSaved).not.toHaveBeenCalled();
  answer();
  await expect.poll(() => onSaved).toHaveBeenCalledOnce();
  await choice("Sunday — To").selectOptions("15:00");
  await expect.element(saved).not.toBeInTheDocument();
  // The late answer has Tuesday open. It would show here if it had replaced the draft of the
  // second dialog.
  await expect.element(box("Tuesday — Closed")).toBeChecked();
  expect(onClose).toHaveBeenCalledOnce();
});

test("when a save fails after the dialog was closed, a message says so", async () => {
  skipPauses();
  let answer = (_: Response) => {};
  onSave = () => new Promise((resolve) => (answer = resolve));
  const { show } = await open();
  await box("Monday — Closed").click();
  await save.click();
  await expect.poll(saves).toHaveLength(1);
  // Takes the dialog off the page while the request is pending, so the failure has to be told
  // outside it.
  await show(null);
  onSave = () => status(503);
  answer(status(503));
  await expect.element(page.getByText("Could not save the booking hours. Try again.")).toBeVisible();
  expect(onSaved).not.toHaveBeenCalled();
});

test.each([
  ["are refused", () => status(500)],
  ["never come", () => new Promise<Response>(() => {})],
])("hours that %s can't be edited, but can be read again", async (_, answer) => {
  // The first read fails in the way under test and the second one succeeds, with no doctors and no
  // hours for the clinic.
  sent = scriptFetch(({ before }) => (before === 0 ? answer() : json({ team: [] })));
  // Has to come before the dialog opens, because timers that are already set can't be moved by
  // fake ones. The 20 seconds stand for the wait after which a read without an answer is given up.
  vi.useFakeTimers();
  await open("ar");
  await vi.advanceTimersByTimeAsync(20_000);
  vi.useRealTimers();
  await expect
    .element(page.getByRole("alert"))
    .toMatchTextContent("تعذّر تحميل الأوقات الحالية. أعد المحاولة.");
  await expect.element(page.getByRole("button", { name: "حفظ" })).toHaveAttribute("aria-disabled", "true");
  await expect.element(page.getByRole("combobox")).not.toBeInTheDocument();
  await page.getByRole("button", { name: "إعادة المحاولة" }).click();
  await choice("الاثنين — إلى").selectOptions("09:00");
  await choice("الخميس — إلى").selectOptions("08:45");
  await page.getByRole("button", { name: "حفظ" }).click();
  await expect
    .element(page.getByRole("alert"))
    .toMatchTextContent("وقت الإغلاق يجب أن يكون بعد وقت الفتح في: الاثنين، الخميس");
  await expect.element(page.getByText("لا يوجد أطباء منشورون.")).toBeVisible();
  // One read and the one asked for by hand. The hours in the wrong order were not sent.
  expect(sent.map(({ method }) => method)).toEqual(["GET", "GET"]);
});
