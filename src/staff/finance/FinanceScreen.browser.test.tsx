/*
 * Renders the whole finance screen with its style sheet, so that heights, positions and presses
 * are real. Two sources feed it: patients, reservations, visits and ledgers come from the
 * functions that `openDesk` passes as `db`, while invoices come through the scripted fetch. Many
 * tests hold an answer back with a promise, or change it between two reads, and then look at what
 * the rows and the opened patient show. Page memory, viewport and the fetch script are set anew
 * before each test.
 */
import "../../shell/boot/global.css";
import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { ClinicData } from "../../data/clinic-data/clinic-data.ts";
import { currentSignals } from "../../data/offline/reads/read-signals.ts";
import { forgetPageMemory } from "../../data/page-memory.ts";
import type { Reservation } from "../../data/records/bookings.ts";
import type { Patient, Visit } from "../../data/records/patients.ts";
import { json, type Sent, scriptFetch } from "../../data/requests/fetch-fixture.ts";
import { staffFailure } from "../../data/requests/request-errors.ts";
import { localInputToISO, todayKeyInTz } from "../../data/tables/clinic-days.ts";
import { keepMovedRowsResting } from "../../kit/moved-rows-fixture.ts";
import { reloadScreen } from "../workspace/reads/use-read.ts";
import { type Given, renderStaff } from "../workspace/staff-fixture.tsx";
import { FinanceScreen } from "./FinanceScreen.tsx";

/**
 * The name is also the id, so a scripted answer can tell from the address alone whose invoices are
 * asked for.
 */
const patient = (name: string) => ({ id: name, fullName: name, fullNameAr: "", mobilePhone: "" }) as Patient;
/**
 * `at` is an instant in milliseconds. The cast leaves out the fields of a reservation that aren't
 * set here.
 */
const arrival = ({ id }: Patient, at: number) =>
  ({ id, patientId: id, name: id, status: "arrived", slotStart: new Date(at).toISOString() }) as Reservation;
/**
 * The id and the complaint carry the patient's name, by which a test sees whose ledger is on the
 * screen.
 */
const visit = (patientId: string): Visit => ({
  ...{ id: `visit of ${patientId}`, patientId, clinicianId: "me", visitType: "follow_up", createdAt: "" },
  ...{ chiefComplaint: `complaint of ${patientId}`, duration: "", presentIllness: "", focusedHistory: "" },
  ...{ notes: "", referral: "", invoiceNo: null, visitDate: "2026-03-09T07:00:00Z" },
});

const zone = "Asia/Baghdad";
/**
 * The instant at which today began in the clinic's zone, not in the browser's. Baghdad is three
 * hours ahead of UTC, so this is 21:00 UTC of the day before. Arrivals are placed relative to it.
 */
const midnight = Date.parse(localInputToISO(`${todayKeyInTz(zone)}T00:00`, zone) ?? "");
const HOUR_MS = 3_600_000;
const ali = patient("Ali");
const mona = patient("Mona");

let sent: Sent[];
beforeEach(async () => {
  forgetPageMemory();
  await page.viewport(1280, 800);
  // By default nobody has an invoice. A test that counts requests under its own script assigns
  // `sent` again.
  sent = scriptFetch(() => json({ invoices: [] }));
});

/**
 * Opens the screen with everybody in `patients` arrived today. Functions in `db` replace the
 * defaults one by one; `given` can change the path or the language, but a `db` inside it would be
 * overwritten.
 */
async function openDesk(db: Partial<ClinicData> = {}, patients = [ali, mona], given: Given = {}) {
  return renderStaff(<FinanceScreen />, {
    path: "/app/finance",
    ...given,
    db: {
      listPatients: async (typed = "") => patients.filter(({ fullName }) => fullName.includes(typed)),
      // One millisecond apart, so that the arrivals have a definite order while all of them still
      // read 12:00 AM.
      listReservations: async () => patients.map((each, place) => arrival(each, midnight + place)),
      // The cast hides that an unknown id gives undefined; a test about a patient who isn't on
      // file brings its own function.
      getPatient: async (id) => patients.find((each) => each.id === id) as Patient,
      getVisits: async (id) => [visit(id)],
      getMx: async () => ({}),
      getBaseline: async (patientId) => ({ patientId }),
      getRegimens: async () => [],
      getAdvice: async () => [],
      getStaff: async () => [],
      ...db,
    },
  });
}

