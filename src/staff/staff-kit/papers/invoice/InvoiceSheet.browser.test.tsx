/*
 * Shows the invoice sheet in a browser against an imitated clinic and checks what stands on the
 * paper, what is sent and when printing is allowed. Each test of the sheet first calls openClinic,
 * which puts the answers into the shared server.answers, and then renders the sheet, which reads
 * them. The answers are computed from one changeable clinic object, so a test can play a colleague
 * by changing it later. To make an answer slow, lost or refused, a test swaps a single handler.
 * Costs of items are in thousands of dinars and the paper shows whole dinars: 12.5 becomes 12,500.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { getClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import {
  bodyOf,
  cutNetwork,
  openPage,
  pathOf,
  refuse,
  server,
  writes,
} from "../../../../data/offline/clinic-fixture.ts";
import { markReachable, markUnreachable } from "../../../../data/offline/sync-status.ts";
import type { Invoice, MxItem, Payment } from "../../../../data/records/billing.ts";
import { inDinars } from "../../../../data/tables/money.ts";
import { changeAnswersTo, keyOfRead, useClinicRead } from "../../../workspace/reads/use-read.ts";
import { type Given, renderStaff } from "../../../workspace/staff-fixture.tsx";
import { PatientBalanceBadge } from "../../payments/PatientBalanceBadge.tsx";
import { skipPauses } from "../../skip-pauses-fixture.ts";
import { InvoiceSheet } from "./InvoiceSheet.tsx";

/**
 * The given fields come last in the spread, so they win over the defaults: a procedure of
 * 1,234,500 dinars on visit v2.
 */
const item = (id: string, fields: Partial<MxItem> = {}): MxItem => ({
  ...{ id, visitId: "v2", kind: "procedure", name: "Implant", cost: 1234.5, ...fields },
});

/** Two visits, the newest first. The first one was paid too much, which lowers no other debt. */
function openClinic(lines: MxItem[] = [item("a"), item("b", { kind: "drug", name: "", cost: 12.5 })]) {
  // The handlers below look into this object at each request. Whatever a test assigns to its lines
  // or visits later therefore appears in the next answer.
  const clinic = {
    lines: [...lines, item("old", { visitId: "v1", name: "Filling", cost: 50 })],
    visits: ["v2", "v1"],
  };
  // These sums stay as they are when a price is corrected. With the default items v2 costs
  // 1,247,000 and has 1,000,000 open, while v1 costs 50,000 and was paid 10,000 too much.
  const paid: Record<string, number> = { v2: 247_000, v1: 60_000 };
  const linesOf = (visitId: string) => clinic.lines.filter((line) => line.visitId === visitId);
  // The invoice is computed anew from the current lines, so a stored correction also changes its
  // total. What remains may be negative: for v1 it is 50,000 - 60,000 = -10,000.
  const invoiceOf = (visitId: string): Invoice => {
    const totalIqd = linesOf(visitId).reduce((sum, { cost }) => sum + inDinars(cost), 0);
    const paidIqd = paid[visitId] ?? 0;
    const lines = linesOf(visitId).map(({ cost, ...line }) => ({ ...line, costIqd: inDinars(cost) }));
    const payment = { id: `paid ${visitId}`, visitId, kind: "payment", amountIqd: paidIqd, method: "cash" };
    return {
      ...{ visitId, invoiceNo: 7, dateISO: "2026-03-09T07:00:00Z", lineCount: 1, lines },
      ...{ totalIqd, paidIqd, remainingIqd: totalIqd - paidIqd },
      payments: [
        {
          ...payment,
          payer: "Sara",
          recipient: "",
          methodNote: "",
          paidAtISO: "2026-03-09T07:00:00Z",
        } as Payment,
      ],
    };
  };
  // The date and the number of a visit follow from its place in clinic.visits: v2 at place 0 gets
  // 9 March and number 7, v1 at place 1 gets 8 March and number 6. Taking a visit out of the list
  // renumbers those after it.
  Object.assign(server.answers, {
    "GET /patients/p1": () =>
      Response.json({
        id: "p1",
        fullName: "Sara Ali",
        fullNameAr: "سارة علي",
        age: 34,
        sex: "female",
        mobilePhone: "0770",
      }),
    "GET /patients/p1/visits": () =>
      Response.json(
        clinic.visits.map((id, at) => ({
          id,
          visitDate: `2026-03-0${9 - at}T07:00:00Z`,
          chiefComplaint: "Pain",
          invoiceNo: 7 - at,
        })),
      ),
    "GET /patients/p1/mx": () =>
      Response.json(
        Object.fromEntries(
          clinic.visits.map((id) => {
            // A visit without items of one kind has no such group, so the defaults turn that into
            // an empty list.
            const { procedure = [], drug = [] } = Object.groupBy(linesOf(id), ({ kind }) => kind);
            return [id, { procedures: procedure, drugs: drug }];
          }),
        ),
      ),
    "GET /patients/p1/invoices": () => Response.json({ invoices: clinic.visits.map(invoiceOf) }),
    "GET /rx-brand": () => Response.json({ name: "Nakhla Dental", nameAr: "عيادة النخلة", logoMediaId: "" }),
  });
  // Only items present now get a handler for changes. A line that a test pushes later can be read
  // but not changed.
  for (const { id } of clinic.lines) {
    server.answers[`PATCH /mx/${id}`] = (sent) => {
      // The sent fields are laid over the stored line, so a field that was not sent keeps its
      // value, even one that a colleague changed in between.
      clinic.lines = clinic.lines.map((line) => (line.id === id ? { ...line, ...bodyOf(sent) } : line));
      return Response.json(clinic.lines.find((line) => line.id === id));
    };
  }
  return clinic;
}

