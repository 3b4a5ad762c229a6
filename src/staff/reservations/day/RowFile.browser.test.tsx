/*
 * Runs the reservations screen in a browser against a scripted clinic, and checks how an arrived
 * patient's booking gets its file. The clinic's state is one list of bookings: the scripted writes
 * change it and the scripted reads answer from it, so what a row shows after a press has gone
 * through both. A test first shapes that list and the mocks, then opens the screen, presses, and
 * compares texts, calls and row positions. Where the time before an answer matters, a test holds
 * the answer back with a promise that it resolves itself.
 */
import "../../../shell/boot/global.css";
import { beforeEach, expect, test, vi } from "vitest";
import { type Locator, page, userEvent } from "vitest/browser";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import type { ArrivalResult, Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { scriptFetch, status } from "../../../data/requests/fetch-fixture.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { comeBack } from "../../../kit/come-back-fixture.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { ReservationsScreen } from "../ReservationsScreen.tsx";

/** What the clinic has. */
let book: Reservation[];

/**
 * The id doubles as the name, so a row can be found by its id until a test renames the booking.
 * What is given comes last and wins over the defaults. The cast is there because a test fills only
 * some of the fields.
 */
const booking = (id: string, given: Partial<Reservation> = {}) =>
  ({
    ...{ id, name: id, nameAr: "", mobilePhone: "9647005550101", patientId: null, status: "booked" },
    ...{ slotStart: "2026-03-09T09:00:00.000Z", dayKey: "2026-03-09", slotMinutes: 30, sex: "female" },
    ...{ assignedClinicianId: null, shared: false, chiefComplaint: "", visitIntent: "follow_up" },
    ...given,
  }) as Reservation;

/**
 * Her number is the bookings' default number written the local way: 07005550101 without its
 * leading 0 and with 964 in front is 9647005550101. So by phone she fits a default booking,
 * whatever name it has.
 */
const grandmother = {
  ...{ id: "p1", fullName: "Zainab Kadhim Abbas", fullNameAr: "زينب كاظم عباس", age: 74 },
  ...{ mobilePhone: "07005550101", createdAt: "2025-03-09T09:00:00.000Z" },
} as Patient;

/**
 * Stands for a write at the clinic. It builds a new list and a new booking instead of changing the
 * old ones, so a list that the screen was given earlier stays as it was, and the change shows only
 * when the book is read again. The id has to be in the book.
 */
const save = (id: string, changes: Partial<Reservation>) => {
  book = book.map((each) => (each.id === id ? { ...each, ...changes } : each));
  return book.find((each) => each.id === id) as Reservation;
};

/**
 * The mocks live outside the tests so that a test can script them before or after the screen is
 * opened. Their calls and implementations would carry over, which is why beforeEach resets them.
 */
const markArrived = vi.fn<(id: string) => Promise<ArrivalResult>>();
const updateReservation = vi.fn<(id: string, changes: object) => Promise<Reservation>>();
const linkChart = vi.fn();
const listPatients = vi.fn<(search?: string) => Promise<Patient[]>>();

beforeEach(() => {
  // Only Date is replaced, so timers and performance.now() run on, and polling and measured waits
  // still work. The date stands at ten minutes before the default slot, on the same day; on
  // another day a press on “Arrived” would open a question instead of recording the arrival.
  vi.useFakeTimers({ now: Date.parse("2026-03-09T08:50:00.000Z"), toFake: ["Date"] });
  forgetPageMemory();
  // The tests of a file share one page, and a history state left by one would still be there for
  // the next.
  history.replaceState(null, "");
  scriptFetch(() => status(503));
  book = ["Zainab", "Omar", "Huda", "Rand", "Salam", "Noor"].map((id) => booking(id));
  // By default the clinic records the arrival but knows no file. The row then has to offer one,
  // and the list doesn't move on yet.
  markArrived.mockReset().mockImplementation(async (id) => ({
    ...{ patient: null, visit: null },
    reservation: save(id, { status: "arrived" }),
  }));
  listPatients.mockReset().mockResolvedValue([grandmother]);
  // Linking also clears perhapsOf, because RowFile asks whose the booking is for as long as that
  // is set.
  linkChart.mockReset().mockImplementation(async (id, { patientId }) => {
    const { fullName } = grandmother;
    save(id, { patientId, fileName: fullName, perhapsOf: null });
    return { patient: { id: patientId, fullName } };
  });
  // A new name settles that the booking is for somebody else: the question goes, and the mother's
  // file p1 is noted as refused. The Arabic name is emptied because it belonged to the person
  // before.
  updateReservation
    .mockReset()
    .mockImplementation(async (id, { name }: { name?: string }) =>
      save(id, { name, nameAr: "", perhapsOf: null, refusedPatientId: "p1" }),
    );
  // Vitest runs a function returned from beforeEach after the test, so the real date comes back
  // even when the test fails.
  return () => vi.useRealTimers();
});

async function open(width = 1280, lang: Lang = "en") {
  await page.viewport(width, 700);
  await renderStaff(<ReservationsScreen />, {
    ...{ path: "/app/reservations", lang },
    db: {
      ...{ markArrived, linkChart, updateReservation },
      // Reads the variable at the time of the call. Handing over the list itself would freeze it
      // at opening, since save puts a new list in its place.
      listReservations: async () => book,
      getReservation: async (id) => book.find((each) => each.id === id) ?? null,
      getStaff: async () => [],
      listPatients,
    },
  });
}

/**
 * A name matches in part here, so “Mays” finds the row of “Mays Karim”. Once a booking is renamed,
 * its old name finds nothing.
 */
const row = (name: string) => page.getByRole("article", { name });
/**
 * Exact, because a loose match ignores case and would also take a longer label that contains the
 * word.
 */
const arrive = (name: string) => row(name).getByRole("button", { name: "Arrived", exact: true });
/**
 * Exact, so an offer that goes on with “Another name” after the age doesn't count as this one.
 */
const offer = (name: string) =>
  row(name).getByRole("button", { name: "File of Zainab Kadhim Abbas Age 74", exact: true });
/**
 * Measured from the top of the window, so it changes with scrolling as well as with layout. The
 * difference between two rows leaves the scrolling out.
 */
const topOf = (name: string) => row(name).element().getBoundingClientRect().top;

/**
 * Presses a button in the middle of the list, and answers where its row stood. The browser's own presses wait while a row rests, and
 * may scroll it out of the list meanwhile.
 */
function pressInPlace(name: string, button: Locator): number {
  const pressed = button.element() as HTMLElement;
  pressed.scrollIntoView({ block: "center" });
  // Has to be read after the scroll and before the click: the press itself may move the list, and
  // the caller compares with the place where the finger was.
  const top = topOf(name);
  pressed.click();
  return top;
}

test.each([1280, 390])(
  "on a window of %i px two presses bring somebody without a file to theirs, and then the next patient stands there",
  async (width) => {
    await open(width);
    const answer = Promise.withResolvers<void>();
    // The default is fetched first so that the delayed answer can still do its work: save the
    // arrival and say that no file is known.
    const now = markArrived.getMockImplementation();
    markArrived.mockImplementationOnce((id) =>
      answer.promise.then(() => now?.(id) as Promise<ArrivalResult>),
    );
    await arrive("Zainab").click();
    // The clinic may know whose it is.
    await expect.element(row("Zainab").getByText("Looking for the patient’s file…")).toBeVisible();
    // Taken while the row is still looking for the file. When the offer takes the place of that
    // line, both rows must stand exactly where they stood.
    const [top, next] = [topOf("Zainab"), topOf("Omar")];
    answer.resolve();
    await expect.element(offer("Zainab")).toBeVisible();
    expect([topOf("Zainab"), topOf("Omar")]).toEqual([top, next]);
    // Until it takes a press, the test's browser would scroll to look for a better place.
    await expect.poll(() => getComputedStyle(offer("Zainab").element()).pointerEvents).not.toBe("none");
    await offer("Zainab").click();
    await expect.element(row("Zainab")).toMatchTextContent("File of Zainab Kadhim Abbas");
    await expect.element(offer("Zainab")).not.toBeInTheDocument();
    // The next patient has to stand where the finger was: if Zainab's row began at 300 px, Omar's
    // must now begin between 292 and 308 px.
    await expect.poll(() => Math.abs(topOf("Omar") - top)).toBeLessThan(8);
    expect(linkChart.mock.calls).toEqual([["Zainab", { patientId: "p1", instead: null }]]);
  },
);

test("the clinic finds the file by itself, and the list moves on", async () => {
  // The answer brings the file along, so nothing is left to choose. The arrival had to wait for
  // this answer before moving the list, because the booking had no file when it was pressed.
  markArrived.mockImplementationOnce(async (id) => ({
    ...{ patient: grandmother, visit: null },
    reservation: save(id, { status: "arrived", patientId: "p1" }),
  }));
  await open();
  await expect.element(arrive("Zainab")).toBeVisible();
  const top = pressInPlace("Zainab", arrive("Zainab"));
  await expect.poll(() => Math.abs(topOf("Omar") - top)).toBeLessThan(8);
  await expect.element(offer("Zainab")).not.toBeInTheDocument();
});

test.each<[string, () => Promise<never>, says: string, shows: string | null]>([
  [
    "the answer is lost",
    async () => {
      // The clinic has saved the link before the connection fails. The error alone would look like
      // a failure, so the success message can only come from reading the booking again.
      save("Zainab", { patientId: "p1", fileName: "Zainab Kadhim Abbas" });
      throw new TypeError("Failed to fetch");
    },
    "Linked to the file of Zainab Kadhim Abbas",
    "File of Zainab Kadhim Abbas",
  ],
  [
    "a colleague was faster",
    async () => {
      save("Zainab", { patientId: "p2", fileName: "Zainab Omar" });
      throw staffFailure("", 409, { reason: "has_other_file" });
    },
    "Not linked — a colleague has linked another file in the meantime",
    "File of Zainab Omar",
  ],
  [
    "the clinic fails",
    () => Promise.reject(staffFailure("", 503)),
    "The file wasn’t linked — try again",
    null,
  ],
])("when %s, the row shows whose the booking is", async (_what, link, says, shows) => {
  // Already arrived, so the offer stands in the row at once and the test needs no press on
  // “Arrived”.
  book = [booking("Zainab", { status: "arrived" })];
  linkChart.mockImplementationOnce(link);
  await open();
  await offer("Zainab").click();
  await expect.element(page.getByText(says, { exact: true })).toBeVisible();
  if (shows) await expect.element(row("Zainab")).toMatchTextContent(shows);
  if (shows) await expect.element(row("Zainab")).not.toMatchTextContent("No patient file");
  else await expect.element(offer("Zainab")).toBeVisible();
});

// A file name of null beside a patient id means that the file has the booking's own name. A new
// file would then get that same name again, so the dialog warns; with a different name in the file
// it doesn't.
test.each([
  ["the same name", null, true],
  ["another name", "Zainab Kadhim Abbas", false],
])(
  "where the booking has %s as its file, a new file would repeat it: %s %s",
  async (_which, fileName, warns) => {
    book = [booking("Zainab", { patientId: "p1", fileName })];
    await open();
    await row("Zainab").getByRole("button", { name: "Edit" }).click();
    await page.getByRole("button", { name: "Change the patient’s file" }).click();
    await expect
      .element(page.getByRole("button", { name: "None of these — create a new file" }))
      .toBeVisible();
    // query() looks once and doesn't wait. The absence of the warning means something only because
    // the button for a new file has been seen before.
    expect(page.getByText("write their name first under “Edit details”").query() !== null).toBe(warns);
  },
);

test("somebody's file is replaced by a new one, which the clinic is told to make instead of it", async () => {
  book = [booking("Zainab", { patientId: "p1", fileName: "Zainab Kadhim Abbas" })];
  linkChart.mockImplementationOnce(async (id) => {
    // The new file has the booking's own name, so its file name is null and the row no longer says
    // “File of”.
    save(id, { patientId: "baby", fileName: null });
    return { patient: { id: "baby", fullName: "Zainab" } };
  });
  await open();
  await row("Zainab").getByRole("button", { name: "Edit" }).click();
  await page.getByRole("button", { name: "Change the patient’s file" }).click();
  await expect.element(page.getByRole("dialog")).toMatchTextContent("in the file of Zainab Kadhim Abbas");
  await page.getByRole("button", { name: "None of these — create a new file" }).click();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  await expect.element(row("Zainab")).not.toMatchTextContent("File of");
  // The old file's id goes along as the one to be replaced. The sex comes from the booking.
  expect(linkChart.mock.calls).toEqual([["Zainab", { isNew: true, sex: "female", instead: "p1" }]]);
});

test("only somebody whom the clinic certainly doesn't know is offered a new file", async () => {
  const newcomer = Promise.withResolvers<Patient[]>();
  // Three reasons for doubt, by the name searched for: a file with that name under another number,
  // a search that fails, and a search that hasn't answered yet. Sam Ali isn't listed, and is in
  // doubt because the booking has no phone number.
  const withName: Record<string, () => Promise<Patient[]>> = {
    "Mays Karim": async () => [{ ...grandmother, fullName: "Mays Karim", mobilePhone: "07005550999" }],
    "Noor Hadi": () => Promise.reject(staffFailure("", 503)),
    "Rand Omar": () => newcomer.promise,
  };
  // A search by phone number isn't a key here and finds nobody, so the rows differ only in what
  // the search by name brings.
  listPatients.mockImplementation(async (search = "") => withName[search]?.() ?? []);
  book = [...Object.keys(withName), "Sam Ali"].map((name) => booking(name, { status: "arrived" }));
  save("Sam Ali", { mobilePhone: "" });
  await open();
  const choices = page.getByRole("button", { name: "Choose or create the file" });
  await expect.poll(() => choices.elements().length).toBe(4);
  const asked = () => listPatients.mock.calls.map(([search]) => search);
  // Without this wait, the missing offer below could simply mean that the names hadn't been asked
  // for yet.
  await expect.poll(asked).toEqual(expect.arrayContaining(Object.keys(withName)));
  const offered = page.getByRole("group", { name: "New file:" });
  await expect.element(offered).not.toBeInTheDocument();
  newcomer.resolve([]);
  // Searched for on the whole page, where a second match would be an error. So this also proves
  // that no other row offers a new file.
  await expect.element(offered).toBeVisible();
  await expect.element(row("Rand").getByRole("group", { name: "New file:" })).toBeVisible();
});

test.each(["en", "ar"] as const)(
  "on a phone in %s one press makes a new patient’s file, once, and moves no row",
  async (lang) => {
    book = [booking("Mays Karim", { status: "arrived" }), booking("Omar")];
    const [names, made] = [Promise.withResolvers<Patient[]>(), Promise.withResolvers<void>()];
    // Only the search by name is held back. The phone number has already found nobody, and the row
    // shows the general choice meanwhile.
    listPatients.mockImplementation(async (search) => (search === "Mays Karim" ? names.promise : []));
    linkChart.mockImplementationOnce(async (id) => {
      await made.promise;
      save(id, { patientId: "mays" });
      return { patient: { id: "mays", fullName: "Mays Karim" } };
    });
    await open(390, lang);
    await expect.element(row("Mays").getByText(/^(Choose or create|اختيار الملف)/)).toBeVisible();
    const distance = () => topOf("Omar") - topOf("Mays");
    const before = distance();
    names.resolve([]);
    const male = row("Mays").getByRole("button", { name: /^(Male|ذكر)$/ });
    await expect.element(male).toBeVisible();
    // Exactly equal: the buttons for the new file have to fit into the height that the general
    // choice had.
    expect(distance()).toBe(before);
    await expect.poll(() => getComputedStyle(male.element()).pointerEvents).not.toBe("none");
    // The link is held back until later, so both clicks fall into the time before its answer. The
    // single call expected at the end shows that the second one made no file.
    await male.dblClick();
    await expect.element(male).not.toBeInTheDocument();
    made.resolve();
    await expect.element(row("Mays")).not.toMatchTextContent(/No patient file|بلا ملف/);
    expect(linkChart.mock.calls).toEqual([
      ["Mays Karim", { isNew: true, sex: "male", isFirst: true, instead: null }],
    ]);
  },
);

test("a colleague has made the file since: no second one is made, and the row offers theirs", async () => {
  book = [booking("Zainab", { status: "arrived" })];
  listPatients.mockResolvedValue([]);
  linkChart.mockImplementationOnce(async () => {
    // The colleague's file appears only at the moment of the press. Before that, the search finds
    // nobody, and so the row offers a new file.
    listPatients.mockResolvedValue([grandmother]);
    throw staffFailure("", 409, { reason: "duplicate_phone" });
  });
  await open();
  await row("Zainab").getByRole("button", { name: "Female" }).click();
  await expect.element(page.getByText(/^Not created — there is a file/)).toBeVisible();
  await expect.element(offer("Zainab")).toBeVisible();
});

test("one twin’s new file shows in the other’s row, however their phone number was typed", async () => {
  book = [booking("Hasan", { status: "arrived" }), booking("Husain", { status: "arrived" })];
  // Without the spaces and the leading 0 this is 7005550101, the same as the other twin's number
  // without 964. A comparison of the texts as typed would miss it.
  save("Husain", { mobilePhone: "0700 555 0101" });
  listPatients.mockResolvedValue([]);
  linkChart.mockImplementationOnce(async (id) => {
    listPatients.mockResolvedValue([{ ...grandmother, fullName: "Hasan", age: null }]);
    save(id, { patientId: "p1" });
    return { patient: { id: "p1", fullName: "Hasan" } };
  });
  await open();
  // Exact, because “Female” contains “male” and a loose match would find both buttons.
  await expect.element(row("Husain").getByRole("button", { name: "Male", exact: true })).toBeVisible();
  await row("Hasan").getByRole("button", { name: "Male", exact: true }).click();
  await expect
    .element(row("Husain").getByRole("button", { name: "File of Hasan Another name" }))
    .toBeVisible();
  await expect.element(row("Husain").getByRole("button", { name: "Another file" })).toBeVisible();
});

test("a hasty person sees that the only file with the phone number has another name", async () => {
  book = [booking("Zainab", { status: "arrived" }), booking("Omar", { status: "arrived" })];
  await open();
  await expect.element(offer("Zainab")).toBeVisible();
  const ofOmar = row("Omar").getByRole("button", { name: /^File of Zainab/ });
  await expect.element(ofOmar).toHaveAccessibleName("File of Zainab Kadhim Abbas Age 74 Another name");
});

test("the row says when the files can't be read, and offers one once they can", async () => {
  book = [booking("Zainab", { status: "arrived" })];
  listPatients.mockRejectedValue(staffFailure("", 503));
  await open();
  await expect.element(row("Zainab").getByText("The clinic’s files can’t be read")).toBeVisible();
  await expect.element(row("Zainab")).not.toMatchTextContent("Choose or create the file");
  listPatients.mockResolvedValue([grandmother]);
  await row("Zainab").getByRole("button", { name: "Try again" }).click();
  await expect.element(offer("Zainab")).toBeVisible();
});

test.each([1280, 390])(
  "on a window of %i px the next row stands still when the clinic has linked the file",
  async (width) => {
    book = book.map((each) => (each.id === "Zainab" ? { ...each, status: "arrived" } : each));
    await open(width);
    const answer = Promise.withResolvers<void>();
    const link = linkChart.getMockImplementation();
    // Hands the same choice on to the default, so the booking is really linked once the answer is
    // let through.
    linkChart.mockImplementationOnce((...choice) => answer.promise.then(() => link?.(...choice)));
    await offer("Zainab").click();
    await expect.element(row("Zainab")).toMatchTextContent("No patient file linked");
    await expect.element(offer("Zainab")).not.toBeInTheDocument();
    const distance = () => topOf("Omar") - topOf("Zainab");
    const before = distance();
    answer.resolve();
    await expect.element(row("Zainab")).not.toMatchTextContent("No patient file linked");
    expect(Math.abs(distance() - before)).toBeLessThan(4);
  },
);

test("in a long list a file is looked for when its row comes into view", async () => {
  // Adding 10 keeps the ending at two digits for 40 rows, from 10 for the first to 49 for the
  // last, so the numbers are equally long and no two are the same.
  const phoneOf = (place: number) => `96477055501${place + 10}`;
  book = Array.from({ length: 40 }, (_, place) =>
    booking(`Patient ${place}`, { status: "arrived", mobilePhone: phoneOf(place) }),
  );
  await open();
  const asked = () => new Set(listPatients.mock.calls.map(([phone]) => phone));
  await expect.poll(() => asked().has(phoneOf(0))).toBe(true);
  expect(asked().has(phoneOf(39))).toBe(false);
  row("Patient 39").element().scrollIntoView();
  await expect.element(row("Patient 39").getByText("Choose or create the file")).toBeInViewport();
  expect(asked().has(phoneOf(39))).toBe(true);
  // The jump to the end passes over the middle of the list, and a row that was only passed over
  // mustn't cost a search.
  expect(asked().has(phoneOf(20))).toBe(false);
});

/** Zainab has booked it in her portal. */
const forSon = {
  ...{ name: "Zainab Kadhim Abbas", nameAr: "زينب كاظم عباس", perhapsOf: "p1" },
  note: "For my son Yusuf, 7 years. He has an abscess, and we come from far away. ".repeat(3),
};

const himself = () => page.getByRole("button", { name: "Zainab Kadhim Abbas herself" });
const somebodyElse = () => page.getByRole("button", { name: "Somebody else" });
const nameField = () => page.getByRole("textbox", { name: "The patient’s full name" });

test.each([1280, 390])(
  "on a window of %i px a mother’s words ask for whom she has booked, and no file is looked for until the child’s name is there",
  async (width) => {
    save("Zainab", forSon);
    await open(width);
    const asked = row("Zainab");
    await expect.element(asked).toMatchTextContent("May be for somebody else");
    const words = asked.getByText("For my son").element();
    // The words are shown in full when their content is no higher than their box. The 1 px allows
    // for rounding.
    expect(words.parentElement?.scrollHeight).toBeLessThanOrEqual(
      (words.parentElement?.clientHeight ?? 0) + 1,
    );
    await arrive("Zainab").click();
    await expect.element(page.getByText(/^Arrival recorded — say on the row/)).toBeVisible();
    const [self, other] = [himself(), somebodyElse()].map((each) => each.element().getBoundingClientRect());
    expect([other?.width, other?.height]).toEqual([self?.width, self?.height]);

    await somebodyElse().click();
    await expect.element(nameField()).toHaveFocus();
    // Escape gives up the half-typed name and returns the focus to the button, so the Enter that
    // follows opens the field again without a mouse.
    await userEvent.keyboard("Yus{Escape}");
    await expect.element(somebodyElse()).toHaveFocus();
    await userEvent.keyboard("{Enter}");
    await userEvent.keyboard("Yusuf Ahmed");
    // A colleague has moved the booking, and the book is read again.
    save("Zainab", { chiefComplaint: "Abscess" });
    // Makes the screen read the book again while the name is being typed. Neither the text nor the
    // focus may be lost, since the next keys go to wherever the focus is.
    comeBack();
    await expect.element(asked).toMatchTextContent("Abscess");
    updateReservation.mockRejectedValueOnce(staffFailure("", 503));
    await userEvent.keyboard("{Enter}");
    await expect.element(page.getByRole("alert")).toBeVisible();
    await expect.element(nameField()).toHaveValue("Yusuf Ahmed");
    // Neither the arrival nor the failed save may start a search: until the name is saved, a
    // search would look for the mother.
    expect(listPatients).not.toHaveBeenCalled();
    await userEvent.keyboard("{Enter}");
    // Her own file isn't offered any more.
    await expect.element(row("Yusuf Ahmed").getByRole("group", { name: "New file:" })).toBeVisible();
    await expect.element(row("Yusuf Ahmed")).not.toMatchTextContent("File of Zainab");
    // The field goes with the answer, so RowQuestion puts the focus on the row's edit button. It
    // does so only if nothing was touched in between.
    await expect.element(row("Yusuf Ahmed").getByRole("button", { name: "Edit" })).toHaveFocus();
    expect(updateReservation.mock.lastCall).toEqual([
      "Zainab",
      { name: "Yusuf Ahmed", isSamePatient: false },
    ]);
    expect(linkChart).not.toHaveBeenCalled();
  },
);

// The question or offer can come with the press, when the booking already carries the mother's
// words, or only with the clinic's answer. In these cases a new button may appear under a finger
// that is about to press again.
test.each<[string, when: string, Partial<Reservation>, arrived: Partial<Reservation>]>([
  ["Somebody else", "with the press", forSon, {}],
  ["Somebody else", "with the answer, as for visitors of the public site", {}, forSon],
  ["Another file", "with the answer", {}, {}],
])(
  "on a phone a slow second press on “Arrived” answers nothing, and then “%s” is free, which comes %s",
  async (answer, _when, given, withArrival) => {
    save("Zainab", given);
    const answered = Promise.withResolvers<void>();
    markArrived.mockImplementationOnce(async (id) => {
      await answered.promise;
      return { patient: null, visit: null, reservation: save(id, { status: "arrived", ...withArrival }) };
    });
    await open(390);
    const arrived = arrive("Zainab").element();
    // There the answers come to the same place.
    window.scrollBy({ top: arrived.getBoundingClientRect().top - 580, behavior: "instant" });
    let pressedAt = 0;
    const note = () => {
      pressedAt = performance.now();
    };
    arrived.addEventListener("click", note, { once: true });
    await arrive("Zainab").click();
    answered.resolve();
    const button = row("Zainab").getByRole("button", { name: answer, exact: true });
    await expect.element(button).toBeVisible();
    const isFree = () => {
      const { left, right, top, bottom } = button.element().getBoundingClientRect();
      // Four points, each 8 px inside the button: one that spans 100 to 200 across and 40 to 80
      // down is tested at 108 and 192 by 48 and 72. It counts as free only when the browser finds
      // this very button at all of them, so nothing covers it and it takes presses.
      const corners = [left + 8, right - 8].flatMap((x) => [top + 8, bottom - 8].map((y) => [x, y] as const));
      return corners.every(
        (corner) => document.elementFromPoint(...corner)?.closest("button") === button.element(),
      );
    };
    await expect.poll(isFree).toBe(true);
    // Counted from the click, not from the moment when the button appears. performance.now() still
    // runs because only Date is replaced.
    expect(performance.now() - pressedAt).toBeGreaterThan(900);
  },
);

test("whoever booked it has come: one press links their file, and the next patient stands there", async () => {
  book = [...book, ...["Ali", "Mays", "Sara", "Yaser"].map((id) => booking(id))];
  save("Zainab", { ...forSon, status: "arrived" });
  await open();
  await expect.element(himself()).toBeVisible();
  const top = pressInPlace("Zainab", himself());
  await expect.element(page.getByText("Linked to the file of Zainab Kadhim Abbas")).toBeVisible();
  await expect.element(row("Zainab")).not.toMatchTextContent(/May be for|No patient file/);
  await expect.poll(() => Math.abs(topOf("Omar") - top)).toBeLessThan(8);
  expect(linkChart.mock.calls).toEqual([["Zainab", { patientId: "p1", instead: null }]]);
});

test("a colleague has just written the child’s name: the booking stays out of the mother’s file", async () => {
  save("Zainab", { ...forSon, status: "arrived" });
  await open();
  await expect.element(himself()).toBeVisible();
  // The screen isn't told, so it still shows the question about the mother. The press has to find
  // out about the new name before anything is linked.
  save("Zainab", { name: "Yusuf", nameAr: "", perhapsOf: null });
  await himself().click();
  await expect.element(page.getByText(/^Not linked — a colleague has entered another person/)).toBeVisible();
  await expect.element(row("Yusuf")).toBeVisible();
  expect(linkChart).not.toHaveBeenCalled();
});

test("a prescription, too, first asks whose the booking is", async () => {
  save("Zainab", { ...forSon, status: "arrived" });
  await open();
  await row("Zainab").getByRole("button", { name: "Prescription" }).click();
  const dialog = page.getByRole("dialog");
  await expect.element(dialog).toMatchTextContent("For my son Yusuf");
  await dialog.getByRole("button", { name: "Somebody else" }).click();
  // Escape closes only the name field. The prescription dialog has to stay open, as the next press
  // looks for the button inside it.
  await userEvent.keyboard("{Escape}");
  await dialog.getByRole("button", { name: "Somebody else" }).click();
  await userEvent.keyboard("Yusuf{Enter}");
  await expect.element(dialog).toMatchTextContent(/Yusuf.*None of these — create a new file/);
  expect(linkChart).not.toHaveBeenCalled();
});
