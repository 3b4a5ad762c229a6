/*
 * Drives the ledger card in a real browser against a mocked clinic, from the sums it shows to
 * adding, changing and deleting lines and invoices. Most tests open the ledger, replace one answer
 * of the clinic by a late, failed or different one, and then act as a user would. They check both
 * what is on screen and what was sent, since a line may look saved without being stored, or be
 * stored twice. Mocks that are changed after the ledger is open affect only later requests, so the
 * order of those steps matters.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { signIn } from "../../../data/offline/device/device-fixture.ts";
import { invoicesKey } from "../../../data/offline/read-policy.ts";
import { writeScope } from "../../../data/offline/scope.ts";
import { watchServerId } from "../../../data/offline/server-id.ts";
import { pulseQueued } from "../../../data/offline/sync-status.ts";
import { newPendingId, noteServerId } from "../../../data/offline/writes/id-map.ts";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import type { Invoice, MxItem } from "../../../data/records/billing.ts";
import type { Baseline } from "../../../data/records/patients.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { comeBack } from "../../../kit/come-back-fixture.ts";
import { DraftKeeper } from "../../workspace/drafts.tsx";
import { useClinicRead, useRead } from "../../workspace/reads/use-read.ts";
import { renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import {
  add,
  answerLate,
  button,
  Card,
  clinic,
  failure,
  item,
  name,
  openLedger,
  price,
  toast,
  visit,
} from "./ledger-fixture.tsx";
import { MxInvoices } from "./MxInvoices.tsx";
import { useInvoices } from "./use-invoices.ts";
import { useMxEditor } from "./use-mx-editor.ts";

/**
 * A reader of the same invoices outside the ledger. It shares nothing with the card but the key,
 * so a sum that changes here has come through the shared read.
 */
const Billed = ({ read }: { read: () => Promise<Invoice[]> }) => (
  <p>Billed: {useRead(invoicesKey("p1"), read).value?.[0]?.totalIqd}</p>
);

// The tests run in one page. What it remembers of one would otherwise reach the next.
beforeEach(forgetPageMemory);

test("prices are thousands of dinars, and each visit and the whole ledger have their sums", async () => {
  // Costs are in thousands: 1250 and 1.5 make 1,251,500 dinars for the first visit, and with the
  // 250 of v1 the ledger comes to 1,501,500. Line “b” has no name, to show what is written in its
  // place.
  const lines = [
    item("a", { cost: 1250 }),
    item("b", { kind: "drug", name: "", cost: 1.5 }),
    item("c", { visitId: "v1", cost: 250 }),
  ];
  const { container } = await renderStaff(<Card />, { db: clinic(undefined, lines) });
  await expect.element(page.getByTestId("mx-grand")).toMatchTextContent("1,501,500 IQD");
  await expect.element(page.getByText("Untitled item")).toBeVisible();
  const sums = [...container.querySelectorAll("[data-role=mx-visit-total]")].map((sum) => sum.textContent);
  expect(sums).toEqual(["1,251,500 IQD", "250K IQD"]);
  // Visits are listed with the latest first but numbered from the oldest, so V2 stands above V1.
  // The pattern takes the number and the label of each heading in the order of the page.
  expect(
    page
      .getByText(/^(V\d|1st visit|Follow-up)$/)
      .elements()
      .map((part) => part.textContent),
  ).toEqual([...["V2", "Follow-up"], ...["V1", "1st visit"]]);
});