/**
 * Both mocks are shared by all tests, and beforeEach clears their calls. Without that, a count
 * such as toHaveBeenCalledOnce would include earlier tests.
 */
const onClose = vi.fn();
/**
 * The replacement does nothing, so no print dialog of the browser holds up the test.
 */
const print = vi.spyOn(window, "print").mockImplementation(() => {});

/**
 * Without a visit the sheet picks the patient's last invoice, here v2. What is given comes after
 * db and may replace it.
 */
const open = (given: Given = {}, visitId: string | null = null) =>
  renderStaff(<InvoiceSheet patientId="p1" visitId={visitId} onClose={onClose} />, {
    db: getClinicData(),
    ...given,
  });

const button = (name: string | RegExp) => page.getByRole("button", { name });
const printButton = button("Print invoice");
const save = button("Save changes");
/**
 * These boxes exist only while the invoice is being edited. Tests therefore take an empty list of
 * them as the sign that editing has ended.
 */
const names = page.getByRole("textbox", { name: "Item" });
const costs = page.getByRole("textbox", { name: "Amount" });
const isSaid = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible();
/** Without the reference that every write has. */
const sent = () =>
  writes().map((write) => {
    // The reference is taken out because the comparisons below name just the path and the changed
    // fields.
    const { clientRef, ...fields } = bodyOf(write);
    return [pathOf(write), fields];
  });
/** The amounts in a part of the paper, from top to bottom. */
const amounts = (part: string) =>
  [...document.querySelectorAll(`[data-invoice-sheet] ${part}`)].flatMap((place) =>
    [...place.querySelectorAll("[data-money-unit]")].map((unit) => unit.parentElement?.textContent),
  );

// Some tests cut the network and mark the clinic unreachable, so the state is set back here before
// the next one starts.
beforeEach(async () => {
  await openPage();
  markReachable();
  await page.viewport(1280, 1000);
  vi.clearAllMocks();
  skipPauses();
});

