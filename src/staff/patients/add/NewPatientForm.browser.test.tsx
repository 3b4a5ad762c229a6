/*
 * Runs the form in a browser against a scripted clinic: a test puts replies into `server.answers`,
 * renders with `show`, types and presses as staff would, and then checks the message, the path and
 * the writes that were sent. The data functions are the real ones, so repeated requests, the
 * device's store and work without a network are covered as well. The visit and today's bookings
 * are handed in by the test instead. Replies and faults have to be in place before the press that
 * needs them, and whatever a helper spoils it restores when the test ends.
 */
import type { ReactNode } from "react";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { getClinicData } from "../../../data/clinic-data/clinic-data.ts";
import {
  bodyOf,
  cutNetwork,
  noAnswer,
  openPage,
  pathOf,
  refuse,
  server,
  writes,
} from "../../../data/offline/clinic-fixture.ts";
import { closeConnection } from "../../../data/offline/device/scoped-store.ts";
import { forgetScope } from "../../../data/offline/scope.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { json } from "../../../data/requests/fetch-fixture.ts";
import { setShellSessionRecovery } from "../../../data/requests/session-hooks.ts";
import { keepRestingFromPress } from "../../../kit/moved-rows-fixture.ts";
import { UnclearBookingError } from "../../staff-kit/slot-grid/book-slot.ts";
import { GlyphPalettePopover } from "../../workspace/glyphs/GlyphPalettePopover.tsx";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import type { FirstVisit } from "./first-visit/use-first-visit.ts";
import { NewPatientForm } from "./NewPatientForm.tsx";

/**
 * The real functions, which `show` passes on as `db`. A save therefore passes through the request
 * and storage code before it reaches `server.answers`.
 */
const { addPatient, updatePatient, updateBaseline, listPatients } = getClinicData();
const POST = "POST /patients";

/**
 * Locators search when they are used, so they can be made here before anything is rendered, and
 * they still work after the form has been shown anew.
 */
const name = page.getByRole("textbox", { name: "Full name" });
const phone = page.getByRole("textbox", { name: "Mobile phone" });
const complaint = page.getByRole("textbox", { name: "Chief complaint" });
const female = page.getByRole("button", { name: "Female" });
/**
 * The pattern also fits "Saving…", so the same locator finds the button while a save is under way.
 */
const save = page.getByRole("button", { name: /^Sav/ });
const anyway = page.getByRole("button", { name: "Create a new file anyway" });
const duplicateNotice = page.getByRole("region", { name: "A file with this number already exists" });
/**
 * Toasts have the role status and failures the role alert. Choosing between these two helpers thus
 * also checks which kind of message was shown.
 */
const toast = (text: string | RegExp) => page.getByRole("status").getByText(text);
const failure = (text: string | RegExp) => page.getByRole("alert").getByText(text);

/**
 * For a refusal, after which nothing was saved. `UNCLEAR` is for a lost answer that the device
 * couldn't keep either: the file may exist by then.
 */
const NOT_SAVED = "Not saved — check your connection and try again";
const UNCLEAR =
  "The clinic hasn’t confirmed this. Check the connection and try again: it is saved only once.";
const NOT_BOOKED = "Patient saved, but the booking didn’t land — open their profile to book the visit.";

// Without a recovery hook a 401 stays a 401. A test that wants the session renewed sets its own
// hook afterwards.
beforeEach(async () => {
  setShellSessionRecovery(null);
  await openPage();
});

/**
 * The lookup below asks with the country code: the leading 0 goes and 964 is put in front, which
 * gives 9647701234567.
 */
const PHONE = "07701234567";
/** However it is typed. */
const FILES_WITH_PHONE = "GET /patients?q=9647701234567";

/** The clinic's files, which this device has read before. */
async function haveFiles(...files: Partial<Patient>[]) {
  const since = { fullNameAr: "", age: null, mobilePhone: PHONE, createdAt: "2025-03-09T09:00:00.000Z" };
  // A file without an id gets its name as id, which is why a path such as /app/profiles/Husain Ali
  // turns up further down. What the file itself says comes last and wins.
  const all = files.map((file) => ({ ...since, id: file.fullName, ...file }));
  server.answers["GET /patients"] = () => json(all);
  server.answers[FILES_WITH_PHONE] = () => json(all);
  // This read puts the files on the device, so `haveFiles` has to run before `cutNetwork`.
  await listPatients();
}

