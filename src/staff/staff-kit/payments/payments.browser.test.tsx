/*
 * Plays the payments panel and the balance badge in a real browser against a pretend clinic. The
 * map of stored payments is the clinic's side: a recorded payment lands in it, and reads of the
 * invoices are built from it, so a test acts as a colleague by changing it. Such a change stays
 * unknown to the page until it reads again, which notifyLedgerChanged or the page's own checks
 * bring about. Tests swap single answers of the server to refuse, delay or lose a request, then
 * compare what is shown with what was sent.
 */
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
  restoreNetwork,
  server,
  writes,
} from "../../../data/offline/clinic-fixture.ts";
import { queueCount } from "../../../data/offline/device/stored-queue.ts";
import type { OfflineScope } from "../../../data/offline/scope.ts";
import { asUnderWay } from "../../../data/offline/writes/under-way.ts";
import { findLosses } from "../../../data/page-losses.ts";
import type { Invoice, Payment } from "../../../data/records/billing.ts";
import { documentCookies } from "../../../data/requests/cookie-store.ts";
import type { Sent } from "../../../data/requests/fetch-fixture.ts";
import { dropHeldSession } from "../../../data/requests/held-session.ts";
import { setShellNavigate, setShellSessionRecovery } from "../../../data/requests/session-hooks.ts";
import { fmtIqd, fmtIqdParts } from "../../../data/tables/money.ts";
import { settle, signedIqd } from "../../../data/tables/settlement.ts";
import { type Given, renderStaff } from "../../workspace/staff-fixture.tsx";
import { notifyLedgerChanged } from "../ledger/notify-ledger-changed.ts";
import { skipPauses } from "../skip-pauses-fixture.ts";
import { InvoicePaymentsForVisit } from "./InvoicePaymentsForVisit.tsx";
import { Money } from "./Money.tsx";
import { PatientBalanceBadge } from "./PatientBalanceBadge.tsx";
import { usePatientInvoices } from "./use-patient-invoices.ts";

/**
 * The key under which the pretend server looks up its answer. It names patient p1 and invoice v1,
 * so a payment on another invoice would need an answer of its own.
 */
const PAY = "POST /patients/p1/invoices/v1/payments";

/** What the clinic has, by the reference with which it was sent. */
let stored: Map<string, Payment>;
/**
 * Names the device's queue of this page, for the test that counts what is kept there.
 */
let scope: OfflineScope;

/**
 * The sums are settled from the payments, so they can't contradict the list: 100,000 with 40,000
 * paid leaves 60,000. A refund counts against what was paid. An invoice that costs nothing has no
 * lines.
 */
const invoice = (visitId: string, totalIqd: number, payments: Payment[] = []): Invoice => {
  const paid = payments.reduce((sum, payment) => sum + signedIqd(payment), 0);
  const { paidIqd, remainingIqd } = settle(totalIqd, paid);
  return {
    ...{ visitId, invoiceNo: 7, dateISO: "2026-03-09T07:00:00Z", lineCount: totalIqd ? 1 : 0, lines: [] },
    ...{ totalIqd, paidIqd, remainingIqd, payments },
  };
};

/**
 * Behaves like a clinic that records a reference once: a second request with the same clientRef
 * gets the payment that is already there, and the map doesn't grow. The tests about lost answers
 * rest on this.
 */
function store(sent: Sent): Response {
  const { clientRef, ...body } = bodyOf(sent);
  const made = { id: `pay ${stored.size}`, visitId: "v1", patientId: "p1", methodNote: "", createdAtISO: "" };
  // The sent fields are spread last, so they win over the defaults, such as an empty methodNote.
  const payment = stored.get(clientRef) ?? { ...made, recordedBy: null, ...body };
  stored.set(clientRef, payment);
  return Response.json({ payment }, { status: 201 });
}

/**
 * A payment that was there before the test acts. Its time, 20:30 UTC, shows as 23:30 on the
 * clinic's clock.
 */
const paid = (id: string, amountIqd: number, kind: Payment["kind"] = "payment"): Payment => ({
  ...{ id, visitId: "v1", patientId: "p1", kind, amountIqd, method: "cash", methodNote: "", payer: "" },
  ...{ recipient: "", paidAtISO: "2026-03-09T20:30:00Z", createdAtISO: "", recordedBy: null },
});