test.each<[string, string[], string[]]>([
  ["had a second dentist", ["me", "noor"], ["V3Dr. noor", "V2Shared pool", "V1Dr. me"]],
  ["has one dentist", ["me"], ["V3", "V2", "V1"]],
])("in a clinic that %s, a bill says whose it is where somebody may ask", async (_, dentists, heads) => {
  // One visit of a colleague, one from a booking with any dentist, and one of the dentist who is
  // signed in. With a single dentist in the team all three headings stay bare.
  const visits = [
    visit("v3", { clinicianId: "noor" }),
    visit("v2", { fromSharedBooking: true }),
    visit("v1"),
  ];
  const desk = { ...SESSION.clinician, id: "desk", role: "receptionist" as const };
  const team = dentists.map((id) => ({ ...SESSION.clinician, id, fullName: `Dr. ${id}` }));
  // Noor has left.
  const getStaff = vi.fn(async (withFormer?: boolean) => [desk, ...(withFormer ? team : team.slice(0, 1))]);
  const { container } = await renderStaff(<Card />, { db: { ...clinic(visits), getStaff } });
  // Takes the date and the label of the visit out of each heading, so that only its number and the
  // dentist are compared.
  const shown = () =>
    [...container.querySelectorAll("[data-mx-visit] > header")].map((head) =>
      head.textContent?.replace("09/03/2026", "").replace(/Follow-up|1st visit/, ""),
    );
  // Before the staff is known a heading may have no name yet, and the bare headings of the second
  // row could match too early. So the answer is awaited first.
  await expect.poll(() => getStaff.mock.settledResults.length).toBe(1);
  await expect.poll(shown).toEqual(heads);
});

// Arabic digits with their own decimal sign and a decimal comma are both read as numbers. An empty
// price is stored as 0 and is no error, unlike a text such as “25k”.
test.each([
  ["٧٫٥", 7.5],
  ["7,5", 7.5],
  ["", 0],
])("a price typed as %j is stored as %j", async (typed, cost) => {
  const db = clinic();
  await openLedger(db);
  await add.click();
  await name.fill("Filling");
  await price.fill(typed);
  await userEvent.keyboard("{Enter}");
  await toast("Saved");
  expect(db.addMxItem).toHaveBeenCalledWith(
    "v2",
    "procedure",
    expect.objectContaining({ name: "Filling", cost }),
  );
  await expect.element(button("Filling")).toBeVisible();
  // The field is gone, so the editor has closed after the save.
  expect(price.elements()).toEqual([]);
});

test("a price that is no number stores nothing and stays to be corrected", async () => {
  const db = clinic();
  await openLedger(db);
  await button("Scaling").click();
  // The text has to stay exactly as typed: with “25” or an empty field in its place, nobody would
  // see what was wrong.
  await price.fill("25k");
  await button("Save").click();
  await failure("Enter the price as a number");
  await expect.element(price).toHaveValue("25k");
  expect(db.updateMxItem).not.toHaveBeenCalled();
});

test("a line that was saved is told as saved, also when the ledger can't be read again", async () => {
  const db = clinic();
  await openLedger(db);
  // Only now, as opening the ledger needs a first read that works. From here on the new line can
  // reach the screen only through the answer to the save.
  db.getMx.mockRejectedValue(staffFailure("/mx", 503));
  await add.click();
  await name.fill("Filling");
  await button("Save").click();
  await toast("Saved");
  await expect.element(button("Filling")).toBeVisible();
  expect(name.elements()).toEqual([]);
  expect(db.addMxItem).toHaveBeenCalledOnce();
});

test("what is typed while a new line is being saved changes that line, and makes no second one", async () => {
  const db = clinic();
  // Holds the clinic's answer back until `answer()` is called, which leaves time to type after the
  // first press.
  const answer = answerLate(db.addMxItem);
  await openLedger(db);
  await add.click();
  await name.fill("Filling");
  await button("Save").click();
  await name.fill("Filling 36");
  answer();
  await toast("Saved");
  // The answer belongs to “Filling”, but the field now says “Filling 36”. The editor stays open
  // with the newer text and keeps the focus.
  await expect.element(name).toHaveValue("Filling 36");
  await expect.element(name).toHaveFocus();
  await button("Save").click();
  await expect.element(button("Filling 36")).toBeVisible();
  // The second press must therefore have changed the line that the first one made. A second
  // `addMxItem` would bill the patient twice.
  expect(db.addMxItem).toHaveBeenCalledOnce();
  expect(button("Filling").elements()).toEqual([]);
});