// The second entry of each row turns the English form of an amount into the one expected in that
// language. In Arabic each digit is the index into the row of Arabic digits and the comma becomes
// the Arabic thousands mark.
test.each([
  ["en", (amount: string) => `${amount} IQD`],
  [
    "ar",
    (amount: string) =>
      `${amount.replace(/\d/g, (digit) => "٠١٢٣٤٥٦٧٨٩".charAt(+digit)).replaceAll(",", "٬")} د.ع`,
  ],
] as const)("sums are exact and agree everywhere on the paper (%s)", async (lang, money) => {
  openClinic();
  await open({ lang });
  // The detailed mode is the one on A4. The sheet passes the list of other visits to the paper in
  // this mode only.
  await button(/A4/).click();
  await expect.poll(() => amounts("[data-inv-table]")).toEqual(["1,234,500", "12,500"].map(money));
  expect(amounts("[data-inv-tail]")).toEqual([money("1,247,000")]);
  // Each visit is listed with its own total: 1,234,500 + 12,500 for v2 and 50,000 for v1.
  expect(amounts("[data-inv-visits] td:nth-child(3)")).toEqual(["1,247,000", "50,000"].map(money));
  // Charged, paid, and what is open: the 10,000 that were paid too much on the other visit don't lower it, but are credit.
  await expect
    .poll(() => amounts("[data-inv-account]"))
    .toEqual(["1,297,000", "307,000", "1,000,000", "10,000"].map(money));
  // Of 1,247,000 dinars 247,000 are paid, so the visit is neither open in full nor settled.
  expect(document.querySelector("[data-inv-status]")?.getAttribute("data-inv-status")).toBe("partial");
});

test("an invoice has one number, the clinic's, also where another one is chosen", async () => {
  openClinic();
  await open();
  await isSaid("Invoice #000007");
  expect(document.querySelector("[data-inv-number]")?.textContent).toBe("000007");
  // The numbers 7 and 6 are padded to six digits, and the choices keep the order of the visits,
  // the newest first.
  const choices = [...document.querySelectorAll("[data-inv-pick]")].map((choice) => choice.textContent);
  expect(choices).toEqual(["000007 · 09/03/2026", "000006 · 08/03/2026"]);
  await button(/A4/).click();
  await expect.poll(() => document.querySelector("[data-inv-visits]")?.textContent).toMatch(/^Invoice no\./);
});

test("what was paid for treatments that are free now is a credit, not a debt", async () => {
  // 100 and -100 add up to nothing, so the whole payment of 247,000 is left over as credit.
  openClinic([item("a", { cost: 100 }), item("b", { name: "Discount", cost: -100 })]);
  await open();
  await isSaid(/^Credit to patient: 247,000 IQD$/);
  expect(document.querySelector("[data-inv-status]")).toBeNull();
});

test("only what was changed is sent, and a colleague's change of the same item stays", async () => {
  const clinic = openClinic();
  await open();
  await button("Edit").click();
  // Arabic digits with the Arabic decimal mark have to arrive at the clinic as the number 7.5.
  await costs.first().fill("٧٫٥");
  // The name of the second item is changed and then set back to the empty one it had, so it must
  // not count as a change.
  await names.nth(1).fill("Gel");
  await names.nth(1).fill("");
  // The colleague renames the item after the sheet has read it. Sending the name along with the
  // price would overwrite "Bridge" with "Implant".
  clinic.lines = clinic.lines.map((line) => (line.id === "a" ? { ...line, name: "Bridge" } : line));
  await save.click();
  await isSaid("Changes saved");
  expect(sent()).toEqual([["PATCH /mx/a", { cost: 7.5 }]]);
  await isSaid("Bridge");
  // 7.5 + 12.5 = 20, which is 20,000 dinars.
  await expect.poll(() => amounts("[data-inv-tail]")).toEqual(["20,000 IQD"]);
});

test("25000 corrected into a price is asked about before it is saved", async () => {
  openClinic();
  await open();
  await button("Edit").click();
  // Prices are typed in thousands, so 25000 means 25 million, while somebody who thinks in whole
  // dinars meant 25,000.
  await costs.first().fill("25000");
  await isSaid("25,000,000 IQD");
  await save.click();
  const question = page.getByRole("alertdialog", { name: "25,000,000 or 25,000 dinars?" });
  await expect.element(question).toBeVisible();
  // The question comes before any request. Picking the smaller amount then sends 25 in place of
  // the typed 25000.
  expect(sent()).toEqual([]);
  await button("25,000 IQD").click();
  await isSaid("Changes saved");
  expect(sent()).toEqual([["PATCH /mx/a", { cost: 25 }]]);
});