// The page is opened first, and the answers are set on it afterwards. Each test gets a new map, so
// no payment is carried over.
beforeEach(async () => {
  scope = await openPage();
  stored = new Map();
  // The map is read anew at each request, so a later change to it shows in the next read. It is
  // reversed to put the newest payment first.
  server.answers["GET /patients/p1/invoices"] = () =>
    Response.json({ invoices: [invoice("v1", 100_000, [...stored.values()].reverse())] });
  server.answers[PAY] = store;
  skipPauses();
});

/**
 * The panels share one read of the patient's invoices, while the badge beside them is given just
 * the patient.
 */
function Payments({ visits = ["v1"] }) {
  const invoices = usePatientInvoices("p1");
  return visits.map((visitId) => (
    <InvoicePaymentsForVisit key={visitId} patientId="p1" visitId={visitId} invoices={invoices} />
  ));
}

/**
 * The fields of given are spread last, so a test can replace the data as well as the language or
 * the session.
 */
const open = (given: Given = {}, visits?: string[]) =>
  renderStaff(
    [<PatientBalanceBadge key="badge" patientId="p1" />, <Payments key="payments" visits={visits} />],
    {
      db: getClinicData(),
      ...given,
    },
  );

const button = (name: string) => page.getByRole("button", { name, exact: true });
const amount = page.getByRole("textbox", { name: "Amount (IQD)" });
const save = button("Save payment");
const isSaid = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible();
/**
 * A fault that is told inside the dialog, where the entry can be corrected. A failure told outside
 * it is found by its text and closed with closeFailure.
 */
const fault = page.getByRole("dialog").getByRole("alert");
/** What failed lies over the page until somebody closes it. */
const closeFailure = () => page.getByRole("button", { name: /Hide message|إخفاء الرسالة/ }).click();
/**
 * The mark goes into an attribute selector as it is, so it may be a name or a name with a value.
 * Label and amount come out without a space between them, as in "Paid40,000 IQD".
 */
const textsOf = (mark: string) => [...document.querySelectorAll(`[${mark}]`)].map((part) => part.textContent);
const sums = () => textsOf("data-inv-pay-cell");
const badge = () => textsOf("data-role=billing-balance-badge");
const credit = () => textsOf("data-role=billing-credit-badge");

test("what is paid shows on the panel and the badge at once, and the last payment can still be printed", async () => {
  await open();
  await button("Record a payment").click();
  await expect.element(amount).toHaveValue("100000");
  // Forty thousand in Arabic digits with the Arabic separator, which has to be read like 40,000.
  await amount.fill("٤٠٬٠٠٠");
  await page.getByRole("group", { name: "Payment method" }).getByRole("button", { name: "Card" }).click();
  await save.click();
  await isSaid("Payment recorded.");
  await expect.poll(sums).toEqual(["Total100,000 IQD", "Paid40,000 IQD", "Remaining60,000 IQD"]);
  await expect.poll(badge).toEqual(["Outstanding60,000 IQD"]);
  expect(bodyOf(writes()[0] as Sent)).toMatchObject({ kind: "payment", amountIqd: 40_000, method: "card" });

  // The badge and the panel show a payment before anything is read again.
  const read = server.answers["GET /patients/p1/invoices"] as () => Response;
  const slow = Promise.withResolvers<void>();
  // Reads are answered at once until the second payment is stored, and from then on they wait.
  // What the page shows after that payment must therefore come from the answer to the payment
  // itself.
  server.answers["GET /patients/p1/invoices"] = () => (stored.size > 1 ? slow.promise.then(read) : read());
  await button("Record a payment").click();
  // The amount proposed by now is the 60,000 that is left, so saving it unchanged settles the
  // invoice.
  await save.click();
  await isSaid("Settled in full");
  await expect.poll(badge).toEqual([]);
  slow.resolve();
  expect(page.getByRole("button", { name: "Print receipt" }).elements()).toHaveLength(2);
});

test("whoever reloads is asked about a typed sum, and not about a method that was only chosen", async () => {
  await open();
  await button("Record a payment").click();
  await button("Card").click();
  // Choosing a method is quickly done again, so it doesn't count as a loss. Only the typed sum
  // does.
  expect(findLosses()).toEqual([]);
  await amount.fill("40");
  expect(findLosses()).toHaveLength(1);
});

