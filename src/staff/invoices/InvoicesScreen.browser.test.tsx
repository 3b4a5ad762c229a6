/*
 * Runs the invoices screen in a real browser against a fake server whose answers are keyed by
 * method and address. The setup answers the month's list and the one patient's invoices; a test
 * then swaps an answer, often while the dialog is open, and triggers another read by a ledger
 * notice, a return to the page, a print or a retry. Because list and dialog read different
 * addresses, a test can let one of them fail or change while the other stays as it was. The keys
 * must match the requested address exactly, including the order of its parameters.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { getClinicData } from "../../data/clinic-data/clinic-data.ts";
import {
  cutNetwork,
  noAnswer,
  openPage,
  pathOf,
  refuse,
  restoreNetwork,
  server,
} from "../../data/offline/clinic-fixture.ts";
import { forgetPageMemory } from "../../data/page-memory.ts";
import type { ClinicInvoiceRow, Invoice } from "../../data/records/billing.ts";
import { DEFAULT_CLINIC_TZ, todayKeyInTz } from "../../data/tables/clinic-days.ts";
import { comeBack } from "../../kit/come-back-fixture.ts";
import { notifyLedgerChanged } from "../staff-kit/ledger/notify-ledger-changed.ts";
import { renderStaff } from "../workspace/staff-fixture.tsx";
import { InvoiceStatusChip } from "./InvoiceStatusChip.tsx";
import { InvoicesScreen } from "./InvoicesScreen.tsx";

/**
 * Builds an unpaid invoice, so what remains equals the total. Any lineCount above 0 still yields a
 * single line that carries the whole cost: 12 lines of 1250500 become one "Crown" at 1250500.
 */
const invoice = (visitId: string, lineCount: number, totalIqd: number): Invoice => ({
  ...{ visitId, invoiceNo: 7, dateISO: "2026-03-09T07:00:00Z", lineCount, totalIqd, paidIqd: 0 },
  ...{ remainingIqd: totalIqd, payments: [] },
  lines: lineCount ? [{ id: "line", kind: "procedure", name: "Crown", costIqd: totalIqd }] : [],
});
/**
 * One unpaid line: the row shows sums, and the invoice needs attention.
 */
const OWING = invoice("v1", 1, 50_250);
/**
 * A visit without lines: no sums, yet it still counts among those that need attention.
 */
const EMPTY = invoice("v2", 0, 0);

/**
 * Turns a patient's invoice into a row of the list, which carries the patient's name but neither
 * lines nor payments. Every row belongs to p1, so one patient answer serves whichever row is
 * opened.
 */
const listed = ({ lines, payments, ...row }: Invoice, patientName: string): ClinicInvoiceRow => ({
  ...row,
  ...{ patientId: "p1", patientName, patientNameAr: "" },
});

/**
 * The first seven characters of today's key are year and month: 2026-03-09 gives from=2026-03-01.
 * Today is taken in the clinic's default zone, as the machine's own zone could be in another
 * month.
 */
const ofMonth = `GET /invoices?from=${todayKeyInTz(DEFAULT_CLINIC_TZ).slice(0, 7)}-01&limit=200`;
const ofPatient = "GET /patients/p1/invoices";

beforeEach(async () => {
  // Comes before the page opens, so that nothing remembered from the test before takes part in
  // this one.
  forgetPageMemory();
  await openPage();
  const invoices = [listed(OWING, "Sara Ali"), listed(EMPTY, "Huda Salim")];
  // The answer has no patientCount or attentionCount; the test of the tiles adds them where they
  // matter.
  server.answers[ofMonth] = () => Response.json({ invoices, filteredTotalIqd: 50_250, matched: 2 });
  server.answers[ofPatient] = () => Response.json({ invoices: [OWING, EMPTY] });
});

/**
 * getClinicData is called at each opening and not once for the file, because the page is opened
 * anew before every test.
 */
const open = () => renderStaff(<InvoicesScreen />, { db: getClinicData() });
const row = (name: string) => page.getByRole("button", { name });
/**
 * A locator looks for its element at each use, so this constant can stand here before any dialog
 * exists.
 */