test("a discount above the bill warns, and one above the cap is refused in the clinic's words", async () => {
  openClinic([item("a", { cost: 100 }), item("b", { name: "Discount", cost: -10 })]);
  await open();
  await button("Edit").click();
  // The bill without the discount is 100, so -101 goes one thousand beyond it. The warning alone
  // doesn't prevent saving: the request goes out and the clinic refuses it.
  await costs.nth(1).fill("-101");
  await isSaid("This discount is more than the bill (100,000 IQD).");
  const words = { messageEn: "Only the owner can give more.", messageAr: "للمالك فقط" };
  server.answers["PATCH /mx/b"] = () =>
    Response.json({ error: "over_discount_cap", ...words }, { status: 409 });
  await save.click();
  await isSaid(words.messageEn);
});

test("nobody leaves the page with a price that isn't saved and doesn't hear of it", async () => {
  // dispatchEvent returns false once a listener has called preventDefault, which is how a page
  // asks the browser to hold somebody back. True means that leaving is free.
  const mayClose = () => dispatchEvent(new Event("beforeunload", { cancelable: true }));
  openClinic();
  const { show } = await open();
  await button("Edit").click();
  expect(mayClose()).toBe(true);
  await costs.first().fill("70");
  expect(mayClose()).toBe(false);
  // With null in its place the sheet is gone, and the message still has to appear, as the typed
  // price goes with it.
  await show(null);
  await isSaid("Change not saved");
});

test("a price that is no number is refused with a word, and nothing is stored", async () => {
  openClinic();
  await open();
  await button("Edit").click();
  // This change is valid by itself, but it must not be sent either: one wrong price holds back the
  // whole save.
  await names.first().fill("Bridge");
  await costs.nth(1).fill("12k");
  // The other visit is shown, but what was typed into this one is not forgotten.
  await button(/^000006/).click();
  await save.click();
  await isSaid(/Enter the price as a number/);
  // The other visit has a single item, so a second price box exists only if the sheet has gone
  // back to the visit with the wrong price.
  await expect.element(costs.nth(1)).toHaveValue("12k");
  expect(sent()).toEqual([]);
});

test("when saving fails half-way, what was stored stays and the rest can be saved again", async () => {
  openClinic();
  await open();
  await button("Edit").click();
  await costs.first().fill("1000");
  await names.nth(1).fill("Gel");
  const change = server.answers["PATCH /mx/b"] as (typeof server.answers)[string];
  // The first item is stored and the second is refused, which leaves the save half done.
  server.answers["PATCH /mx/b"] = refuse(422);
  await save.click();
  await isSaid("Could not save the changes.");
  // The stored half already counts: 1,000 + 12.5 gives 1,012,500, while the refused name stays in
  // its box.
  await expect.poll(() => amounts("[data-inv-tail]")).toEqual(["1,012,500 IQD"]);
  await expect.element(names.nth(1)).toHaveValue("Gel");
  await printButton.click();
  await isSaid("Save your changes first");
  server.answers["PATCH /mx/b"] = change;
  // The log is emptied so that the last check sees the second save alone. It must not send the
  // price of the first item again.
  server.log.length = 0;
  await save.click();
  await expect.poll(() => names.elements()).toEqual([]);
  expect(sent()).toEqual([["PATCH /mx/b", { name: "Gel" }]]);
});

/** The clinic stores the next price, but nobody learns of it. */
async function changeWithoutAnswer(price: string): Promise<void> {
  const store = server.answers["PATCH /mx/a"] as (typeof server.answers)[string];
  // The price is stored first and the failure is answered afterwards, so the clinic and the sheet
  // now disagree. The handler is put back at the end, and the sheet is left in editing with the
  // price still typed.
  server.answers["PATCH /mx/a"] = async (change) => {
    await store(change);
    return refuse(500)(change);
  };
  await button("Edit").click();
  await costs.first().fill(price);
  await save.click();
  await isSaid("Could not save the changes.");
  server.answers["PATCH /mx/a"] = store;
}