test("an unchanged entry is the same payment however often it is sent, and a changed one is another", async () => {
  // Each try is sent again by itself before people are told.
  const answers = [500, 500, 500, 500];
  server.answers[PAY] = (sent) => {
    // The payment is stored before the failure is answered, so the clinic has it while the page
    // can't know.
    const answer = store(sent);
    const status = answers.shift();
    return status ? Response.json({}, { status }) : answer;
  };
  await open();
  await button("Record a payment").click();
  await save.click();
  await expect.element(fault).toMatchTextContent("it is saved only once");
  // Another method makes another entry, which needs a new reference.
  await button("Transfer").click();
  await save.click();
  // The clinic has the first one.
  await expect.element(fault).toMatchTextContent("nothing is owed on this invoice any more");
  // The first save after the change was stopped by the warning and sent nothing. This one goes out
  // in spite of it.
  await save.click();
  await expect.element(fault).toMatchTextContent("it is saved only once");
  // Back to cash, the entry equals the first again and must take up its reference. The clinic then
  // holds two payments of 100,000 for a bill of 100,000, hence the credit of 100,000 at the end.
  await button("Cash").click();
  await save.click();
  // The clinic has both, and nobody could know.
  await isSaid(/Your earlier try may have been recorded too/);
  // Places one, three and five of the requests: the first entry, the changed one, and the first
  // once more. The skipped places are the automatic repeats.
  const [first, , other, , again] = writes().map((sent) => bodyOf(sent).clientRef);
  expect(again).toBe(first);
  expect(other).not.toBe(first);
  await expect.poll(sums).toContain("Credit to patient100,000 IQD");
});

test.each([
  ["payment", "25", "25,000 IQD", 25_000],
  ["payment", "٢٥", "25 IQD", 25],
  ["refund", "25", "25,000 IQD", 25_000],
] as const)("a %s of %s is asked about, and one press records %s", async (kind, typed, answer, amountIqd) => {
  // With 40,000 paid of 100,000, both 25 and 25,000 fit what is owed and what can be refunded, so
  // the question is the one thing that holds the entry back.
  stored.set("before", paid("a", 40_000));
  await open();
  await button(kind === "refund" ? "Refund" : "Record a payment").click();
  await amount.fill(typed);
  // The second Enter stands for a hasty press that arrives as the question appears. The focus is
  // on the question itself and not on one of its answers, so Enter chooses nothing.
  await userEvent.keyboard("{Enter}{Enter}");
  await expect.element(page.getByRole("alertdialog", { name: "25,000 or 25 dinars?" })).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  expect(writes()).toEqual([]);
  await button(answer).click();
  await isSaid(/(Payment|Refund) recorded/);
  expect(writes().map((sent) => bodyOf(sent).amountIqd)).toEqual([amountIqd]);
});

test("whoever types the amount anew instead of answering isn't interrupted", async () => {
  await open();
  await button("Record a payment").click();
  await amount.fill("25");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("alertdialog")).toHaveFocus();
  // Going back to the field drops the question. The new digits have to replace the old 25, since
  // added to it they would make another sum.
  await amount.click();
  await userEvent.keyboard("25000{Enter}");
  await isSaid("Payment recorded.");
  expect(writes().map((sent) => bodyOf(sent).amountIqd)).toEqual([25_000]);
});

test("25 for a charge that is still on its way isn't taken without a word", async () => {
  stored.set("before", paid("a", 100_000));
  await open();
  // This invoice is paid in full, so its panel starts folded and has to be opened first.
  await page.getByRole("button", { name: "Payments & receipts" }).click();
  await button("Record a payment").click();
  // The bill grows by 25,000 after the dialog has opened, and nothing tells the page. The look at
  // the clinic before saving has to find it.
  server.answers["GET /patients/p1/invoices"] = () =>
    Response.json({ invoices: [invoice("v1", 125_000, [...stored.values()])] });
  await amount.fill("25");
  await save.click();
  await expect.element(fault).toMatchTextContent("by now 25,000 IQD is owed on this invoice");
  await expect.poll(sums).toContain("Remaining25,000 IQD");
  // The changed debt has been told, so this save gets as far as the question whether 25 means
  // 25,000.
  await save.click();
  await button("25,000 IQD").click();
  await isSaid("Payment recorded.");
  expect(writes().map((sent) => bodyOf(sent).amountIqd)).toEqual([25_000]);
});

test("more than is owed says how much of it will be the patient's credit", async () => {
  await open();
  await button("Record a payment").click();
  // Typed as 120,000 against 100,000 owed, so 20,000 is too much. The exact sum takes the sentence
  // away again.
  await amount.fill("١٢٠٬٠٠٠");
  await isSaid("20,000 IQD will be the patient’s credit");
  await amount.fill("100000");
  await expect.element(page.getByText(/will be the patient’s credit/)).not.toBeInTheDocument();
});