test("a line whose first answer was lost shows the price that was saved then, also while the clinic answers slowly", async () => {
  const db = clinic();
  await openLedger(db);
  await add.click();
  await name.fill("Filling");
  await price.fill("30");
  // Puts the line into the clinic directly, as if the first request had arrived. The press below
  // then gets a 502 for it, and the next press gets this stored line back, still at 30.
  const first = await db.addMxItem("v2", "procedure", { name: "Filling", cost: 30 });
  db.addMxItem.mockRejectedValueOnce(staffFailure("/mx", 502)).mockResolvedValueOnce(first);
  await button("Save").click();
  // The line that was there is 25 and the stored one 30. The sum shows that the line is in the
  // ledger although its save seemed to fail.
  await expect.element(page.getByTestId("mx-grand")).toMatchTextContent("55K IQD");
  // No later read answers. The answer to the repeated save still says 30, so the 65K below (25 +
  // 40) needs the new price to be sent and shown without waiting for a read.
  db.getMx.mockReturnValue(new Promise(() => {}));
  await price.fill("40");
  await button("Save").click();
  await expect.element(page.getByTestId("mx-grand")).toMatchTextContent("65K IQD");
});

test("“Save” keeps the focus while its save runs, so that nobody seems to have left a line that couldn't be saved", async () => {
  const db = clinic();
  // A promise that the test itself rejects, so the save is certainly still running while the focus
  // is checked.
  const refused = Promise.withResolvers<never>();
  db.addMxItem.mockReturnValue(refused.promise);
  await openLedger(db);
  await add.click();
  await name.fill("Filling");
  await price.fill("30");
  await button("Save").click();
  // The button says that it is busy and isn't disabled, because a disabled button can't keep the
  // focus.
  await expect.element(button("Save")).toHaveAttribute("aria-busy", "true");
  // The browser takes the focus from what can't have it only when it has drawn the page.
  await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
  await expect.element(button("Save")).toHaveFocus();
  refused.reject(staffFailure("/mx", 502));
  await expect.element(page.getByRole("alert")).toBeVisible();
  await expect.element(price).toHaveValue("30");
  // One call means that only the press has sent the line, and nothing sent it again on its own
  // when the save failed.
  expect(db.addMxItem).toHaveBeenCalledTimes(1);
});

test("an answer closes only the line that was sent; another one that was opened meanwhile stays", async () => {
  const db = clinic();
  // The change of “Scaling” waits here while a new line is opened. An editor that closes on
  // whichever answer comes would throw “Half” away.
  const answer = answerLate(db.updateMxItem);
  await openLedger(db);
  await button("Scaling").click();
  await name.fill("Scaling and polishing");
  await button("Save").click();
  await add.click();
  await name.fill("Half");
  answer();
  await expect.element(button("Scaling and polishing")).toBeVisible();
  await expect.element(name).toHaveValue("Half");
});

test("a line is saved while another one still waits for its answer", async () => {
  const db = clinic();
  // This change never gets an answer. “Filling” shows up all the same, so saves of different lines
  // don't stand in one queue.
  db.updateMxItem.mockReturnValue(new Promise(() => {}));
  await openLedger(db);
  await button("Scaling").click();
  await price.fill("30");
  await button("Save").click();
  await add.click();
  await name.fill("Filling");
  await button("Save").click();
  await expect.element(button("Filling")).toBeVisible();
});