/**
 * By default no visit is wanted and today's list is empty. Pass a promise as `bookings` to control
 * when the list becomes known.
 */
async function show(
  visit: Partial<FirstVisit> = {},
  picker?: ReactNode,
  bookings: Reservation[] | Promise<Reservation[]> = [],
) {
  // This spy is what `show` returns. A test that passes its own `book` replaces it in the form and
  // must check its own one.
  const book = vi.fn(async (_: object) => ({ booking: {} as Reservation, when: "12 Mar, 10:00" }));
  const reset = vi.fn();
  const form = (
    <NewPatientForm visit={{ isWanted: false, fault: null, book, reset, ...visit }}>{picker}</NewPatientForm>
  );
  const screen = await renderStaff(
    <>
      {form}
      <GlyphPalettePopover />
    </>,
    {
      path: "/app/add",
      db: {
        ...{ addPatient, updatePatient, updateBaseline, listPatients },
        // An async function waits for a promise it returns, so one that never settles keeps the
        // list unknown.
        listReservations: async () => bookings,
      },
    },
  );
  // `form` is returned so that a test can take it off the screen and put it back. `place` reads
  // the history at each call, so it gives the path of that moment.
  return { ...screen, form, book, reset, place: () => screen.history.at(-1) };
}

/**
 * Name and sex are all that a save needs. The press on the sex button also takes the focus away
 * from the name.
 */
async function fillIn(given = "Sara Ali") {
  await userEvent.fill(name, given);
  await female.click();
}

/**
 * Acts like a browser that forbids storage: each attempt to open a database throws.
 */
function blockStore() {
  const open = vi.spyOn(IDBFactory.prototype, "open").mockImplementation(() => {
    throw new DOMException("blocked", "SecurityError");
  });
  // An open connection would go on working in spite of the mock. Closing it forces the next access
  // to open one and so to fail.
  closeConnection();
  onTestFinished(() => {
    // Restored first, so that whatever opens the store next gets the real one.
    open.mockRestore();
    closeConnection();
  });
}

/**
 * Here the store still opens and just adding a record fails, which is a later point of failure
 * than in `blockStore`.
 */
function fillStore() {
  const add = vi.spyOn(IDBObjectStore.prototype, "add").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  onTestFinished(() => add.mockRestore());
}

// The last column is what the path should begin with: the clinic's id, "pending" for a patient
// kept on the device, or null if nothing was saved. No answer, 503, 429, 408 and 401 leave the
// patient waiting on the device, while 422 and a 409 that names no file are refusals.
test.each([
  ["a file", () => json({ id: "p7" }), "p7"],
  ["no answer", noAnswer, "pending"],
  ["503", refuse(503), "pending"],
  ["429", refuse(429), "pending"],
  ["408", refuse(408), "pending"],
  ["that the session is over", refuse(401), "pending"],
  ["422", refuse(422), null],
  ["409 without the other file", refuse(409, { error: "duplicate_phone" }), null],
])("the server answers %s", async (_answer, answer, id) => {
  server.answers[POST] = answer;
  const { book, reset, place } = await show({ isWanted: true });
  await fillIn();
  await save.click();
  // After a refusal the person stays on the form with the text intact, and neither the booking nor
  // the reset of the visit may run.
  if (!id) {
    await expect.element(failure(NOT_SAVED)).toBeVisible();
    await expect.element(name).toHaveValue("Sara Ali");
    expect([place(), book.mock.calls.length, reset.mock.calls.length]).toEqual(["/app/add", 0, 0]);
    return;
  }
  // The clinic doesn't know a pending patient yet, so `book` isn't called and the message says
  // that the visit is missing. The form is emptied and the visit reset all the same, since the
  // patient is kept.
  const isPending = id === "pending";
  await expect
    .element(isPending ? failure(NOT_BOOKED) : toast("Patient saved — booked for 12 Mar, 10:00"))
    .toBeVisible();
  // Matches just the beginning, because a pending id goes on after a colon.
  expect(place()).toMatch(new RegExp(`^/app/profiles/${id}`));
  expect(book).toHaveBeenCalledTimes(isPending ? 0 : 1);
  expect(reset).toHaveBeenCalledOnce();
  await expect.element(name).toHaveValue("");
});

const NOT_LISTED = "Patient saved. They aren’t in today’s list yet.";
const bookForToday = page.getByRole("button", { name: "Book for today" });