test("whoever pays a round sum for two invoices at the first reads what is owed on the other", async () => {
  // The third invoice has 20,000 too much on it. That must not be taken off the debt of the
  // second, so the text still names the full 50,000.
  const invoices = [
    invoice("v1", 100_000),
    invoice("v2", 50_000),
    invoice("v3", 10_000, [paid("a", 30_000)]),
  ];
  server.answers["GET /patients/p1/invoices"] = () => Response.json({ invoices });
  await page.viewport(1280, 800);
  await open();
  await button("Record a payment").click();
  await expect.element(save).toBeVisible();
  // The height of the form shows whether the sentence pushes the fields and buttons about when it
  // appears.
  const height = () => page.getByRole("dialog").getByRole("heading").element().closest("form")?.offsetHeight;
  const before = height();
  await amount.fill("150000");
  await isSaid(
    "50,000 IQD will be the patient’s credit. They owe 50,000 IQD on other invoices: record the rest there.",
  );
  // Nothing has moved away from whoever goes on to the next field, or to the button.
  expect(height()).toBe(before);
});

test("a refund says what the patient will owe, unless it only gives back what was too much or the bill is lowered too", async () => {
  const owes = (sum: string) => `Unless the bill is lowered too, the patient will owe ${sum} IQD`;
  const said = () => textsOf("data-inv-payment-debt").join();
  // With 50,000 paid on a bill of 44,500, the first 5,500 of a refund only give back what was too
  // much.
  let totalIqd = 44_500;
  stored.set("before", paid("a", 50_000));
  server.answers["GET /patients/p1/invoices"] = () =>
    Response.json({ invoices: [invoice("v1", totalIqd, [...stored.values()])] });
  server.answers[PAY] = (sent) => {
    store(sent);
    return Response.json({}, { status: 500 });
  };
  await open();
  await button("Refund").click();
  await isSaid(owes("44,500"));
  const height = () => page.getByRole("dialog").getByRole("heading").element().closest("form")?.offsetHeight;
  const before = height();
  // A refund of 5,501 leaves a debt of 1. An empty amount, 5,500 and more than was paid say
  // nothing. After 30,000 given back, 20,000 stays paid, so 24,500 is owed.
  for (const [typed, sum] of [
    ["", null],
    ["5500", null],
    ["٥٬٥٠١", "1"],
    ["50001", null],
    ["30000", "24,500"],
  ] as const) {
    await amount.fill(typed);
    await expect.poll(said).toBe(sum ? owes(sum) : "");
    expect(height()).toBe(before);
  }
  // The bill is lowered while the dialog is open. Of 30,000 the remaining 20,000 covers all but
  // 10,000, and the sentence has to follow without a new entry.
  totalIqd = 30_000;
  notifyLedgerChanged("p1");
  await expect.poll(said).toBe(owes("10,000"));
  // The clinic has the refund, but its answer was lost.
  await button("Save refund").click();
  await expect.poll(sums).toContain("Remaining10,000 IQD");
  // The refund is in the sums by now, although its answer was lost. The sentence must not take it
  // off a second time.
  expect(said()).toBe(owes("10,000"));
});

test("a refund of everything whose answer was lost can be sent again; more than was paid is never sent", async () => {
  stored.set("before", paid("a", 40_000));
  server.answers[PAY] = (sent) => {
    const answer = store(sent);
    // The first two requests, the try and its automatic repeat, are stored but answered with a
    // failure. The third gets through.
    return writes().length > 2 ? answer : Response.json({}, { status: 500 });
  };
  await open();
  await button("Refund").click();
  await expect.element(amount).toHaveValue("40000");
  await amount.fill("40001");
  await button("Save refund").click();
  await expect.element(fault).toMatchTextContent("A refund cannot exceed what has been paid to date.");
  // One dinar too much is stopped in the dialog, before a request is made.
  expect(writes()).toEqual([]);
  await amount.fill("40000");
  await button("Save refund").click();
  await expect.element(fault).toMatchTextContent("it is saved only once");
  await expect.poll(sums).toContain("Paid0 IQD");
  // The sums already say that nothing is paid, so a fresh refund of 40,000 would be too large.
  // Sent again, it is the same entry and has to pass, and the clinic still holds just the payment
  // and one refund.
  await button("Save refund").click();
  await isSaid("Refund recorded.");
  expect(stored.size).toBe(2);
});