const dialog = page.getByRole("dialog");

// The two rows take different paths to the same failure. Sara's invoice has a line, so the lines
// report it and the payments stay silent; Huda's has none, so the payments must report it. In both
// cases exactly one retry button may show.
test.each([
  ["Sara Ali", "Could not load the invoices.", "Try again", "Crown"],
  ["Huda Salim", "Could not read this invoice’s payments.", "Retry", "No payments recorded on this invoice."],
])("the invoice of %s says that it can't be read, and reads again", async (name, fault, retry, found) => {
  const answer = server.answers[ofPatient];
  // Only the patient's invoices are refused. The list has its own address, so the row is there to
  // be pressed.
  server.answers[ofPatient] = refuse(500);
  await open();
  await row(name).click();
  await expect.element(dialog.getByText(fault)).toBeVisible();
  expect(dialog.getByRole("button", { name: retry }).elements()).toHaveLength(1);
  // A failed read must not leave a part of the dialog looking as if it were still loading.
  expect(dialog.element().querySelector("[aria-busy=true]")).toBeNull();
  if (answer) server.answers[ofPatient] = answer;
  await dialog.getByRole("button", { name: retry }).click();
  await expect.element(dialog.getByText(found)).toBeVisible();
});

test("a paid invoice leaves those that need attention, and the focus stays at the list", async () => {
  await open();
  await page.getByRole("button", { name: "Needs attention" }).click();
  await row("Sara Ali").click();
  await expect.element(dialog.getByText("Unpaid")).toBeVisible();
  // Paid in full: 50250 of 50250, which leaves 0.
  const paid: Invoice = { ...OWING, paidIqd: 50_250, remainingIqd: 0 };
  const invoices = [listed(paid, "Sara Ali"), listed(EMPTY, "Huda Salim")];
  server.answers[ofPatient] = () => Response.json({ invoices: [paid, EMPTY] });
  server.answers[ofMonth] = () => Response.json({ invoices, filteredTotalIqd: 50_250, matched: 2 });
  // Both answers are replaced before this notice, because it sets off the new reading; a later
  // swap could come too late.
  notifyLedgerChanged("p1");
  await expect.element(dialog.getByText("Unpaid")).not.toBeInTheDocument();
  await userEvent.keyboard("{Escape}");
  await expect.element(row("Sara Ali")).not.toBeInTheDocument();
  // The row that opened the dialog is gone, so the focus can't return to it. One Tab reaching the
  // next row proves that the focus stayed at the list and didn't fall back to the top of the page.
  await userEvent.tab();
  await expect.element(row("Huda Salim")).toHaveFocus();
});

test("whoever comes back sees what was paid meanwhile, or that nobody knows", async () => {
  await open();
  await expect.element(row("Sara Ali")).toMatchTextContent("Unpaid");
  // Used twice: first the notice has to appear, then it has to go once a read succeeds.
  const old = page.getByText("could not be read again");
  server.answers[ofMonth] = refuse(500);
  comeBack();
  await expect.element(old).toBeVisible();
  // A failed second read keeps the rows of the first; the notice above tells that they may be out
  // of date.
  await expect.element(row("Sara Ali")).toMatchTextContent("Unpaid");

  const paid = { ...OWING, paidIqd: 50_250, remainingIqd: 0 };
  const invoices = [listed(paid, "Sara Ali"), listed(EMPTY, "Huda Salim")];
  server.answers[ofMonth] = () => Response.json({ invoices, filteredTotalIqd: 50_250, matched: 2 });
  comeBack();
  await expect.element(row("Sara Ali")).not.toMatchTextContent("Unpaid");
  await expect.element(old).not.toBeInTheDocument();
});