test("when the answer to a change was lost, the old price isn't printed", async () => {
  openClinic();
  await open();
  await expect.element(printButton).toBeEnabled();
  const read = server.answers["GET /patients/p1/mx"] as (typeof server.answers)[string];
  // The promise keeps the next reading of the items open, so the test can look at the time between
  // the failed save and the fresh answer.
  const slow = Promise.withResolvers<void>();
  server.answers["GET /patients/p1/mx"] = async (asked) => {
    await slow.promise;
    return read(asked);
  };
  await changeWithoutAnswer("1000");
  // Two buttons are called Cancel while editing. The first one ends the editing, the last one
  // closes the sheet.
  await button("Cancel").first().click();
  // The sheet can't know whether the price was stored. Until the items have been read again,
  // printing could put the old 1,247,000 on paper although the clinic has 1,012,500.
  await expect.element(printButton).toBeDisabled();
  slow.resolve();
  await expect.element(printButton).toBeEnabled();
  expect(amounts("[data-inv-tail]")).toEqual(["1,012,500 IQD"]);
});

test("when the answer to a change was lost, the old price can be saved again", async () => {
  const clinic = openClinic();
  await open();
  await changeWithoutAnswer("1000");
  // 1234.5 is the price the sheet first read, so a plain comparison with that would find no change
  // and send nothing. The clinic holds 1000 by now, so it has to be sent.
  await costs.first().fill("1234.5");
  await save.click();
  await expect.poll(() => names.elements()).toEqual([]);
  expect(clinic.lines[0]?.cost).toBe(1234.5);
  await expect.poll(() => amounts("[data-inv-tail]")).toEqual(["1,247,000 IQD"]);
});

test("what somebody types while a change is being saved is not lost", async () => {
  openClinic();
  await open();
  await button("Edit").click();
  const store = server.answers["PATCH /mx/a"] as (typeof server.answers)[string];
  const slow = Promise.withResolvers<void>();
  // The change waits for the promise, which leaves time to type while the first save is still
  // under way.
  server.answers["PATCH /mx/a"] = async (change) => {
    await slow.promise;
    return store(change);
  };
  await costs.first().fill("1000");
  await save.click();
  // The finished save covers 1000 only. The later 1000.5 and the new name must stay in their boxes
  // as unsaved, and the second save sends both.
  await costs.first().fill("1000.5");
  await names.nth(1).fill("Gel");
  slow.resolve();
  await isSaid("Changes saved");
  await save.click();
  await expect.poll(() => names.elements()).toEqual([]);
  expect(sent()).toEqual([
    ["PATCH /mx/a", { cost: 1000 }],
    ["PATCH /mx/a", { cost: 1000.5 }],
    ["PATCH /mx/b", { name: "Gel" }],
  ]);
});

// The two reads are held back in turn, because a fresh answer to one of them must not be enough to
// allow printing.
test.each(["mx", "invoices"])(
  "after a change nothing is printed before the patient's %s have been read again",
  async (part) => {
    const clinic = openClinic();
    await open();
    await expect.element(printButton).toBeEnabled();
    await button("Edit").click();
    await costs.first().fill("1000");
    // A colleague changes another item meanwhile.
    clinic.lines = clinic.lines.map((line) => (line.id === "b" ? { ...line, cost: 20 } : line));
    const path = `GET /patients/p1/${part}`;
    const read = server.answers[path] as (typeof server.answers)[string];
    const slow = Promise.withResolvers<void>();
    server.answers[path] = async (asked) => {
      await slow.promise;
      return read(asked);
    };
    await save.click();
    await isSaid("Changes saved");
    await expect.element(printButton).toBeDisabled();
    // The PDF has to obey the same rule as printing. The check of what was sent shows that no file
    // was asked for.
    await button("PDF").click();
    await isSaid(/hasn’t been read completely/);
    expect(sent()).toEqual([["PATCH /mx/a", { cost: 1000 }]]);
    slow.resolve();
    await printButton.click();
    await expect.poll(() => print.mock.calls.length).toBe(1);
    // 1,000 + 20 includes the colleague's price, which proves that the paper was printed from the
    // new answers and not from the sheet's own correction alone.
    expect(amounts("[data-inv-tail]")).toEqual(["1,020,000 IQD"]);
  },
);