/**
 * The name is fixed at its start only, so "Patient 1" would also find Patient 10. Where that
 * matters, a test adds a space at the end.
 */
const row = (name: string) => page.getByRole("button", { name: new RegExp(`^${name}`) });
const search = () => page.getByRole("searchbox");

test("with 300 patients the list can be used before any invoice is read, and only rows in view ask for theirs, a few at a time", async () => {
  const held: (() => void)[] = [];
  const asked: string[] = [];
  scriptFetch(({ url }) => {
    // When nobody is answered for long, the app asks whether the clinic is there.
    if (!url.includes("invoices")) return json({});
    // Each invoice request is noted and left unanswered until the test calls its entry in `held`.
    asked.push(url);
    return new Promise((answer) => held.push(() => answer(json({ invoices: [] }))));
  });
  const names = Array.from({ length: 300 }, (_, place) => patient(`Patient ${place}`));
  await openDesk({}, names);
  await expect.element(row("Patient 0 ")).toBeVisible();
  // With none answered, the count stays at four, however many rows are in view.
  await expect.poll(() => held.length).toBe(4);

  // Nobody waits any more for those that were in view.
  await search().fill("Patient 299");
  // The search leaves one row of the 300, while the four requests for rows that are gone still
  // occupy all places.
  await expect.element(row("Patient 299")).toBeVisible();
  await expect.element(row("Patient 1 ")).not.toBeInTheDocument();
  // `splice` empties the list, so that the loop at the end answers only what was asked afterwards.
  // The four answers free their places, and one request follows, for Patient 299: 4 + 1 = 5. The
  // rows that left the view before their turn are never asked for.
  for (const answer of held.splice(0)) answer();
  await expect.poll(() => asked.length).toBe(5);
  expect(asked.at(-1)).toContain("299");
  for (const answer of held) answer();
});

test("a row whose invoices can't be read says so, and doesn't look like a bill that is paid", async () => {
  sent = scriptFetch(() => json({}, 500));
  await openDesk();
  await expect.element(row("Ali")).toMatchTextContent("The bill could not be read yet");
});

test("a row says what its patient owes and which credit they have, and is no higher for it", async () => {
  const invoice = (totalIqd: number, paidIqd: number) => ({ invoiceNo: 7, lineCount: 1, totalIqd, paidIqd });
  // Both patients have a settled bill. Ali also owes 1,000,250 on one invoice and has paid 50,250
  // on another that totals 0. The row must show both sums as they are, not the difference of
  // 950,000.
  sent = scriptFetch(({ url }) =>
    json({
      invoices: [
        invoice(100_000, 100_000),
        ...(url.includes("Ali") ? [invoice(1_000_250, 0), invoice(0, 50_250)] : []),
      ],
    }),
  );
  await openDesk();
  await expect.element(row("Mona")).toMatchTextContent("Last invoice 000007");
  await expect
    .element(row("Ali").getByRole("img", { name: "Outstanding balance: 1,000,250 IQD" }))
    .toBeVisible();
  await expect.element(row("Ali").getByText("Credit to patient")).toBeVisible();
  await expect.element(row("Ali").getByText("50,250 IQD", { exact: true })).toBeVisible();
  const [higher, other] = ["Ali", "Mona"].map((name) => row(name).element().getBoundingClientRect().height);
  // Less than three pixels of difference is allowed. The cast is needed because an element taken
  // from an array by its place may be undefined for the type checker.
  expect(higher).toBeLessThan((other as number) + 3);
});

test.each(["en", "ar"] as const)(
  "in %s no row moves when the invoices come, and so none misses a press",
  async (lang) => {
    // All invoices wait for this one promise, so the rows can be measured before any of them is
    // there.
    const answers = Promise.withResolvers<void>();
    const settled = { invoiceNo: 7, lineCount: 1, totalIqd: 100_000, paidIqd: 100_000 };
    const owed = { ...settled, paidIqd: 0 };
    const credit = { ...settled, paidIqd: 150_000 };
    scriptFetch(async ({ url }) => {
      await answers.promise;
      // Ali has paid all, Mona owes 100,000, and the other two have paid 150,000 for 100,000 and
      // so have 50,000 to their credit. Each kind of row is measured.
      const own = url.includes("Ali") ? [settled] : url.includes("Mona") ? [owed] : [credit];
      return json({ invoices: own });
    });
    await openDesk({}, [ali, mona, patient("Noor"), patient("Zaid")], { lang });
    await expect.element(row("Zaid")).toBeVisible();
    const tops = () =>
      ["Ali", "Mona", "Noor", "Zaid"].map((name) => row(name).element().getBoundingClientRect().top);
    const before = tops();
    answers.resolve();
    // The figure, in Western or Arabic digits, proves that a row has its invoices. Without this
    // wait the second measurement could come too early and pass for nothing.
    for (const name of ["Ali", "Mona", "Noor", "Zaid"])
      await expect.element(row(name)).toMatchTextContent(/100|١٠٠/);
    expect(tops()).toEqual(before);
  },
);