test("the tiles count all that match, and the clinic is asked for those that need attention", async () => {
  const names = { beyond: "Rana Odeh", settled: "Noor Adil" };
  // Far more than the two rows that are sent, so the tiles can show these numbers only by taking
  // the server's counts.
  const count = { patientCount: 4384, attentionCount: 41 };
  const invoices = [
    listed(OWING, "Sara Ali"),
    listed({ ...OWING, visitId: "v3", paidIqd: 50_250 }, names.settled),
  ];
  const all = { invoices, filteredTotalIqd: 9_000_000, matched: 5000, ...count };
  server.answers[ofMonth] = () => Response.json(all);
  // The same address with the status put before the limit, as the screen asks for it.
  const urgentOfMonth = ofMonth.replace("&limit", "&status=attention&limit");
  const urgent = [listed(OWING, "Sara Ali"), listed({ ...OWING, visitId: "v4" }, names.beyond)];
  const counted = { filteredTotalIqd: 2_060_250, matched: 41, patientCount: 40, attentionCount: 41 };
  server.answers[urgentOfMonth] = () => Response.json({ invoices: urgent, ...counted });
  await open();
  const tile = page.getByRole("button", { name: "Needs attention" });
  await expect.element(tile).toMatchTextContent(/^Needs attention41/);
  await expect.element(page.getByText("5000 invoices · 4384 patients")).toBeVisible();
  // The narrowed list is requested only once the tile is pressed.
  expect(server.log.map(pathOf)).not.toContain(urgentOfMonth);

  await tile.click();
  // This row is in the narrowed answer alone, so it proves that the clinic was asked and the
  // loaded rows weren't merely filtered.
  await expect.element(row(names.beyond)).toBeVisible();
  await expect.element(row(names.settled)).not.toBeInTheDocument();
  await expect.element(page.getByText("41 invoices · 40 patients")).toBeVisible();

  // What is paid leaves the list before it is read again.
  const paid: Invoice = { ...OWING, paidIqd: 50_250, remainingIqd: 0 };
  server.answers[ofPatient] = () => Response.json({ invoices: [paid] });
  // The narrowed list gets no new answer from here on. What changes in it after the dialog closes
  // can come only from the invoice that the dialog hands back.
  server.answers[urgentOfMonth] = noAnswer;
  await row("Sara Ali").click();
  // Has to be awaited before Escape: a dialog that closes before its invoice is read hands back
  // undefined, and the list would stay as it was.
  await expect.element(dialog.getByText("Settled in full")).toBeVisible();
  await userEvent.keyboard("{Escape}");
  await expect.element(row("Sara Ali")).not.toBeInTheDocument();
  await expect.element(row(names.beyond)).toBeVisible();
  // 41 less the one just paid, reckoned without the server.
  await expect.element(tile).toMatchTextContent(/^Needs attention40/);
  await tile.click();
  await expect.element(row(names.settled)).toBeVisible();
});

test("an invoice that a colleague has deleted says so, and leaves the list", async () => {
  await open();
  await row("Sara Ali").click();
  // Without v1 in a successful answer the invoice counts as deleted, not as unread.
  server.answers[ofPatient] = () => Response.json({ invoices: [EMPTY] });
  notifyLedgerChanged("p1");
  await expect.element(dialog.getByText("This invoice no longer exists.")).toBeVisible();
  const invoices = [listed(EMPTY, "Huda Salim")];
  // Set before Escape, since closing a dialog whose invoice is gone makes the screen read the list
  // again.
  server.answers[ofMonth] = () => Response.json({ invoices, filteredTotalIqd: 0, matched: 1 });
  await userEvent.keyboard("{Escape}");
  await expect.element(row("Sara Ali")).not.toBeInTheDocument();
});