test("whoever has walked in isn't in today's list, and the message leads to a booking for them", async () => {
  // She has the same phone but another name. A shared number alone must not count as the new
  // patient's booking.
  const sister = { name: "Noor", nameAr: "", mobilePhone: PHONE, patientId: null, status: "booked" };
  const { place } = await show({}, undefined, [sister as Reservation]);
  await fillIn();
  await userEvent.fill(phone, PHONE);
  await save.click();
  await expect.element(toast(NOT_LISTED)).toBeVisible();
  await bookForToday.click();
  // No reply is set for the POST here, and the fixture then answers with the id server-1.
  expect(place()).toBe("/app/reservations?patient=server-1");
});

test.each(["booked", "arrived"] as const)(
  "whoever adds somebody whose booking without a file is %s isn't told that they aren't in today's list",
  async (status) => {
    // The booking says "Sara" and +9647701234567, the form "Sara Ali" and 07701234567. Both have
    // to be recognised as the same person.
    const sara = { name: "Sara", nameAr: "", mobilePhone: `+964${PHONE.slice(1)}`, patientId: null };
    await show({}, undefined, [{ ...sara, status } as Reservation]);
    await fillIn();
    await userEvent.fill(phone, PHONE);
    await save.click();
    // Exact, because the message about today's list begins with the same two words.
    await expect.element(page.getByText("Patient saved", { exact: true })).toBeVisible();
    await expect.element(bookForToday).not.toBeInTheDocument();
  },
);

test("while today's list isn't known, nobody is told that the patient isn't in it", async () => {
  // This promise never settles, so the form has no list to look in and must not claim anything
  // about it. Booking is still offered, as the clinic has the file.
  await show({}, undefined, new Promise<never>(() => {}));
  await fillIn();
  await save.click();
  await expect.element(bookForToday).toBeVisible();
  await expect.element(page.getByText("Patient saved", { exact: true })).toBeVisible();
});

test("without a network the patient is saved on the device, and can't be booked yet", async () => {
  cutNetwork();
  const { place } = await show();
  await fillIn();
  await save.click();
  // The list is known here, since `show` supplies an empty one without the network. The booking
  // button is missing because the id is pending.
  await expect.element(toast(NOT_LISTED)).toBeVisible();
  await expect.element(bookForToday).not.toBeInTheDocument();
  expect(place()).toMatch(/^\/app\/profiles\/pending:/);
});

// In all three cases the device can't keep the patient for later. A lost answer then can't end as
// a pending file, and the form has to keep the text and say that the outcome is unclear.
test.each([
  ["belongs to nobody", forgetScope],
  ["is blocked", blockStore],
  ["is full", fillStore],
])(
  "when the device's store %s, a lost answer is reported, and saving the same form again adds no second file",
  async (_, spoil) => {
    server.answers[POST] = noAnswer;
    spoil();
    await show();
    await fillIn();
    // `at` counts from 0 and each press sends twice, so the total is 2, 4 and then 6 writes. The
    // third round changes the name to see whether that makes a new file.
    for (const [at, given] of ["Sara Ali", "Sara Ali", "Sara Alwan"].entries()) {
      await userEvent.fill(name, given);
      await save.click();
      // Each is sent again before people are told.
      await expect.poll(writes).toHaveLength(2 * (at + 1));
      await expect.element(failure(UNCLEAR)).toBeVisible();
      await expect.element(name).toHaveValue(given);
    }
    // All six writes must carry one and the same reference that isn't empty. It stays the same
    // even under the changed name, and by it the clinic can tell a repeat from a second patient.
    const references = writes().map((sent) => bodyOf(sent).clientRef);
    expect(references).toEqual(Array(6).fill(expect.stringMatching(/./)));
    expect(new Set(references).size).toBe(1);

    // The first attempt had made the file, so the server answers with that one.
    server.answers[POST] = () => json({ id: "p7", fullName: "Sara Ali" });
    // The file was made as "Sara Ali" while the form now says "Sara Alwan", so the difference has
    // to follow as a PATCH.
    server.answers["PATCH /patients/p7"] = (sent) => json({ id: "p7", ...bodyOf(sent) });
    await save.click();
    await expect.element(failure("It now has your last changes.")).toBeVisible();
    // The next message waits until this one has been read.
    await page.getByRole("button", { name: "Hide message" }).click();
    await expect.element(toast("Patient saved")).toBeVisible();
    expect(writes().map(pathOf)).toContain("PATCH /patients/p7");
  },
);