test("who has arrived shows before the list of all patients is there, which corrects the names and may lack a newcomer", async () => {
  const all = Promise.withResolvers<Patient[]>();
  await openDesk({ listPatients: () => all.promise }, [ali, mona, patient("Noor")]);
  await expect.element(row("Mona Arrived 12:00 AM")).toBeVisible();
  // The list corrects Mona's name and lacks Noor, who is known only from the reservation.
  all.resolve([ali, { ...mona, fullName: "Mona Salim" }]);
  await expect.element(row("Mona Salim")).toBeVisible();
  await expect.element(row("Noor")).toBeVisible();
  // Three rows: Mona isn't listed twice under her two names, and Noor isn't dropped.
  expect(document.querySelectorAll("[data-fin-queue-row]")).toHaveLength(3);
});

test("whoever came early has arrived, but not at the time of their booking, which lies ahead", async () => {
  // It is 16:00 at the clinic. Ali's slot at 15:00 has passed and is shown as the time; Mona's at
  // 17:00 lies ahead and is left out. Only `Date` is faked, so that timers and polling go on.
  vi.useFakeTimers({ now: midnight + 16 * HOUR_MS, toFake: ["Date"] });
  try {
    const listReservations = async () => [
      arrival(ali, midnight + 15 * HOUR_MS),
      arrival(mona, midnight + 17 * HOUR_MS),
    ];
    await openDesk({ listReservations });
    await expect.element(row("Ali Arrived 3:00 PM")).toBeVisible();
    await expect.element(row("Mona Arrived")).toBeVisible();
    await expect.element(row("Mona")).not.toMatchTextContent("PM");
  } finally {
    vi.useRealTimers();
  }
});

test("whose the bills are is asked together with the visits, so that no name pushes them down later", async () => {
  const getStaff = vi.fn<ClinicData["getStaff"]>(async () => []);
  // The visits never come, so a read of the staff that waited for them would never be made.
  const getVisits = () => new Promise<never>(() => {});
  await openDesk({ getStaff, getVisits, listReservations: async () => [] }, [ali], {
    path: "/app/finance?id=Ali",
  });
  await expect.poll(() => getStaff.mock.calls).toContainEqual([true]);
});

test("answers that come late, and what is half typed, belong to their patient", async () => {
  const late = Promise.withResolvers<void>();
  const getVisits = vi.fn(async (id: string) => {
    // The mock notes a call before it runs the function, so the length is already 1 in the first
    // call. Only that one is held back, if it is for Ali; his later reads are answered at once.
    if (id === "Ali" && getVisits.mock.calls.length === 1) await late.promise;
    return [visit(id)];
  });
  const addMxItem = vi.fn();
  const { container } = await openDesk({ getVisits, addMxItem });
  const ledger = () => container.querySelector("[data-fin-ledger]")?.textContent;
  const price = () => page.getByRole("textbox", { name: "Price" });
  await row("Ali").click();
  await expect.element(page.getByRole("heading", { name: "Ali" })).toBeVisible();
  await row("Mona").click();
  await expect.poll(ledger).toContain("complaint of Mona");
  await page.getByRole("button", { name: "+ Add procedure" }).click();
  await price().fill("150");

  // Ali's first answer arrives while Mona is open with a price half typed. It must neither replace
  // her ledger nor take her draft along to him.
  late.resolve();
  await row("Ali").click();
  await expect.poll(ledger).toContain("complaint of Ali");
  expect(ledger()).not.toContain("Mona");
  await expect.element(price()).not.toBeInTheDocument();

  await row("Mona").click();
  // The draft was kept for Mona across the change of patient, and nothing of it was saved.
  await expect.element(price()).toHaveValue("150");
  expect(addMxItem).not.toHaveBeenCalled();
});

