/*
 * Runs the buttons in a real browser against a scripted fetch and checks what the person ends up
 * with: the name of the file, the texts on the screen, and whether the buttons work again. The
 * answer of the clinic is given to scriptFetch before the press, and installDesktop adds the
 * answers of the desktop shell where a case needs them. Files given by the browser collect in one
 * shared list, which the tests compare as a whole.
 */
import { afterEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { type DesktopOptions, installDesktop } from "../../../../../doubles/desktop.ts";
import { catchDownloads } from "../../../../../doubles/downloads.ts";
import { type Sent, scriptFetch, status } from "../../../../data/requests/fetch-fixture.ts";
import { renderStaff } from "../../../workspace/staff-fixture.tsx";
import { DocumentButtons } from "./DocumentButtons.tsx";

const FELL_BACK =
  "Your invoice template could not be applied to this invoice — the standard layout was used.";
const NOT_SAVED = "Not saved — check your connection and try again";
const NO_FILE = "Could not save the file";

const pdf = page.getByRole("button", { name: "PDF" });
const word = page.getByRole("button", { name: "Word" });

/**
 * Shared by the tests in this file. They compare the whole list, so a file given twice fails them
 * just as a missing one does.
 */
const downloads = catchDownloads();

// A case that ran in the desktop shell must not leave its marks behind, or the next one would not
// save through the browser.
afterEach(() => {
  delete document.documentElement.dataset.shell;
  delete window.TavrinDesktop;
});

const file = (headers: HeadersInit) => new Response("%PDF", { headers });
/**
 * This header is what makes the fallback text appear; the body is the same as for any other file.
 */
const otherLayout = () => file({ "x-invoice-doc-source": "template-fallback" });

/**
 * The space in the patient's id is there on purpose: the first test expects it as %20 in the
 * address.
 */
const buttons = (given: { isAvailable?: boolean; prepare?: () => boolean } = {}) => (
  <DocumentButtons patientId="p 1" visitId="v1" isAvailable prepare={() => true} {...given} />
);

test("one file at a time is prepared, and given under the name that the clinic sent", async () => {
  // Held open so that the busy state lasts until the test has looked at both buttons.
  const waiting = Promise.withResolvers<Response>();
  const log = scriptFetch(() => waiting.promise);
  await renderStaff(buttons(), { lang: "ar" });
  await pdf.click();
  // The busy button has another name, so the `pdf` locator finds it again only after its label has
  // come back.
  await expect.element(page.getByRole("button", { name: "جارٍ التجهيز…" })).toBeDisabled();
  await expect.element(word).toBeDisabled();
  waiting.resolve(file({ "content-disposition": 'attachment; filename="Invoice 000007 Sara.pdf"' }));
  await expect.element(pdf).toBeEnabled();
  expect(downloads).toEqual(["Invoice 000007 Sara.pdf"]);
  // Exactly one POST without a body; the language of the screen travels in the query.
  expect(log.map(({ method, url, init }: Sent) => [method, url, init?.body])).toEqual([
    ["POST", "/api/staff/patients/p%201/invoices/v1/pdf?lang=ar", undefined],
  ]);
});

const chooser = "plugin:dialog|open";

type Case = {
  what: string;
  answer: () => Response | Promise<Response>;
  desktop?: DesktopOptions["answers"];
  told: string[];
  saved?: string[];
};

// Each case presses Word, hence the fallback name invoice.docx. With the folder chooser closed
// nothing is told, although the clinic did use the other layout: there is no file that the text
// could be about.
test.each<Case>([
  { what: "a file without a name", answer: () => file({}), saved: ["invoice.docx"], told: [] },
  {
    what: "a template that could not be used",
    answer: otherLayout,
    saved: ["invoice.docx"],
    told: [FELL_BACK],
  },
  { what: "a refusal", answer: () => status(403), told: [NOT_SAVED] },
  { what: "no answer", answer: () => Promise.reject(new TypeError("Failed to fetch")), told: [NOT_SAVED] },
  {
    what: "a closed folder chooser",
    answer: otherLayout,
    desktop: { [chooser]: { gives: null } },
    told: [],
  },
  {
    what: "a full disk",
    answer: otherLayout,
    desktop: { [chooser]: { gives: "D:\\" }, t7_save_file: { fails: "disk full" } },
    told: [NO_FILE],
  },
])("after $what the person is told what they need to know, and can try again", async (given) => {
  scriptFetch(given.answer);
  if (given.desktop) installDesktop({ answers: given.desktop });
  await renderStaff(buttons());
  await word.click();
  // Enabled again means that the download has ended, so texts that are missing now are not merely
  // late.
  await expect.element(word).toBeEnabled();
  for (const text of given.told) await expect.element(page.getByText(text)).toBeVisible();
  // Looks for the texts that must not appear too, and for one that is shown twice.
  for (const text of [FELL_BACK, NOT_SAVED, NO_FILE]) {
    expect(page.getByText(text).elements()).toHaveLength(given.told.includes(text) ? 1 : 0);
  }
  expect(downloads).toEqual(given.saved ?? []);
});

test("nothing is asked for an invoice without a number, or while its paper isn't ready", async () => {
  const log = scriptFetch(() => file({}));
  const view = await renderStaff(buttons({ isAvailable: false }));
  for (const button of [pdf, word]) {
    await expect.element(button).toBeDisabled();
    await expect.element(button).toHaveAttribute("title", "This invoice has no items yet.");
  }
  // Here the button can be pressed, since `buttons` makes the invoice available by default; it is
  // `prepare` that stops the request.
  await view.show(buttons({ prepare: () => false }));
  await word.click();
  await expect.element(word).toBeEnabled();
  expect(log).toEqual([]);
});