test("a session that ended meanwhile is renewed once, and the patient is saved", async () => {
  setShellSessionRecovery(async () => "refreshed");
  // `before` is falsy for the first request, which gets the 401. The repeat gets the file.
  server.answers[POST] = ({ before }) => (before ? json({ id: "p7" }) : json({}, 401));
  const { place } = await show();
  await fillIn();
  await userEvent.fill(complaint, "Pain at night");
  await save.click();
  await expect.element(toast("Patient saved")).toBeVisible();
  expect(place()).toBe("/app/profiles/p7");
  const [lost, repeated] = writes().map(bodyOf);
  // Equal bodies include the reference, so the repeat can't pass for another patient.
  expect(repeated).toEqual(lost);
  expect(repeated).toMatchObject({ fullName: "Sara Ali", sex: "female", chiefComplaint: "Pain at night" });
});

const slotStart = "2026-03-09T07:00:00.000Z";
/**
 * This booking did succeed, but Noor has the same start. It is therefore announced as a toast with
 * a warning, not as a failure.
 */
const CLASHING = {
  booking: {
    id: "b1",
    slotStart,
    clashes: [{ id: "b2", name: "Noor", slotStart, slotMinutes: 30 }],
  } as Reservation,
  when: "10:00",
};

// An outcome that is an Error is thrown by `book`, and the other is returned. An unclear booking
// needs its own text, because calling it failed could lead to a second one.
test.each([
  ["fails", new Error("/reservations → 409"), NOT_BOOKED],
  ["is unclear", new UnclearBookingError(), /^Sara Ali’s file is saved, but the clinic hasn’t confirmed/],
  ["isn’t the only one at its time", CLASHING, /^Patient saved — booked for 10:00, but .* taken by Noor/],
])("when the booking %s, the patient is saved and a message says so", async (_, outcome, text) => {
  const book = vi.fn(async (_: object) => {
    if (outcome instanceof Error) throw outcome;
    return outcome;
  });
  const { place } = await show({ isWanted: true, book });
  // The spaces are there to be trimmed: both the message and what `book` receives must say "Sara
  // Ali".
  await fillIn(" Sara Ali ");
  await userEvent.fill(complaint, "Pain");
  await save.click();
  await expect.element(outcome instanceof Error ? failure(text) : toast(text)).toBeVisible();
  expect(place()).toBe("/app/profiles/server-1");
  // `book` gets the typed fields together with the id from the clinic, so it must run after the
  // file has been made.
  expect(book.mock.lastCall?.[0]).toMatchObject({
    ...{ id: "server-1", fullName: "Sara Ali", mobilePhone: "", sex: "female", chiefComplaint: "Pain" },
  });
});

test("the form is disabled during a save, and a refusal keeps what was typed", async () => {
  // Holds the answer back, which keeps the save under way for as long as the test needs.
  const answer = Promise.withResolvers<Response>();
  server.answers[POST] = () => answer.promise;
  await show();
  await fillIn();
  // The second Enter meets a save that has already begun and must not send another, hence the
  // single write at the end.
  await userEvent.type(name, "{Enter}{Enter}");
  await expect.element(save).toMatchTextContent("Saving…");
  for (const control of [name, complaint, female, save]) await expect.element(control).toBeDisabled();
  answer.resolve(json({}, 422));
  // Disabling the field took its focus away. The keys below go to whatever has the focus, so they
  // prove that it came back with the caret still at the end.
  await expect.element(name).toHaveFocus();
  await userEvent.keyboard(" Hadi");
  await expect.element(name).toHaveValue("Sara Ali Hadi");
  expect(writes()).toHaveLength(1);
});

test("the browser asks before it closes a form that isn't saved yet", async () => {
  // `dispatchEvent` returns false if a listener cancelled the event, so false means that the
  // browser would ask.
  const mayUnload = () => dispatchEvent(new Event("beforeunload", { cancelable: true }));
  const answer = Promise.withResolvers<Response>();
  server.answers[POST] = () => answer.promise;
  await show();
  expect(mayUnload()).toBe(true);
  // Nothing is typed yet.
  await female.click();
  expect(mayUnload()).toBe(true);
  await fillIn();
  expect(mayUnload()).toBe(false);
  await save.click();
  await expect.element(save).toBeDisabled();
  // The fields are still filled during the save, so leaving needs a question until the answer has
  // emptied them.
  expect(mayUnload()).toBe(false);
  answer.resolve(json({ id: "p7" }));
  await expect.element(name).toHaveValue("");
  expect(mayUnload()).toBe(true);
});