test("a line that gets the clinic's id while it is being saved is closed once it is saved", async () => {
  signIn("sara");
  const scope = writeScope("c1", "sara");
  // An id made on this device, which the line has until the clinic's own id is known. The editor
  // is opened under this one.
  const madeHere = newPendingId();
  const db = clinic(undefined, [item(madeHere)]);
  const saved = Promise.withResolvers<MxItem>();
  db.updateMxItem.mockReturnValue(saved.promise);
  await openLedger(db);
  await button("Scaling").click();
  await name.fill("Scaling and polishing");
  await button("Save").click();
  // The clinic's id “a” becomes known while the change is still on its way, and the pulse tells
  // those who listen.
  noteServerId(scope, madeHere, "a");
  pulseQueued();
  // Waits until the new id has been announced, so that it certainly comes before the answer to the
  // save.
  await new Promise((tell) => watchServerId(madeHere, tell));
  const line = item("a", { name: "Scaling and polishing" });
  db.getMx.mockResolvedValue({ v2: { procedures: [line], drugs: [] } });
  // The answer carries “a” while the editor was opened with the other id. Comparing the two as
  // plain text would find no match and leave the saved line open.
  saved.resolve(line);
  await expect.element(button("Scaling and polishing")).toBeVisible();
  expect(name.elements()).toEqual([]);
});

test("a half typed line is there again after the chart was left", async () => {
  // The keeper is inside what is taken away, so the draft has to outlast the keeper as well as the
  // card. “Edit” isn't pressed a second time either: the ledger comes back still being edited.
  const chart = (
    <DraftKeeper name="chart" placeOf={() => 0}>
      <Card />
    </DraftKeeper>
  );
  const { show } = await renderStaff(chart, { db: clinic() });
  await button("Edit").click();
  await add.click();
  await name.fill("Half");
  await show(<p>List</p>);
  await show(chart);
  await expect.element(name).toHaveValue("Half");
});

test("only what was changed of a line is sent: a colleague has changed its price meanwhile", async () => {
  const db = clinic();
  await openLedger(db);
  await button("Scaling").click();
  // Changes the price at the clinic without the ledger knowing, which has opened the line with the
  // old one. If the save sent every field, the old price would overwrite the 75. The sum of 75K
  // shows that only the name went out.
  await db.updateMxItem("a", { cost: 75 });
  await name.fill("Scaling and polishing");
  await button("Save").click();
  await toast("Saved");
  await expect.element(page.getByTestId("mx-grand")).toMatchTextContent("75K IQD");
});

test("a line that a colleague has deleted leaves the screen when it can't be changed", async () => {
  const db = clinic(undefined, [item("a"), item("b", { name: "Filling" })]);
  await openLedger(db);
  await button("Scaling").click();
  await price.fill("30");
  // The refusal is set for the next change, and the line is then really removed at the clinic.
  // What is read after the failure no longer has it, so the editor has nothing left to change and
  // closes.
  db.updateMxItem.mockRejectedValueOnce(staffFailure("/mx/a", 404));
  await db.removeMxItem("a");
  await button("Save").click();
  await failure("Not saved");
  await expect.element(price).not.toBeInTheDocument();
  await expect.element(button("Filling")).toBeVisible();
});

// Each row has the button that opens the line and the field that is typed in last. For a new line
// that is the name, which ends up as “30” too, so the same checks fit both rows.
test.each([
  ["a new line", add, name],
  ["a line that was there", button("Scaling"), price],
])(
  "%s that somebody types stays when a colleague deletes the visit, until saving says so",
  async (_, opener, field) => {
    const db = clinic([visit("v2")]);
    await openLedger(db);
    await opener.click();
    await name.fill("Filling");
    await field.fill("30");
    await db.removeVisit("v2");
    // Acts as somebody who returns to the page, which makes the ledger read again and find the
    // visit gone.
    comeBack();
    // Once the sum has gone, the deletion has reached the screen. Only then does it prove anything
    // that the field is still there with its text and focus.
    await expect.element(page.getByTestId("mx-grand")).not.toBeInTheDocument();
    await expect.element(field).toHaveValue("30");
    await expect.element(field).toHaveFocus();
    // A new line is added and an old one is changed, so both requests are refused and either row
    // gets its 404.
    for (const write of [db.addMxItem, db.updateMxItem]) write.mockRejectedValue(staffFailure("/mx", 404));
    await userEvent.keyboard("{Enter}");
    await failure("Not saved — this is no longer there.");
    await expect.element(field).not.toBeInTheDocument();
  },
);