// The last value is how often the browser may print: once with the new line, and not at all when
// the invoice is gone.
test.each([
  ["changed", [{ ...OWING, lines: [{ id: "line", kind: "procedure", name: "Bridge", costIqd: 50_250 }] }], 1],
  ["deleted", [EMPTY], 0],
])(
  "an invoice that a colleague has %s since it was opened isn't printed as it was",
  async (_, invoices, times) => {
    // Takes the sheet's text at the moment of printing, which is what would be on the paper; the
    // sheet may look different afterwards.
    const printed: unknown[] = [];
    vi.spyOn(window, "print").mockImplementation(
      () => void printed.push(document.querySelector("[data-paper-sheet]")?.textContent),
    );
    await open();
    await row("Sara Ali").click();
    await expect.element(dialog.getByText("Crown")).toBeVisible();
    // Swapped only after "Crown" shows, so the dialog holds the older invoice when Print is
    // pressed.
    server.answers[ofPatient] = () => Response.json({ invoices });
    // The name changes from Sara to Sarah, which shows that the patient is read again before
    // printing too.
    server.answers["GET /patients/p1"] = () => Response.json({ id: "p1", fullName: "Sarah Ali" });
    const button = dialog.getByRole("button", { name: "Print", exact: true });
    await button.click();
    await expect.element(dialog.getByText("Crown")).not.toBeInTheDocument();
    // Once the button is no longer busy the attempt is over, so an empty list then means that
    // nothing was printed, not that it is still to come.
    await expect.element(button).toHaveAttribute("aria-busy", "false");
    // Array(1) gives one matcher and Array(0) an empty list, so a single comparison covers both
    // cases.
    expect(printed).toEqual(Array(times).fill(expect.stringMatching(/Sarah Ali.*Bridge/)));
  },
);

test("whoever opens a receipt while the invoice is read again doesn't get both on one paper", async () => {
  const print = vi.spyOn(window, "print").mockImplementation(() => {});
  const people = { payer: "Sara", recipient: "Zainab" };
  const payment = { id: "first", kind: "payment", amountIqd: 250, method: "cash", paidAtISO: OWING.dateISO };
  const invoices = [{ ...OWING, payments: [{ ...payment, ...people }] }];
  server.answers[ofPatient] = () => Response.json({ invoices });
  await open();
  await row("Sara Ali").click();
  await expect.element(dialog.getByText("Crown")).toBeVisible();
  // Holds the second read open until the test lets it go, which leaves time to open the receipt in
  // between.
  const late = Promise.withResolvers<void>();
  server.answers[ofPatient] = () => late.promise.then(() => Response.json({ invoices }));
  const button = dialog.getByRole("button", { name: "Print", exact: true });
  await button.click();
  // Keeps the node itself, so that the wait below watches this very button, whatever the locator
  // finds once the receipt is there.
  const pressed = button.element();
  await dialog.getByRole("button", { name: "Print receipt" }).click();
  // The receipt must be on the page before the read ends, or the two wouldn't overlap.
  await expect.poll(() => document.querySelector("[data-receipt-sheet]")).not.toBeNull();
  late.resolve();
  await expect.poll(() => pressed.getAttribute("aria-busy")).toBe("false");
  // The receipt was only opened, and the invoice gives way to it, so neither has been printed.
  expect(print).not.toHaveBeenCalled();
});

test.each(["#000007", "Noor"])(
  "%s finds an invoice of an earlier month, and the chosen period comes back afterwards",
  async (typed) => {
    const invoices = [listed(OWING, "Noor Adil")];
    // Encoding turns #000007 into %23000007; a bare # would start a fragment and cut off the rest
    // of the address. There is no from, as a search covers all periods.
    server.answers[`GET /invoices?q=${encodeURIComponent(typed)}&limit=200`] = () =>
      Response.json({ invoices, filteredTotalIqd: 50_250, matched: 1 });
    await open();
    await page.getByRole("searchbox").fill(typed);
    await expect.element(row("Noor Adil")).toBeVisible();
    await expect.element(page.getByText("Total invoiced · All time")).toBeVisible();
    await expect.element(page.getByRole("button", { name: "This month" })).toBeDisabled();
    // An empty search has to bring back the month, which was never chosen anew.
    await page.getByRole("searchbox").clear();
    await expect.element(row("Huda Salim")).toBeVisible();
    await expect.element(page.getByText("Total invoiced · This month")).toBeVisible();
  },
);