test("when a colleague has refunded the money, the dialog says that none is left", async () => {
  stored.set("before", paid("a", 40_000));
  const words = { messageAr: "…", messageEn: "A refund cannot exceed what has been paid to date" };
  server.answers[PAY] = refuse(409, { error: "…", ...words });
  await open();
  await button("Refund").click();
  await isSaid("Paid to date: 40,000 IQD");
  // The refund is stored behind the page's back, so the dialog still offers 40,000. After the
  // refusal it has to read again and show that nothing is left.
  stored.set("colleague", paid("b", 40_000, "refund"));
  await button("Save refund").click();
  await expect.element(fault).toMatchTextContent(words.messageEn);
  await isSaid("Paid to date: 0 IQD");
});

test("before money is recorded that is no longer owed, the dialog says how much still is", async () => {
  await open();
  await button("Record a payment").click();
  // The dialog has proposed 100,000 already, and no notice is given, so this is found by the look
  // before saving.
  stored.set("colleague", paid("a", 60_000));
  // The pause is there for the second click.
  vi.mocked(setTimeout).mockRestore();
  await save.dblClick();
  await expect.element(fault).toMatchTextContent("by now only 40,000 IQD is owed on this invoice");
  skipPauses();
  expect(writes()).toEqual([]);
  await expect.poll(sums).toContain("Remaining40,000 IQD");
  await amount.fill("40000");
  await save.click();
  await isSaid("Payment recorded.");

  // Somebody who has taken the money all the same saves once more.
  stored.delete("colleague");
  notifyLedgerChanged("p1");
  await expect.poll(sums).toContain("Remaining60,000 IQD");
  await button("Record a payment").click();
  stored.set("colleague", paid("a", 60_000));
  await save.click();
  await expect.element(fault).toMatchTextContent("nothing is owed on this invoice any more");
  // A second save after the warning is taken as meant. With 40,000, 60,000 and again 60,000 paid
  // on 100,000, the credit is 60,000.
  await save.click();
  await expect.poll(sums).toContain("Credit to patient60,000 IQD");
});

test("a part of the money that a colleague has recorded too is asked about, also when the clinic can't be read", async () => {
  await open();
  await button("Record a payment").click();
  await amount.fill("40000");
  stored.set("colleague", paid("a", 40_000));
  // The page learns of the colleague's payment before the reads start to fail. The 40,000 typed
  // would still fit into the 60,000 that is left, so the warning comes from the drop in the debt
  // and not from paying too much.
  notifyLedgerChanged("p1");
  await expect.poll(sums).toContain("Remaining60,000 IQD");
  server.answers["GET /patients/p1/invoices"] = refuse(500);
  await save.click();
  await expect.element(fault).toMatchTextContent("A colleague may have recorded this money already");
  expect(writes()).toEqual([]);
});

test("somebody who pays all is told when a charge has been added meanwhile", async () => {
  await open();
  await button("Record a payment").click();
  // The proposed 100,000 was meant to pay everything, which it no longer does.
  server.answers["GET /patients/p1/invoices"] = () => Response.json({ invoices: [invoice("v1", 125_000)] });
  await save.click();
  await expect.element(fault).toMatchTextContent("by now 125,000 IQD is owed on this invoice");
  expect(writes()).toEqual([]);
  // A part of the debt was typed on purpose, so it is recorded without another word.
  await amount.fill("50000");
  await save.click();
  await isSaid("Payment recorded.");
});

test("a charge that is still on its way when the dialog opens is in the amount, unless somebody has typed one", async () => {
  await open();
  // In the first round nobody has typed, so the amount follows the bill to 130,000. In the second
  // the typed 50000 stays, although the bill rises to 150,000.
  for (const [typed, total, shown] of [
    ["", 130_000, "130000"],
    ["50000", 150_000, "50000"],
  ] as const) {
    const charge = Promise.withResolvers<void>();
    // Marks the charge as being written for as long as its promise is open, so the dialog opens
    // while it is still on its way.
    const saved = asUnderWay(() => charge.promise);
    await button("Record a payment").click();
    if (typed) await amount.fill(typed);
    server.answers["GET /patients/p1/invoices"] = () => Response.json({ invoices: [invoice("v1", total)] });
    charge.resolve();
    await saved;
    notifyLedgerChanged("p1");
    await expect.poll(sums).toContain(`Remaining${fmtIqd(total, false)}`);
    await expect.element(amount).toHaveValue(shown);
    await button("Close").click();
  }
});