/** Once the clinic is asked for this part, nobody gets an answer before the returned function is called. */
function holdBack(part: string): () => void {
  const path = `GET /patients/p1/${part}`;
  const read = server.answers[path] as (typeof server.answers)[string];
  const late = Promise.withResolvers<void>();
  server.answers[path] = (asked) => late.promise.then(() => read(asked));
  return late.resolve;
}

test("a line that a colleague has added since the invoice was opened is printed", async () => {
  const clinic = openClinic();
  await open();
  await expect.element(printButton).toBeEnabled();
  clinic.lines.push(item("c", { name: "Crown", cost: 100 }));
  // The amounts are taken inside the print call, so they are those on the paper at that very
  // moment and not those of a later render.
  const printed = new Promise((resolve) =>
    print.mockImplementationOnce(() =>
      resolve([...amounts("[data-inv-table]"), ...amounts("[data-inv-tail]")]),
    ),
  );
  await printButton.click();
  // The crown was added last but stands before the drug, since the clinic's answer groups
  // procedures and drugs.
  expect(await printed).toEqual(["1,234,500 IQD", "100,000 IQD", "12,500 IQD", "1,347,000 IQD"]);
});

test("when an invoice was deleted meanwhile, none is printed in its place", async () => {
  const clinic = openClinic();
  await open();
  await expect.element(printButton).toBeEnabled();
  // Pressing print reads the patient again, and only then does the sheet notice that v2 is gone.
  // It must not slip to v1 by itself.
  clinic.visits = ["v1"];
  await printButton.click();
  await isSaid("This invoice no longer exists.");
  await expect.element(printButton).toBeDisabled();
  expect(print).not.toHaveBeenCalled();
  // v1 is now the first in the list, so the imitated clinic gives it number 7.
  await button(/^000007/).click();
  await printButton.click();
  await expect.poll(() => print.mock.calls.length).toBe(1);
});

test("whoever begins to correct an invoice while it is read again has to save that first", async () => {
  openClinic();
  await open();
  await expect.element(printButton).toBeEnabled();
  // The press on print is waiting for this answer when the editing begins, so the check for
  // unsaved changes has to come after the reading too.
  const answer = holdBack("mx");
  await printButton.click();
  await button("Edit").click();
  await costs.first().fill("1000");
  answer();
  await isSaid("Save your changes first");
  expect(print).not.toHaveBeenCalled();
});

test("editing ends by itself when nothing was changed, and the paper is printed as it is", async () => {
  openClinic();
  await open();
  await button("Edit").click();
  await expect.element(names.first()).toBeVisible();
  // Open boxes without a change are no obstacle: the sheet leaves the editing and prints without
  // them.
  await printButton.click();
  await expect.poll(() => print.mock.calls.length).toBe(1);
  expect(names.elements()).toEqual([]);
});

test("Escape and a press beside the paper don't lose changes, and the card's Cancel closes", async () => {
  openClinic();
  await open();
  await button("Edit").click();
  await costs.first().fill("1000");
  await userEvent.keyboard("{Escape}");
  await isSaid("Save your changes first");
  // The first message is hidden so that the next check can't be met by it.
  await button("Hide message").click();
  await page.getByRole("dialog").click({ position: { x: 5, y: 500 } });
  await isSaid("Save your changes first");
  expect(onClose).not.toHaveBeenCalled();
  // The card's Cancel calls onClose directly, while Escape and the ground go through the check for
  // unsaved changes.
  await button("Cancel").last().click();
  expect(onClose).toHaveBeenCalledOnce();
});

test("a press on the ground closes the invoice, and one right beside the paper doesn't", async () => {
  openClinic();
  await open();
  // The frame is found by its text, which changes with the clinic's answers.
  await expect.element(printButton).toBeEnabled();
  const frame = document.querySelector("[data-invoice-frame]") as HTMLElement;
  // This point lies within the frame but beside the paper, where a press that just misses the
  // paper lands.
  await page.elementLocator(frame).click({ position: { x: 20, y: 500 } });
  expect(onClose).not.toHaveBeenCalled();
  await page.getByRole("dialog").click({ position: { x: 5, y: 500 } });
  expect(onClose).toHaveBeenCalledOnce();
});