test("whoever deletes a visit closes the line that is open in it", async () => {
  const db = clinic();
  await openLedger(db);
  // Leaves a line open in the invoice that is about to go. The test before shows that an open line
  // can outlast a visit that a colleague deletes. Here the same person deletes it, so nothing of
  // V2 may stay.
  await button("Scaling").click();
  await button("Delete invoice: V2").click();
  await button("Yes, delete").click();
  await toast("Invoice deleted");
  await expect.element(page.getByText("V2", { exact: true })).not.toBeInTheDocument();
});

test("a deletion without an answer is told as one, and the invoice shows as the clinic has it", async () => {
  const db = clinic();
  await openLedger(db);
  // The working deletion of the mocked clinic. The next call runs it and then fails with a 503, so
  // the invoice is really gone while the answer is lost. The message may not claim success or
  // failure, and the new read shows that V2 has gone.
  const remove = db.removeVisit.getMockImplementation();
  db.removeVisit.mockImplementationOnce(async (id) => {
    await remove?.(id);
    throw staffFailure("/visits/v2", 503);
  });
  await button("Delete invoice: V2").click();
  await button("Yes, delete").click();
  await failure("hasn’t confirmed the deletion");
  await expect.element(page.getByText("V2", { exact: true })).not.toBeInTheDocument();
});

test("a double click adds one invoice only", async () => {
  const db = clinic();
  await openLedger(db);
  await button("New invoice").dblClick();
  await toast("New invoice added");
  // The clinic begins with two visits, so the new one is V3. Two requests would have made a V4 as
  // well.
  await expect.element(page.getByText("V3", { exact: true })).toBeVisible();
  expect(db.addVisit).toHaveBeenCalledOnce();
});

test.each([
  ["reception", { role: "receptionist" }, "noor"],
  ["a dentist", {}, "me"],
] as const)(
  "a new invoice that %s adds belongs to the right dentist",
  async (_name, session, clinicianId) => {
    // The only visit is years old and noor's, and there are no bookings. Reception therefore adds
    // the invoice for noor, while a dentist who is signed in adds it as their own.
    const db = clinic([visit("v1", { clinicianId: "noor", visitDate: "2024-03-09T07:00:00Z" })]);
    const getStaff = vi.fn(async () => [{ ...SESSION.clinician, id: "noor" }]);
    await openLedger({ ...db, getStaff, listReservations: async () => [] }, { session });
    // From now on the staff never arrives again. The press has to work with what was read when the
    // ledger opened, or it would hang.
    getStaff.mockReturnValue(new Promise(() => {}));
    await button("New invoice").click();
    await toast("New invoice added");
    expect(db.addVisit).toHaveBeenCalledExactlyOnceWith("p1", expect.objectContaining({ clinicianId }));
  },
);

test.each(["getStaff", "listReservations"] as const)(
  "reception adds no invoice in the wrong dentist's name when %s fails, and can try again",
  async (failing) => {
    const db = {
      ...clinic([visit("v1", { clinicianId: "noor", visitDate: "2024-03-09T07:00:00Z" })]),
      getStaff: vi.fn(async () => [{ ...SESSION.clinician, id: "noor" }]),
      listReservations: vi.fn(async () => []),
    };
    // Kept so that the same request can be made to work again further down.
    const answer = db[failing].getMockImplementation() as () => Promise<never>;
    // Fails before the ledger opens, so the dentist is unknown from the start. Reception gets a
    // message and nothing is sent, because an invoice in a guessed name would be credited to the
    // wrong dentist.
    db[failing].mockImplementation(() => Promise.reject(staffFailure("", 500)));
    await openLedger(db, { session: { role: "receptionist" } });
    await button("New invoice").click();
    await failure("the patient’s dentist couldn’t be looked up");
    expect(db.addVisit).not.toHaveBeenCalled();

    // The press itself has to ask again: nothing is opened anew in between, and the earlier
    // failure may not be kept as the answer.
    db[failing].mockImplementation(answer);
    await button("New invoice").click();
    await toast("New invoice added");
    expect(db.addVisit).toHaveBeenCalledExactlyOnceWith(
      "p1",
      expect.objectContaining({ clinicianId: "noor" }),
    );
  },
);