test("a payment is kept on the device when the session ends while the dialog looks what is owed", async () => {
  // The session can't be won back: recovery drops what was held and reports it as dead.
  setShellSessionRecovery(async () => {
    dropHeldSession(documentCookies);
    return "dead";
  });
  const leave = vi.fn();
  setShellNavigate(leave);
  // The recovery is shared by the whole page, so it is taken out again for the tests that follow.
  onTestFinished(() => setShellSessionRecovery(null));
  await open();
  await button("Record a payment").click();
  // Both the look before saving and the payment itself are turned away, so the payment can survive
  // only in the queue on the device.
  server.answers["GET /patients/p1/invoices"] = refuse(401);
  server.answers[PAY] = refuse(401);
  await save.click();
  // Sooner than the look would be given up.
  await expect.poll(() => queueCount(scope), { timeout: 4000 }).toBe(1);
  await expect.poll(() => leave).toHaveBeenCalled();
});

test("a payment that the owner has deleted leaves the list once its receipt can't be found", async () => {
  stored.set("before", paid("a", 40_000));
  await open();
  await expect.element(button("Print receipt")).toBeVisible();
  // Deleted at the clinic without a notice. The failed print is what makes the page read the
  // invoices again.
  stored.clear();
  await button("Print receipt").click();
  await isSaid("This entry could not be found.");
  await expect.poll(badge).toEqual(["Outstanding100,000 IQD"]);
  await expect.poll(sums).toContain("Paid0 IQD");
});

test("a payment that is refused because a colleague has deleted its invoice is told, though the dialog goes too", async () => {
  const words = { messageAr: "…", messageEn: "This invoice is no longer in the patient's file" };
  server.answers[PAY] = () => {
    // The invoice disappears together with the refusal. The next read takes away the panel and its
    // dialog, so the message has to stand outside them and name the payment itself.
    server.answers["GET /patients/p1/invoices"] = () => Response.json({ invoices: [] });
    return Response.json({ error: "…", ...words }, { status: 404 });
  };
  await open();
  await button("Record a payment").click();
  await save.click();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  await isSaid(`Payment 100,000 IQD — ${words.messageEn}`);
});

test("a closed dialog still tells what became of its payment, and closes no other", async () => {
  const slow = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  server.answers[PAY] = async (sent) => {
    // The request is in the log by now, so its place is the count less one. The first is refused
    // and the second stored, each when its own promise is released.
    const place = writes().length - 1;
    await slow[place]?.promise;
    const words = { messageAr: "هذه الفاتورة لم تعد في ملف المريض", messageEn: "…" };
    return place === 0 ? Response.json({ error: "…", ...words }, { status: 404 }) : store(sent);
  };
  await open({ lang: "ar" });
  const close = page.getByRole("dialog").getByRole("button", { name: "إغلاق" });
  const record = async (typed: string) => {
    await button("تسجيل دفعة").click();
    await page.getByRole("textbox", { name: "المبلغ (دينار)" }).fill(typed);
    await button("حفظ الدفعة").click();
    await close.click();
  };
  await record("25000");
  // A second dialog is open when the first payment is refused. The refusal has to be told with its
  // amount, as this dialog is about another payment, and the dialog has to stay.
  await button("تسجيل دفعة").click();
  slow[0]?.resolve();
  await isSaid("دفعة ٢٥٬٠٠٠ د.ع — هذه الفاتورة لم تعد في ملف المريض");
  await expect.element(page.getByRole("dialog")).toBeVisible();
  await closeFailure();
  await close.click();
  await record("30000");
  slow[1]?.resolve();
  await isSaid("سُجّلت الدفعة.");
  // Only the 30,000 was recorded, so 70,000 of 100,000 is left.
  await expect.poll(badge).toEqual(["المتبقي٧٠٬٠٠٠ د.ع"]);
});

test("a payment without a clear answer whose dialog was closed is to be looked for, not entered again", async () => {
  await open();
  await button("Record a payment").click();
  // Saving waits for the look at the invoices, so the dialog can be closed before the payment is
  // even sent.
  const answerInvoices = holdInvoices();
  server.answers[PAY] = refuse(500);
  await save.click();
  await page.getByRole("dialog").getByRole("button", { name: "Close" }).click();
  answerInvoices();
  await isSaid(/Check whether it is there before you enter it again/);
});

test("somebody who closes a slow dialog and pays again in a new one is told that the money is recorded", async () => {
  await open();
  await button("Record a payment").click();
  // Both saves wait for the same held reads. Once these are released, one payment goes out, and
  // the second dialog has to find the debt paid and send nothing.
  const answerInvoices = holdInvoices();
  await save.click();
  await page.getByRole("dialog").getByRole("button", { name: "Close" }).click();
  await button("Record a payment").click();
  await save.click();
  answerInvoices();
  await expect.element(fault).toMatchTextContent("nothing is owed on this invoice any more");
  expect(writes()).toHaveLength(1);
});