test("bills and prescriptions of those who have arrived are read before anybody opens them, for when the network is gone", async () => {
  const getMx = vi.fn(async () => ({}));
  const getRegimens = vi.fn(async () => []);
  const getStaff = vi.fn<ClinicData["getStaff"]>(async () => []);
  // Booked but not arrived: nothing may be read ahead for Zaid, although he comes first in the
  // answer.
  const booked = { ...arrival(patient("Zaid"), midnight), status: "booked" } as Reservation;
  await openDesk({
    getMx,
    getRegimens,
    getStaff,
    listReservations: async () => [booked, arrival(ali, midnight), arrival(mona, midnight)],
  });
  await expect.poll(() => getRegimens.mock.calls).toEqual([["Ali"], ["Mona"]]);
  expect(getMx.mock.calls).toEqual([["Ali"], ["Mona"]]);
  // The staff is read in two ways, without an argument and with `true`, and each only once for
  // both patients.
  expect(getStaff.mock.calls).toEqual([[], [true]]);
  expect(sent.filter(({ url }) => url.includes("/rx-brand"))).toHaveLength(1);
});

test("days of which this device knows only a part aren't days without visits", async () => {
  const listReservations: ClinicData["listReservations"] = async ({ from = "", to = "" } = {}) => {
    // Each read is marked as served from the cache. One that doesn't begin at today's midnight
    // also reports its whole range as missing, so today is known to be empty while the days before
    // are unknown.
    const isToday = Date.parse(from) === midnight;
    Object.assign(currentSignals(), { servedFromCache: true, ...(!isToday && { missing: [{ from, to }] }) });
    return [];
  };
  await openDesk({ listReservations });
  await expect.element(page.getByText("This list could not be loaded offline")).toBeVisible();
});

test("a press doesn't open the patient who has just slid under the pointer", async () => {
  let arrivals = [arrival(mona, midnight + 1)];
  await openDesk({ listReservations: async () => arrivals });
  await expect.element(row("Mona")).toBeVisible();
  // The first appearance has to be over, or its own movement would be mistaken for the one under
  // test.
  await expect.poll(() => document.getAnimations().length).toBe(0);
  const letGo = keepMovedRowsResting();
  // Ali's slot is a millisecond before Mona's, and the reload brings him into a list that is
  // already on the screen.
  arrivals = [arrival(ali, midnight), ...arrivals];
  reloadScreen();
  await expect.element(row("Ali")).toBeVisible();
  // `force` skips the wait for a steady element, so the press lands while the row still counts as
  // moved.
  await row("Ali").click({ force: true });
  await expect.element(row("Ali")).not.toHaveAttribute("aria-current");
  // Once the rows no longer rest, the same press opens the patient.
  letGo();
  await row("Ali").click();
  await expect.element(row("Ali")).toHaveAttribute("aria-current", "true");
});

test("payments are read beside the ledger, not after it", async () => {
  const invoice = { visitId: "visit of Mona", totalIqd: 0, paidIqd: 0, lineCount: 0, payments: [] };
  sent = scriptFetch(() => json({ invoices: [invoice] }));
  const ledger = Promise.withResolvers<Awaited<ReturnType<ClinicData["getMx"]>>>();
  // Nobody is listed, so no row asks for invoices and the one request belongs to the opened
  // patient.
  await openDesk({ getMx: () => ledger.promise, listReservations: async () => [] }, undefined, {
    path: "/app/finance?id=Mona",
  });
  await expect.element(page.getByText("1 visit")).toBeVisible();
  // The request is out while the ledger is still held back. The same count after the ledger has
  // come shows that the payments weren't read a second time.
  expect(sent).toHaveLength(1);
  ledger.resolve({});
  await expect.element(page.getByRole("button", { name: "Payments & receipts" })).toBeVisible();
  expect(sent).toHaveLength(1);
});