test("one press beside a line only asks about it, in a row that keeps its height", async () => {
  const db = clinic(undefined, [item("a", { name: "Scaling of the upper and lower teeth" }), item("b")]);
  const { container } = await openLedger(db);
  // Narrow enough that the long name has little room, which is where a question in the row could
  // change its height.
  container.style.width = "300px";
  const heights = () => [...container.querySelectorAll("li")].map((line) => line.offsetHeight);
  const before = heights();
  await button("Delete: Scaling").click();
  // The question moves to this line. The other one gets its own button back, and only one “Yes,
  // delete” is left.
  await button("Delete: Scaling of the upper and lower teeth").click();
  await expect.element(button("Delete: Scaling")).toBeVisible();
  expect(button("Yes, delete").elements()).toHaveLength(1);
  expect(heights()).toEqual(before);
  // A press anywhere else takes the question back, and nothing is deleted.
  await page.getByText("V2", { exact: true }).click();
  await expect.element(button("Yes, delete")).not.toBeInTheDocument();
  expect(db.removeMxItem).not.toHaveBeenCalled();
});

test("a double click removes one line only", async () => {
  const db = clinic(undefined, [item("a"), item("b", { name: "Filling" })]);
  await openLedger(db);
  // The second click of this pair may not count as the “yes”; otherwise the line would be gone
  // before the next step finds its button.
  await button("Delete: Scaling").dblClick();
  // Here the second click may neither send the removal again nor hit “Filling”, which can move up
  // into the place of the removed line.
  await button("Yes, delete").dblClick();
  await toast("Removed");
  await expect.element(button("Scaling")).not.toBeInTheDocument();
  expect(db.removeMxItem).toHaveBeenCalledExactlyOnceWith("a");
});

/**
 * Builds the ledger as a billing desk has it, from separate reads of one patient and without the
 * card around it.
 */
function Desk() {
  const ledger = {
    patientId: "p1",
    patient: useClinicRead("getPatient", "p1"),
    baseline: useClinicRead("getBaseline", "p1"),
    visits: useClinicRead("getVisits", "p1"),
    mx: useClinicRead("getMx", "p1"),
  };
  // With `true` the ledger is open for editing from the start, which is why the test below finds
  // the button for adding without pressing “Edit”.
  const ed = useMxEditor(ledger, true);
  return <MxInvoices ed={ed} ledger={ledger} invoices={useInvoices(ledger)} variant="finance" />;
}

test("the billing desk begins by editing, and sees what the patient came for", async () => {
  // One visit has a complaint and one has none, so both the text and the words for a missing one
  // are shown.
  await renderStaff(<Desk />, { db: clinic([visit("v2", { chiefComplaint: "Pain" }), visit("v1")]) });
  await expect.element(add).toBeVisible();
  await expect.element(page.getByText("Pain", { exact: true })).toBeVisible();
  await expect.element(page.getByText("No chief complaint")).toBeVisible();
});