test("a payment that waits for the network counts, and can't be printed or deleted yet", async () => {
  stored.set("before", paid("a", 10_000));
  // The owner's session is what brings out the menu, so that its absence on the waiting entry
  // means something.
  await open({ session: { isSuperAdmin: true } });
  await isSaid("09/03/2026 · 23:30");
  await expect.poll(badge).toEqual(["Outstanding90,000 IQD"]);
  cutNetwork();
  await button("Record a payment").click();
  await amount.fill("40000");
  await save.click();
  await isSaid("Waiting to sync");
  await expect.poll(sums).toContain("Remaining50,000 IQD");
  await expect.poll(badge).toEqual(["Outstanding50,000 IQD"]);
  const receipts = page.getByRole("button", { name: "Print receipt" });
  // The waiting payment is the newest and stands first. The older one below it is known to the
  // clinic and can be printed.
  await expect.element(receipts.first()).toBeDisabled();
  await expect.element(receipts.last()).toBeEnabled();
  expect(button("More").elements()).toHaveLength(1);
  await restoreNetwork();
  // Once the network is back and the payment has been sent, it is an entry like the other and gets
  // a menu too.
  await expect.poll(() => button("More").elements()).toHaveLength(2);
});

/** Reads of the patient's invoices wait until the returned function is called. */
function holdInvoices(): () => void {
  // The answer in use is kept and runs after the release, so it shows what is stored by then and
  // not what was there when the read began.
  const read = server.answers["GET /patients/p1/invoices"] as () => Response;
  const slow = Promise.withResolvers<void>();
  server.answers["GET /patients/p1/invoices"] = () => slow.promise.then(read);
  return slow.resolve;
}

/**
 * Goes through the steps of the menu: open it, ask to delete, confirm. It needs a single entry on
 * the page, since the buttons are found by name.
 */
async function deleteEntry(): Promise<void> {
  await button("More").click();
  await button("Delete entry").click();
  await button("Confirm delete").click();
}

test("only the owner deletes an entry, after a question; a refusal or a lost answer is told as such", async () => {
  stored.set("before", paid("a", 40_000));
  const DELETE = "DELETE /patients/p1/invoices/v1/payments?paymentId=a";
  server.answers[DELETE] = refuse(409, { error: "…", messageAr: "…", messageEn: "Delete the refund first" });
  const view = await open();
  await expect.poll(badge).toEqual(["Outstanding60,000 IQD"]);
  // Without the owner's session the entry has no menu at all.
  expect(button("More").elements()).toEqual([]);
  await view.unmount();

  await open({ session: { isSuperAdmin: true } });
  await deleteEntry();
  await isSaid("Could not delete the entry. Delete the refund first");
  await closeFailure();
  // The entry is gone, but the answer doesn't confirm it. The page has to say so and read again,
  // which leaves an empty list.
  server.answers[DELETE] = () => {
    stored.clear();
    return Response.json({}, { status: 502 });
  };
  await deleteEntry();
  await isSaid(/The clinic hasn’t confirmed the deletion/);
  await isSaid("No payments recorded on this invoice.");
  await closeFailure();
  // The new payment takes the same id, so the address of the deletion stays the same.
  stored.set("another", paid("a", 30_000));
  notifyLedgerChanged("p1");
  server.answers[DELETE] = () => {
    stored.clear();
    return Response.json({ ok: true });
  };
  await deleteEntry();
  await isSaid("Entry deleted.");
  // The button that had it is gone.
  await expect.element(button("Record a payment")).toHaveFocus();
  await isSaid("No payments recorded on this invoice.");
  await expect.poll(badge).toEqual(["Outstanding100,000 IQD"]);
});