test("when somebody leaves during the save, a message reports a known phone, and the form is still there to come back to", async () => {
  const answer = Promise.withResolvers<Response>();
  server.answers[POST] = () => answer.promise;
  const screen = await show();
  await fillIn();
  await save.click();
  await expect.element(save).toBeDisabled();
  // Takes the form off the screen while the request goes on. Its answer arrives with no notice to
  // show it in, so a message has to do that.
  await screen.show(null);
  answer.resolve(json({ error: "duplicate_phone", duplicateOf: "p1" }, 409));
  await expect.element(failure("A file with this number already exists")).toBeVisible();
  expect(screen.place()).toBe("/app/add");

  // The typed fields and the notice were both put into the page's memory when the refusal arrived.
  await screen.show(screen.form);
  await expect.element(name).toHaveValue("Sara Ali");
  await expect.element(duplicateNotice).toBeVisible();
  // The form drops that memory as soon as it has mounted, so coming back a second time finds it
  // empty.
  await screen.show(null);
  await screen.show(screen.form);
  await expect.element(name).toHaveValue("");
});

test("a notice names the file that has the phone already, until another number is typed", async () => {
  const known = { error: "duplicate_phone", duplicateOf: "p1" };
  // The file has the number in international form and the form gets it in Arabic digits. Both must
  // come out as one number for the file to be listed.
  await haveFiles({ id: "p1", fullName: "Sara Omar", mobilePhone: "+964 770 123 4567", age: 41 });
  server.answers[POST] = (sent) => (bodyOf(sent).createAnyway ? json({ id: "p7" }) : json(known, 409));
  const { place } = await show();
  await fillIn();
  await userEvent.fill(phone, "٠٧٧٠ ١٢٣ ٤٥٦٧");
  await userEvent.keyboard("{Enter}");
  await expect.element(duplicateNotice).toHaveFocus();
  await expect
    .element(duplicateNotice)
    .toMatchTextContent("The existing file: Sara Omar Age 41 Another name");
  // A changed number makes the notice out of date, so it goes. Typing the last digit again
  // restores the number, and the clinic refuses it anew.
  await userEvent.type(phone, "{Backspace}");
  await expect.element(duplicateNotice).not.toBeInTheDocument();
  await userEvent.type(phone, "٧{Enter}");
  await expect.element(duplicateNotice).toHaveFocus();

  // This notice is about the phone, so clearing the name leaves it open. Its button still checks
  // for faults first and leads to the empty name instead of sending anything.
  await userEvent.clear(name);
  await anyway.click();
  await expect.element(toast("Name is required")).toBeVisible();
  await expect.element(name).toHaveFocus();
  await userEvent.keyboard("Sara Ali");
  await anyway.click();
  await expect.poll(place).toBe("/app/profiles/p7");
  const [, refused, created] = writes().map(bodyOf);
  // The reference is copied from the result, so this makes no claim about it. Apart from that, the
  // accepted write may differ from the refused one just by `createAnyway`.
  expect(created).toEqual({ ...refused, clientRef: created.clientRef, createAnyway: true });
  expect(created.mobilePhone).toBe("٠٧٧٠ ١٢٣ ٤٥٦٧");
});

const nameNotice = page.getByRole("region", { name: "A file with this name already exists" });
const SARA: Partial<Patient> = { id: "p1", fullName: "Sara Ali Hasan", fullNameAr: "", age: 31 };
/**
 * The lookup ignores case and title: "Dr. Sara Ali Hasan" asks with the same words.
 */
const FILES_WITH_NAME = "GET /patients?q=sara+ali+hasan";