test("whatever shows the patient's invoices has a change of the ledger at once, and reads them again", async () => {
  // Makes an invoice from prices in whole dinars, not in thousands as the lines of the ledger are.
  // The lines get the ids “a” and “b” in order, so deleting line “a” can be matched to the first
  // price.
  const invoice = (...costs: number[]) => {
    const lines = costs.map((costIqd, at) => ({ id: "ab".charAt(at), kind: "drug", name: "", costIqd }));
    return { visitId: "v2", totalIqd: costs.reduce((sum, cost) => sum + cost), paidIqd: 0, lines } as Invoice;
  };
  const late = Promise.withResolvers<Invoice[]>();
  // The first read gives 25,000 + 10,000 = 35,000. Every later one waits for `late`.
  const read = vi.fn(() => late.promise).mockResolvedValueOnce([invoice(25_000, 10_000)]);
  const view = await renderStaff(
    <>
      <Card />
      <Billed read={read} />
    </>,
    { db: clinic() },
  );
  await expect.element(view.getByText("Billed: 35000")).toBeVisible();
  await button("Edit").click();
  await button("Delete: Scaling").click();
  await button("Yes, delete").click();
  // The new read is still waiting, so 35,000 - 25,000 = 10,000 can only come from taking the
  // deleted line off the invoice that is already known.
  await expect.element(view.getByText("Billed: 10000")).toBeVisible();
  // A sum that fits neither earlier one, so seeing it proves that the invoices were read again and
  // that the clinic's answer replaces the reckoned one.
  late.resolve([invoice(70_000)]);
  await expect.element(view.getByText("Billed: 70000")).toBeVisible();
});

// The last column is what the question adds to its usual words. Texts and payments are lost with
// the visit, so each has its own sentence, and an empty visit has none.
test.each([
  ["an empty visit", {}, ""],
  ["one with texts", { notes: "Polished" }, " What was written about this visit is deleted too"],
  ["one with an invoice number", { invoiceNo: 7 }, " Any payments recorded on it are deleted too."],
])("the question before an invoice is deleted says what goes with it: %s", async (_name, fields, more) => {
  const db = clinic([visit("v2", fields), visit("v1")], []);
  await openLedger(db, { session: { isSuperAdmin: true } });
  await button("Delete invoice: V2").click();
  const text = page.getByRole("alertdialog").getByRole("paragraph");
  const asked = `Delete this entire invoice and all its items?${more}`;
  // For an empty visit the pattern ends at the question mark, so any further sentence would fail
  // the test.
  await expect.element(text).toMatchTextContent(more ? asked : /items\?$/);
  await button("Yes, delete").click();
  await toast("Invoice deleted");
  expect(db.removeVisit).toHaveBeenCalledExactlyOnceWith("v2");
  expect(page.getByText("V2").elements()).toEqual([]);
});

test("whoever types dinars in place of thousands sees what that makes", async () => {
  await openLedger(clinic([visit("v1")], []), { lang: "en" });
  await add.click();
  // 150000 is taken as thousands and makes 150 million dinars. The whole sum beside the field is
  // what gives the mistake away before anything is saved.
  await price.fill("150000");
  await expect.element(page.getByText("150,000,000 IQD")).toBeVisible();
});

test.each([
  ["en", "a penicillin allergy on file", "Paracetamol"],
  ["ar", "في ملف المريض حساسية من البنسلين", "باراسيتامول"],
] as const)(
  "in %s a penicillin on the bill warns while it is typed and on its line",
  async (lang, warning, other) => {
    const db = clinic(undefined, [item("a", { kind: "drug", name: "Augmentin 625" }), item("b")]);
    await openLedger(db, { lang });
    const line = page.getByRole("listitem").filter({ hasText: "Augmentin" });
    await expect.element(line).toBeVisible();
    expect(page.getByText(warning).elements()).toEqual([]);

    // A colleague has just recorded it.
    db.getBaseline.mockResolvedValue({ patientId: "p1", drugAllergy: "Penicillin" });
    // Opening a drug line reads the allergies again. The warning then also appears on the line
    // that was billed before, and only there, as nothing is typed yet.
    await button(/^\+ (Add drug|إضافة دواء)/)
      .first()
      .click();
    await expect.element(line).toMatchTextContent(warning);
    expect(page.getByText(warning).elements()).toHaveLength(1);
    const field = page.getByRole("combobox");
    // An unfinished name is enough for the warning, which goes away again once the name is that of
    // another drug.
    await field.fill("Amoxi");
    await expect.element(page.getByRole("alert")).toMatchTextContent(warning);
    await field.fill(other);
    await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
  },
);