test.each(["visits", "mx", "invoices"])(
  "when the patient's %s can't be read, nothing says that there are none",
  async (read) => {
    openClinic();
    const path = `GET /patients/p1/${read}`;
    const given = server.answers[path] as (typeof server.answers)[string];
    server.answers[path] = refuse(500);
    await open();
    await isSaid(/couldn’t be read/);
    await expect.element(printButton).toBeDisabled();
    // A failed read leaves the sheet without data, which must not look like a patient with no
    // invoices or items.
    expect(page.getByText(/no invoices yet|no items yet/).elements()).toEqual([]);
    server.answers[path] = given;
    await button("Try again").click();
    await expect.element(printButton).toBeEnabled();
  },
);

test("a patient without a visit has no invoices", async () => {
  openClinic();
  // An empty list is a complete answer, so here the sheet may say that there are no invoices.
  server.answers["GET /patients/p1/visits"] = () => Response.json([]);
  await open();
  await isSaid("This patient has no invoices yet.");
  await expect.element(printButton).toBeDisabled();
});

test("without a network it opens, can be corrected and is printed from the device's copies", async () => {
  openClinic();
  // The first opening, with the network on, leaves the copies on the device that the second one
  // reads.
  const before = await open();
  await expect.element(printButton).toBeEnabled();
  await before.unmount();
  cutNetwork();
  markUnreachable();
  await open();
  await expect.element(printButton).toBeEnabled();
  await button("Edit").click();
  await costs.first().fill("1000");
  await save.click();
  await isSaid("Changes saved");
  await expect.poll(() => amounts("[data-inv-tail]")).toEqual(["1,012,500 IQD"]);
  await printButton.click();
  await expect.poll(() => print.mock.calls.length).toBe(1);
});

/**
 * A second reader of the same items beside the sheet. It shows the price of the first procedure of
 * v2 and is empty until the items are read.
 */
function Ledger() {
  const mx = useClinicRead("getMx", "p1");
  return <output>{mx.value?.v2?.procedures[0]?.cost}</output>;
}

test("with slow answers, what the patient owes has a corrected price at once", async () => {
  openClinic();
  const both = (
    <>
      <PatientBalanceBadge patientId="p1" />
      <InvoiceSheet patientId="p1" visitId={null} onClose={onClose} />
    </>
  );
  const view = await renderStaff(both, { db: getClinicData() });
  const owed = () => view.container.querySelector("[data-balance-iqd]")?.getAttribute("data-balance-iqd");
  await expect.poll(owed).toBe("1000000");
  await expect.element(printButton).toBeEnabled();
  const late = Promise.withResolvers<void>();
  // The invoices with the new total are held back, so the badge has to reckon with the corrected
  // price itself: 1,012,500 - 247,000 = 765,500.
  server.answers["GET /patients/p1/invoices"] = () =>
    late.promise.then(() => Response.json({ invoices: [] }));
  await button("Edit").click();
  await costs.first().fill("1000");
  await save.click();
  await expect.poll(owed).toBe("765500");
  late.resolve();
  // Undefined means that the badge's element is gone. A missing attribute on it would give null.
  await expect.poll(owed).toBeUndefined();
});

test("without a network, the ledger under the paper shows a corrected price too", async () => {
  openClinic();
  const both = (
    <>
      <Ledger />
      <InvoiceSheet patientId="p1" visitId={null} onClose={onClose} />
    </>
  );
  const view = await renderStaff(both, { db: getClinicData() });
  await expect.element(printButton).toBeEnabled();
  await expect.element(button("Edit")).toBeVisible();
  cutNetwork();
  markUnreachable();
  // Since a change in the ledger itself, it ignores this device's copies.
  changeAnswersTo(keyOfRead("getMx", "p1"), (mx) => mx);
  await button("Edit").click();
  await costs.first().fill("1000");
  await save.click();
  await expect.poll(() => view.container.querySelector("output")?.textContent).toBe("1000");
});