test("among many visits the newest unsettled one is unfolded, and the others say how they stand", async () => {
  // One invoice that costs nothing, one unpaid, one with 60,000 left, one settled and one with
  // 10,000 too much. The visit "absent" has no invoice and adds no panel.
  const invoices = [
    ...[invoice("new", 0), invoice("due", 50_000), invoice("old", 100_000, [paid("a", 40_000)])],
    ...[invoice("settled", 40_000, [paid("b", 40_000)]), invoice("credit", 50_000, [paid("c", 60_000)])],
  ];
  server.answers["GET /patients/p1/invoices"] = () => Response.json({ invoices });
  await open({}, [...invoices.map(({ visitId }) => visitId), "absent"]);
  await expect
    .poll(() => textsOf("aria-expanded"))
    .toEqual([
      ...["Payments & receipts Invoice #000007", "Payments & receipts Invoice #000007"],
      "Payments & receipts Invoice #000007Remaining 60,000 IQD",
      "Payments & receipts Invoice #000007 Settled in full",
      "Payments & receipts Invoice #000007Credit to patient 10,000 IQD",
    ]);
  expect(sums()).toEqual(["Total50,000 IQD", "Paid0 IQD", "Remaining50,000 IQD"]);
  await expect.element(button("Refund")).toBeDisabled();
  // The credit of one invoice pays nothing of another.
  await expect.poll(badge).toEqual(["Outstanding110,000 IQD"]);
  expect(credit()).toEqual(["Credit to patient10,000 IQD"]);
});

test("whoever takes a payment sees the credit that the patient has from other visits", async () => {
  // 200,250 paid on 100,000 leaves a credit of 100,250 on the other visit, while the payment is
  // being taken for v1.
  const overpaid = invoice("v2", 100_000, [paid("a", 200_250)]);
  const invoices = [invoice("v1", 100_000), overpaid];
  server.answers["GET /patients/p1/invoices"] = () => Response.json({ invoices });
  await open();
  await button("Record a payment").click();
  const inDialog = page.getByRole("dialog").getByRole("img", { name: "Credit to patient: 100,250 IQD" });
  await expect.element(inDialog).toBeVisible();
  await button("Close").click();

  // Somebody who owes nothing may have credit all the same.
  invoices.shift();
  notifyLedgerChanged("p1");
  await expect.poll(badge).toEqual([]);
  expect(credit()).toEqual(["Credit to patient100,250 IQD"]);
});

test("payments and debts that can't be read are not told as none, and can be asked for again", async () => {
  // The working answer is kept to put it back before the retry.
  const read = server.answers["GET /patients/p1/invoices"];
  server.answers["GET /patients/p1/invoices"] = refuse(500);
  await open();
  await isSaid("Could not read this invoice’s payments.");
  await isSaid("The bill could not be read yet");
  Object.assign(server.answers, { "GET /patients/p1/invoices": read });
  // One press has to bring back both the panel and the badge, although each has told its own
  // failure.
  await button("Retry").click();
  await expect.poll(badge).toEqual(["Outstanding100,000 IQD"]);
  await isSaid("No payments recorded on this invoice.");
});

test.each([
  ["en", "1,234,500 IQD", "ltr"],
  ["ar", "١٬٢٣٤٬٥٠٠ د.ع", "rtl"],
] as const)("an amount in %s keeps its order in any text, and its line", async (lang, text, dir) => {
  const money = <Money parts={fmtIqdParts(1_234_500, lang === "ar")} />;
  // The paragraph is far narrower than the amount, so any place where the text could break would
  // show.
  await renderStaff(<p style={{ width: 20 }}>{money}</p>);
  const shown = document.querySelector("p > span") as HTMLElement;
  expect([shown.textContent, shown.dir, getComputedStyle(shown).unicodeBidi]).toEqual([text, dir, "isolate"]);
  // An inline element that wraps has one rectangle for each line, so a single one means that the
  // amount stayed whole.
  expect(shown.getClientRects()).toHaveLength(1);
});

test("a change of one patient's ledger has only their invoices read again", async () => {
  await renderStaff(
    [<PatientBalanceBadge key="1" patientId="p1" />, <PatientBalanceBadge key="2" patientId="p10" />],
    {
      db: getClinicData(),
    },
  );
  await expect.poll(badge).toHaveLength(1);
  // The log is emptied after the first reads, so what it holds later was caused by the notice.
  server.log.length = 0;
  notifyLedgerChanged("p1");
  await expect.poll(() => server.log.map(pathOf)).toEqual(["GET /patients/p1/invoices"]);
});

test("a badge never shows what the patient before owed", async () => {
  const view = await renderStaff(<PatientBalanceBadge patientId="p1" />, { db: getClinicData() });
  await expect.poll(badge).toEqual(["Outstanding100,000 IQD"]);
  // The second patient's read gets no answer, so the badge has nothing of its own to show.
  server.answers["GET /patients/p2/invoices"] = noAnswer;
  await view.show(<PatientBalanceBadge patientId="p2" />);
  // Checked at once, without waiting, because a debt shown for just a moment would already be the
  // wrong patient's.
  expect(badge()).toEqual([]);
});