test("a drug is billed once somebody has seen the allergy that a colleague has just recorded", async () => {
  const db = clinic();
  await openLedger(db);
  await button("+ Add drug").first().click();
  await page.getByRole("combobox").fill("Aspirin");
  await price.fill("5");
  // Recorded after the line was opened, so the screen hasn't shown it yet. The save reads the
  // allergies once more, finds a new one and stops before anything is sent.
  db.getBaseline.mockResolvedValue({ patientId: "p1", drugAllergy: "Aspirin" });
  await button("Save").click();
  await failure("The file has an allergy that you may not have seen: “Aspirin”");
  expect(db.addMxItem).not.toHaveBeenCalled();
  // The message has now shown the allergy, so the same press goes through. The check makes
  // somebody look and doesn't forbid the drug.
  await button("Save").click();
  await toast("Saved");
  expect(db.addMxItem).toHaveBeenCalledOnce();
});

// A failed read, a read without an answer and a blank entry all count as unknown, and unknown
// warns. Only an entry that says there are no allergies keeps the warning away.
test.each<[string, () => Promise<Baseline>, RegExp | null]>([
  ["couldn’t be read", () => Promise.reject(staffFailure("/baseline", 500)), /aren’t known/],
  ["are on their way", () => new Promise(() => {}), /aren’t known/],
  ["were never recorded", async () => ({ patientId: "p1", drugAllergy: " " }), /aren’t known/],
  ["are known to be none", async () => ({ patientId: "p1", drugAllergy: "NKDA" }), null],
])("typing a penicillin on a bill when the allergies %s", async (_name, getBaseline, warning) => {
  await openLedger({ ...clinic(), getBaseline });
  await button("+ Add drug").first().click();
  const field = page.getByRole("combobox");
  const alert = page.getByRole("alert");
  await field.fill("أوكمنتين");
  if (warning) await expect.element(alert).toMatchTextContent(warning);
  else await expect.element(alert).not.toBeInTheDocument();
  // Unknown allergies warn about a penicillin only, so another drug clears the message in every
  // row.
  await field.fill("Paracetamol");
  await expect.element(alert).not.toBeInTheDocument();
});

test("why an invoice may not be deleted is said in the clinic's words", async () => {
  const db = clinic([visit("v1", { invoiceNo: 7 })], []);
  // The clinic sends its reason in both languages with the 409. That text is shown in the user's
  // language in place of a general failure message.
  const words = { messageEn: "Only the owner can delete it.", messageAr: "للمالك فقط" };
  db.removeVisit.mockRejectedValueOnce(staffFailure("/visits/v1", 409, words));
  await openLedger(db);
  await button("Delete invoice: V1").click();
  await button("Yes, delete").click();
  await failure(words.messageEn);
});

test("a new invoice whose answer was lost is asked for again as the same one", async () => {
  const db = clinic([]);
  // Only the first request fails, and with a 503 nobody can tell whether the clinic has stored the
  // invoice.
  db.addVisit.mockRejectedValueOnce(staffFailure("/visits", 503));
  await renderStaff(<Card />, { db });
  await button("+ Add an invoice").click();
  await failure("it is saved only once");
  await button("+ Add an invoice").click();
  await expect.element(add).toBeVisible();
  // Takes the reference that each request carried. The second press has to send the same one, as
  // that is how the clinic can recognise the repeat; a new reference could leave the patient with
  // two invoices.
  const [first, again] = db.addVisit.mock.calls.map(
    (args: unknown[]) => (args[1] as { clientRef: string }).clientRef,
  );
  expect(again).toBe(first);
});