test("a patient with a new number is asked about first by name and then by number, and each notice has its own answer", async () => {
  // Just the first one is a namesake. The longer name of the second makes it another person.
  const files = [
    { ...SARA, mobilePhone: "07809876543" },
    { ...SARA, id: "p2", fullName: "Sara Ali Hasan Omar" },
  ];
  server.answers[FILES_WITH_NAME] = () => json(files);
  const known = { error: "duplicate_phone", duplicateOf: "p3" };
  server.answers[POST] = (sent) => (bodyOf(sent).createAnyway ? json({ id: "p7" }) : json(known, 409));
  const { place } = await show();
  await fillIn("sara ali hasan");
  await userEvent.fill(phone, PHONE);
  await save.click();
  await expect.element(nameNotice).toHaveFocus();
  // 07809876543 is shown as +964 780 987 6543. The two invisible characters around it isolate the
  // number, so its groups keep their order in right-to-left text.
  await expect
    .element(nameNotice)
    .toMatchTextContent("The existing file: Sara Ali Hasan Age 31 · \u2066+964 780 987 6543\u2069");
  await userEvent.type(name, "i");
  await expect.element(nameNotice).not.toBeInTheDocument();
  await userEvent.type(name, "{Backspace}{Enter}");
  await expect.element(nameNotice).toHaveFocus();
  // Only the notice's own button is an answer to it.
  await userEvent.type(name, "{Enter}");
  await expect.element(nameNotice).toHaveFocus();
  // The name is looked up before anything is sent, so an unanswered notice means no write at all.
  expect(writes()).toEqual([]);

  // A slow second press doesn't answer the second question too.
  const letGo = keepRestingFromPress();
  await anyway.click();
  await expect.element(duplicateNotice).toHaveFocus();
  // Forced, because the button is still resting and an ordinary click would wait until it can be
  // pressed.
  await anyway.click({ force: true });
  expect(writes()).toHaveLength(1);
  letGo();
  await anyway.click();
  await expect.poll(place).toBe("/app/profiles/p7");
  // The first answer concerned the name, so that write goes without `createAnyway` and the clinic
  // can still object to the number. The flag goes out once that has been answered too.
  expect(writes().map((sent) => bodyOf(sent).createAnyway)).toEqual([undefined, true]);
});

// A file that matches in both is presented as one with the same number. That single answer covers
// the name as well, so the one write already carries `createAnyway`.
test("about a file that has both the name and the number, staff are asked once", async () => {
  const files = [{ ...SARA, mobilePhone: "٠٧٧٠ ١٢٣ ٤٥٦٧" }];
  server.answers[FILES_WITH_NAME] = () => json(files);
  server.answers[FILES_WITH_PHONE] = () => json(files);
  const { place } = await show();
  await fillIn("Dr. Sara Ali Hasan");
  await userEvent.fill(phone, PHONE);
  await save.click();
  await expect.element(duplicateNotice).toMatchTextContent("The existing file: Sara Ali Hasan Age 31");
  // With another number it still may be her.
  await userEvent.fill(phone, "07809876543");
  await save.click();
  await expect.element(nameNotice).toHaveFocus();
  await userEvent.fill(phone, PHONE);
  await save.click();
  await expect.element(duplicateNotice).toHaveFocus();
  await anyway.click();
  await expect.poll(place).toBe("/app/profiles/server-1");
  expect(writes().map((sent) => bodyOf(sent).createAnyway)).toEqual([true]);
});

test("without a network, the files on this device are looked through for the name", async () => {
  // Read while there is still a network. The two differ just in their id, which is enough to count
  // as two files.
  await haveFiles(SARA, { ...SARA, id: "p2" });
  cutNetwork();
  const { place } = await show();
  await fillIn("sara ali hasan");
  await save.click();
  await expect.element(nameNotice).toMatchTextContent("2 files share this name.");
  await anyway.click();
  await expect.poll(place).toMatch(/^\/app\/profiles\/pending:/);
});

test("what an attempt without an answer may have saved isn't taken for another patient's file", async () => {
  server.answers[POST] = noAnswer;
  // Without an owner the device's store can't hold the patient, so the lost answer ends as
  // unclear.
  await forgetScope();
  const { place } = await show();
  await fillIn("sara ali hasan");
  await save.click();
  await expect.element(failure(UNCLEAR)).toBeVisible();
  // From now on a lookup would find Sara. It must be skipped, because this name has been sent
  // before and the file may be the form's own.
  server.answers[FILES_WITH_NAME] = () => json([SARA]);
  server.answers[POST] = () => json({ ...SARA, fullName: "sara ali hasan" });
  await save.click();
  await expect.poll(place).toBe("/app/profiles/p1");
});