// Mona is the opened patient in both cases. If she has arrived, her debt shows in her row and in
// her ledger; if Ali has, only in her ledger.
test.each([
  ["in the list and at the opened patient", 2, mona],
  ["at the opened patient, who isn't listed", 1, ali],
])("what a colleague takes at another desk soon shows %s", async (_where, places, arrived) => {
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout", "performance"] });
  try {
    const invoice = { visitId: "visit of Mona", totalIqd: 50_000, paidIqd: 0, lineCount: 1, payments: [] };
    // The rest is worked out anew for each request, so the payment below changes the next answer
    // from 50,000 to 0.
    const withRest = () => ({ ...invoice, remainingIqd: invoice.totalIqd - invoice.paidIqd });
    scriptFetch(({ url }) => json({ invoices: url.includes("Mona") ? [withRest()] : [] }));
    const listReservations = async () => [arrival(arrived, midnight)];
    await openDesk({ listReservations }, undefined, { path: "/app/finance?id=Mona" });
    const owed = page.getByRole("img", { name: /50,000 IQD/ });
    await expect.element(owed).toHaveLength(places);
    invoice.paidIqd = 50_000;
    // The clock is moved by hand, and the new state has to be there within half a minute without
    // any press.
    await vi.advanceTimersByTimeAsync(30_000);
    await expect.element(owed).toHaveLength(0);
  } finally {
    vi.useRealTimers();
  }
});

test("a patient in the address opens without the list, and the way back leads to it", async () => {
  // On a screen as narrow as a phone's the opened patient takes the place of the list, which the
  // button brings back.
  await page.viewport(390, 844);
  const { history } = await openDesk({}, undefined, { path: "/app/finance?id=Mona" });
  await expect.element(page.getByRole("heading", { name: "Mona" })).toBeVisible();
  await expect.element(row("Ali")).not.toBeInTheDocument();
  await page.getByRole("button", { name: "All patients" }).click();
  await expect.element(row("Ali")).toBeVisible();
  expect(history.at(-1)).toBe("/app/finance");
});

test("of a patient who isn't in this clinic's files it says so, and offers no invoice", async () => {
  const getPatient = async () => Promise.reject(staffFailure("/patients/x", 404));
  await openDesk({ getPatient }, undefined, { path: "/app/finance?id=x" });
  await expect.element(page.getByText("This patient file isn’t available")).toBeVisible();
  await expect.element(page.getByRole("button", { name: "New invoice" })).not.toBeInTheDocument();
});

test("while a search is under way, nobody shows who doesn't match it, and an older answer comes to nothing", async () => {
  const old = Promise.withResolvers<Patient[]>();
  // Only the search for "M" is held back. Any other text gets both patients, whatever was typed.
  const listPatients = async (typed = "") => (typed === "M" ? old.promise : [ali, mona]);
  await openDesk({ listPatients });
  await expect.element(row("Ali")).toBeVisible();
  await search().fill("M");
  await expect.element(page.getByText("Loading…")).toBeVisible();
  await search().fill("Ali");
  await expect.element(row("Ali")).toBeVisible();
  // The answer for "M" comes when the box already holds another text.
  old.resolve([mona]);
  await search().fill("Mon");
  await expect.element(row("Mona")).toBeVisible();
});

const refuse = async () => {
  throw staffFailure("/x", 500);
};

test.each(["listPatients", "listReservations"] as const)(
  "when %s fails, nobody is told that there are no patients",
  async (name) => {
    // The computed name comes last, so for `listReservations` the failing function replaces the
    // empty list before it.
    const { container } = await openDesk({ listReservations: async () => [], [name]: refuse });
    await expect.element(page.getByRole("alert")).toMatchTextContent("The list is unknown, not empty.");
    expect(container.textContent).not.toContain("no patients");
  },
);

test("who has arrived is listed also when the list of all patients can't be read, and isn't called unknown", async () => {
  const listPatients = vi.fn(refuse);
  await openDesk({ listPatients });
  await expect.element(row("Mona Arrived")).toBeVisible();
  // The failure must have settled first; otherwise the missing alert would prove nothing.
  await expect.poll(() => listPatients.mock.settledResults.length).toBe(1);
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
});

test("when nobody has arrived today, the last visitors are listed with a word about it", async () => {
  // One millisecond before midnight is still yesterday, so Mona is a past visitor and nobody has
  // come today.
  await openDesk({ listReservations: async () => [arrival(mona, midnight - 1)] });
  await expect.element(page.getByText("Nobody has arrived today")).toBeVisible();
  await expect.element(row("Mona")).toBeVisible();
  await expect.element(row("Ali")).not.toBeInTheDocument();
});

// Without any patient the clinic is new; with one who has no reservation, only the visits are
// lacking.
test.each([
  [[], "This clinic has no patients yet."],
  [[ali], "Nobody has come in the last 30 days."],
])("with nobody to list, the patients %j decide what is said", async (patients, said) => {
  await openDesk({ listReservations: async () => [] }, patients);
  await expect.element(page.getByText(said)).toBeVisible();
});