// Two empty lists with different reasons: Noor is found but owes nothing, Noora isn't found at
// all. Each needs a text of its own, or the owner would take a settled patient for a missing one.
test("a patient whose invoices are all paid isn't called unknown while only those that need attention show", async () => {
  const paid = listed({ ...OWING, paidIqd: 50_250, remainingIqd: 0 }, "Noor Adil");
  server.answers["GET /invoices?q=Noor&limit=200"] = () =>
    Response.json({ invoices: [paid], filteredTotalIqd: 50_250, matched: 1 });
  server.answers["GET /invoices?q=Noora&limit=200"] = () =>
    Response.json({ invoices: [], filteredTotalIqd: 0, matched: 0 });
  await open();
  await page.getByRole("button", { name: "Needs attention" }).click();
  await page.getByRole("searchbox").fill("Noor");
  await expect.element(page.getByText("Nothing needs your attention here.")).toBeVisible();
  await page.getByRole("searchbox").fill("Noora");
  await expect.element(page.getByText("No patient matches this search.")).toBeVisible();
});

test("without a network the list says that it is unknown, and is read again", async () => {
  // Cut before the screen opens, so no list has been read that could be shown instead.
  cutNetwork();
  await open();
  await expect.element(page.getByText("This list could not be loaded offline")).toBeVisible();
  // An unread total must not pass for a sum of zero.
  await expect.element(page.getByText("0 IQD")).not.toBeInTheDocument();
  await restoreNetwork();
  await page.getByRole("button", { name: "Try again" }).click();
  await expect.element(row("Sara Ali")).toBeVisible();
});

test("a tablet shows the whole table, and no sums for a visit without lines", async () => {
  await page.viewport(820, 1100);
  const names = ["Maryam Yousif Abdul-Kareem Toma", "Mustafa Qasim Hadi", "Huda Salim"];
  // Long names and a seven-digit total are the widest content to fit; 750250 paid and 500250
  // remaining add up to it.
  const large = invoice("v1", 12, 1_250_500);
  const rows = [
    listed({ ...large, paidIqd: 750_250, remainingIqd: 500_250 }, names[0] as string),
    listed(OWING, names[1] as string),
    listed(EMPTY, names[2] as string),
  ];
  server.answers[ofMonth] = () => Response.json({ invoices: rows, filteredTotalIqd: 0, matched: 3 });
  await open();
  await expect.element(row("Huda Salim")).toBeVisible();
  // The text of the row ends with its status, and no currency before it means that all three money
  // cells are empty.
  expect(row("Huda Salim").element().textContent).toMatch(/No lines$/);
  expect(row("Huda Salim").element().textContent).not.toContain("IQD");
  const table = document.querySelector("[data-inv-scroll]") as HTMLElement;
  // Equal widths mean that the table doesn't scroll sideways at 820 pixels.
  expect(table.scrollWidth).toBe(table.clientWidth);
  // Both widths are rounded to whole pixels, so a difference of 1 doesn't yet count as cut text.
  const cut = [...table.querySelectorAll<HTMLElement>("span")].filter(
    (cell) => cell.scrollWidth > cell.clientWidth + 1,
  );
  // Compares texts and not a count, so a failure names the cells that were cut.
  expect(cut.map((cell) => cell.textContent)).toEqual([]);
});

// Rendered alone, since the chip takes the status straight from its prop.
test("an invoice with a status that this page doesn't know is called invoiced", async () => {
  await renderStaff(<InvoiceStatusChip status="written_off" />);
  await expect.element(page.getByText("Invoiced")).toBeVisible();
});

test("a line of a kind that this page doesn't know is called a procedure", async () => {
  // The cast goes through object because "scan" isn't among the kinds that the type allows.
  const lines = [{ id: "line", kind: "scan", name: "Crown", costIqd: 50_250 }] as object as Invoice["lines"];
  server.answers[ofPatient] = () => Response.json({ invoices: [{ ...OWING, lines }] });
  await open();
  await row("Sara Ali").click();
  await expect
    .element(dialog.getByRole("listitem").filter({ hasText: "Crown" }))
    .toMatchTextContent("Procedure");
});