// The lookup is a help and not a condition. If it hangs, fails or finds merely longer names, the
// save goes on without a question.
test.each([
  ["the clinic doesn't answer in time", () => new Promise<Response>(() => {})],
  ["the clinic can't look for the name", refuse(500)],
  ["only others are found", () => json([{ ...SARA, fullName: "Sara Ali Hasan Omar" }])],
])("when %s, the patient is saved all the same", async (_, answer) => {
  server.answers[FILES_WITH_NAME] = answer;
  const { place } = await show();
  await fillIn("sara ali hasan");
  await save.click();
  await expect.poll(place).toBe("/app/profiles/server-1");
});

test("the existing file can be opened, and no second one is added", async () => {
  server.answers[POST] = refuse(409, { error: "duplicate_phone", duplicateOf: "p1" });
  const { place } = await show();
  await fillIn();
  await save.click();
  await page.getByRole("button", { name: "Open the existing file" }).click();
  expect(place()).toBe("/app/profiles/p1");
  // The one write is the refused attempt. Opening the file sends nothing.
  expect(writes()).toHaveLength(1);
});

/**
 * Six files, one more than the notice lists. They have no ids, so `haveFiles` uses the names.
 */
const TWINS = [
  { fullName: "Hasan Ali" },
  { fullName: "Huda Karim", age: 41 },
  { fullName: "Husain Ali", age: 7 },
  { fullName: "Ali Kadhim" },
  { fullName: "Omar Ali" },
  { fullName: "Noor Karim" },
];

test.each([
  ["the clinic", () => {}],
  ["this device, without a network", cutNetwork],
])("the five likeliest files are read from %s, and a press opens the right twin’s", async (_where, spoil) => {
  await haveFiles(...TWINS);
  // Cutting the network inside the reply lets the refusal through first, so just the reading of
  // the files has to do without the clinic.
  server.answers[POST] = () => {
    spoil();
    return json({ error: "duplicate_phone", duplicateOf: "Hasan Ali", duplicateCount: 6 }, 409);
  };
  const { place } = await show();
  await fillIn("Husain Ali Kadhim");
  await userEvent.fill(phone, PHONE);
  await save.click();
  await expect.element(duplicateNotice).toMatchTextContent("6 files share this number.");
  const files = duplicateNotice.getByRole("button", { name: /^File of/ });
  await expect.poll(() => files.elements().length).toBe(5);
  // "Husain Ali Kadhim" was typed, so Husain Ali comes first although the clinic's refusal names
  // Hasan Ali. From the second file on, the name already counts as another one.
  await expect.element(files.nth(0)).toHaveAccessibleName("File of Husain Ali Age 7");
  await expect.element(files.nth(1)).toHaveAccessibleName(/Another name$/);
  await expect.element(duplicateNotice).not.toMatchTextContent("can’t be read");
  await files.nth(0).click();
  expect(place()).toBe("/app/profiles/Husain Ali");
  expect(writes()).toHaveLength(1);
});

test("the message about the last patient covers none of the answers for the next one of a large family", async () => {
  // A small phone, where the message and a notice with five files compete for the same space.
  await page.viewport(360, 640);
  await haveFiles(...TWINS);
  await show();
  // The first patient has no phone and is saved, which leaves the message with its booking button
  // on the screen for the next one.
  await fillIn();
  await save.click();
  await expect.element(bookForToday).toBeVisible();
  server.answers[POST] = refuse(409, {
    error: "duplicate_phone",
    duplicateOf: "Omar Ali",
    duplicateCount: 6,
  });
  await fillIn("Husain Ali Kadhim");
  await userEvent.fill(phone, PHONE);
  await save.click();
  const files = duplicateNotice.getByRole("button", { name: /^File of/ });
  await expect.poll(() => files.elements().length).toBe(5);
  // Brings the last answer to the lower edge, so that the message has to fit between the top of
  // the screen and the first file.
  anyway.element().scrollIntoView({ block: "end" });
  await vi.waitFor(() => {
    const [message, first] = [bookForToday, files.first()].map((one) =>
      one.element().getBoundingClientRect(),
    );
    expect(message?.top).toBeGreaterThanOrEqual(0);
    expect(message?.bottom).toBeLessThanOrEqual(first?.top ?? 0);
  });
});

test("files that can't be read are not taken for none, and can be read again", async () => {
  server.answers[FILES_WITH_PHONE] = refuse(503);
  server.answers[POST] = refuse(409, {
    error: "duplicate_phone",
    duplicateOf: "Hasan Ali",
    duplicateCount: 6,
  });
  await show();
  await fillIn();
  await userEvent.fill(phone, PHONE);
  await save.click();
  await expect.element(duplicateNotice).toMatchTextContent("The clinic’s files can’t be read");
  // Its distance from the top shows whether the notice grows. Once the files are there the button
  // may not sit lower than before, or it would move away under a finger.
  const top = () => anyway.element().getBoundingClientRect().top;
  const before = top();
  await haveFiles(...TWINS);
  await duplicateNotice.getByRole("button", { name: "Try again" }).click();
  await expect
    .element(duplicateNotice.getByRole("button", { name: "File of Husain Ali Age 7" }))
    .toBeVisible();
  expect(top()).toBeLessThanOrEqual(before);
});

test("Enter leads to what is still missing", async () => {
  await show();
  await expect.element(save).toBeDisabled();
  // A disabled submit button keeps the browser from submitting on Enter. The form's own key
  // handler steps in and names what is missing.
  await userEvent.type(name, "Sara Ali{Enter}");
  await expect.element(toast("Choose a sex")).toBeVisible();
  await expect.element(female).toHaveFocus();
  // The focus is on the button "Female" by now, so this Enter chooses the sex.
  await userEvent.keyboard("{Enter}");
  await userEvent.type(phone, "0770{Enter}");
  await expect.element(phone).toBeInvalid();
  await expect.element(phone).toHaveAccessibleDescription(/^Too short/);
  await expect.element(save).toBeDisabled();
  await userEvent.type(phone, " 123 4567");
  await expect.element(save).toBeEnabled();
  expect(writes()).toEqual([]);
});

test("while the wanted visit can't be booked, the patient can't be saved, and Enter leads to what is missing", async () => {
  // `at` is a selector that is looked up inside the form, so the field passed as a child can
  // receive the focus.
  const fault = { text: "Pick a time", at: "[data-time]" };
  await show({ isWanted: true, fault }, <input aria-label="Time" data-time="" />);
  await fillIn();
  await expect.element(save).toBeDisabled();
  await userEvent.type(name, "{Enter}");
  await expect.element(toast("Pick a time")).toBeVisible();
  await expect.element(page.getByLabelText("Time")).toHaveFocus();
  expect(writes()).toEqual([]);
});

test("Save stays in view, also above a phone's keyboard, and doesn't cover the field", async () => {
  await page.viewport(390, 800);
  await show();
  await expect.element(save).toBeInViewport();
  // Stands in for an on-screen keyboard, which the test can't open. The height shrinks from 800 to
  // 350, and the resize event has to be sent by hand.
  const view = vi.spyOn(VisualViewport.prototype, "height", "get").mockReturnValue(800);
  const bottomOf = (element: Element) => element.getBoundingClientRect().bottom;
  const category = page.getByRole("textbox", { name: "Dental condition category" });
  await category.click();
  view.mockReturnValue(350);
  window.visualViewport?.dispatchEvent(new Event("resize"));
  await expect.poll(() => bottomOf(save.element())).toBeLessThan(350);
  // Measured again on each poll, since the bar can still be moving.
  const barTop = () => save.element().closest("footer")?.getBoundingClientRect().top;
  for (const field of [category, complaint]) {
    await field.click();
    await expect.poll(() => bottomOf(field.element())).toBeLessThan(barTop() ?? 0);
  }
  // With the real height back, the button must return to the lower edge of the 800 pixel screen,
  // below 700.
  view.mockRestore();
  window.visualViewport?.dispatchEvent(new Event("resize"));
  await expect.poll(() => bottomOf(save.element())).toBeGreaterThan(700);
});

test("symbols go into the narrative", async () => {
  await show();
  await fillIn();
  // Narrowed to one cell, because the other narrative fields have a button of the same name.
  const cell = document.querySelector('[data-ap-section="drug"]') as HTMLElement;
  await page.elementLocator(cell).getByRole("button", { name: "Insert clinical symbol" }).click();
  await page.getByRole("button", { name: "FDI 18" }).click();
  const symbol = cell.querySelector("textarea")?.value;
  // Any character will do. What matters is that the same text arrives in the saved file's
  // `drugAllergy`.
  expect(symbol).toMatch(/./);
  await save.click();
  await expect.poll(() => writes().map(bodyOf)).toMatchObject([{ drugAllergy: symbol }]);
});
