/*
 * Runs the export button in a real browser with scripted answers in place of the clinic. Each test
 * opens the dialog through `openDialog`, which returns the log of requests, and then compares that
 * log, the caught downloads and what the dialog shows. Together they cover the order and keeping
 * of the chosen sections, the locked dialog during a request, and the ways in which an export ends
 * without a file.
 */
import { afterEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { type DesktopOptions, installDesktop } from "../../../../../doubles/desktop.ts";
import { catchDownloads } from "../../../../../doubles/downloads.ts";
import { scriptFetch, status } from "../../../../data/requests/fetch-fixture.ts";
import { renderStaff } from "../../../workspace/staff-fixture.tsx";
import { ProfileDocxExportButton } from "./ProfileDocxExportButton.tsx";
import "../../../../shell/boot/global.css";

const FAILED = "Could not create the file. Try again.";
const READY = "Word file ready.";

const trigger = page.getByTitle("Export profile (Word)");
const dialog = page.getByRole("dialog", { name: "Export patient profile" });
/**
 * Searches inside the dialog only, since the trigger lies outside it.
 */
const button = (name: string) => dialog.getByRole("button", { name, exact: true });
const generate = button("Generate file");
const box = (name: string) => dialog.getByRole("checkbox", { name });

const downloads = catchDownloads();

// Takes away the marks of the desktop app, so that a case that installs it doesn't change how
// later tests deliver files.
afterEach(() => {
  delete document.documentElement.dataset.shell;
  delete window.TavrinDesktop;
});

/**
 * Without a `content-disposition` header the download takes the fallback name.
 */
const file = (headers: HeadersInit = {}) => new Response("PK", { headers });

/**
 * The answers are scripted before anything is drawn. The space in the id "p 1" shows whether the
 * address is encoded: it has to arrive as "p%201".
 */
async function openDialog(answer: () => Response | Promise<Response>) {
  const log = scriptFetch(answer);
  await renderStaff(<ProfileDocxExportButton patientId="p 1" />);
  await trigger.click();
  return log;
}

test("the ticked sections are asked for in their order, whatever order they were ticked in", async () => {
  const log = await openDialog(() =>
    file({ "content-disposition": 'attachment; filename="Profile Ali.docx"' }),
  );
  // A checkbox has no text of its own, so the name is taken from the label around it.
  const ticked = () =>
    dialog
      .getByRole("checkbox", { checked: true })
      .elements()
      .map((element) => element.closest("label")?.textContent);
  await expect.element(box("Media album")).not.toBeChecked();
  // Everything but the media album is ticked at first.
  expect(ticked()).toHaveLength(8);
  await button("Select all").click();
  await expect.element(button("Select all")).toBeDisabled();
  await button("Clear").click();
  await expect.element(generate).toBeDisabled();
  // By keyboard, because the test's pointer waits until a button can be pressed.
  (generate.element() as HTMLElement).focus();
  // With nothing ticked the button is only marked with `aria-disabled`, so a key press still
  // reaches it and brings the reason.
  await userEvent.keyboard("{Enter}");
  await expect.element(dialog.getByRole("alert")).toMatchTextContent("Pick at least one section.");
  expect(log).toEqual([]);
  // Measured while the message is showing. After the ticks it is no longer found as an alert, but
  // its space remains, so the box hasn't moved.
  const place = () => box("Visits").element().getBoundingClientRect().top;
  const before = place();
  for (const name of ["Media album", "Visits", "Baseline history"]) await box(name).click();
  expect(dialog.getByRole("alert").elements()).toEqual([]);
  expect(place()).toBe(before);
  await generate.click();
  await expect.element(page.getByText(READY)).toBeVisible();
  expect(dialog.elements()).toEqual([]);
  expect(downloads).toEqual(["Profile Ali.docx"]);
  // Ticked as media, visits, baseline; sent as baseline, visits, media.
  expect(log.map(({ method, url, init }) => [method, url, JSON.parse(String(init?.body))])).toEqual([
    [
      "POST",
      "/api/staff/patients/p%201/profile-docx",
      { sections: ["baseline", "visits", "media"], lang: "en" },
    ],
  ]);

  // The choice outlives the closed dialog.
  await trigger.click();
  await expect.element(box("Visits")).toBeChecked();
  expect(ticked()).toEqual(["Baseline history & examination", "Visits", "Media album"]);
});

test("while the file is being prepared, nothing closes the dialog", async () => {
  const waiting = Promise.withResolvers<Response>();
  await openDialog(() => waiting.promise);
  await generate.click();
  await expect.element(button("Preparing…")).toBeDisabled();
  // There are several: the cross in the header carries the same name as the button in the foot.
  for (const close of button("Cancel").all()) await expect.element(close).toBeDisabled();
  await userEvent.keyboard("{Escape}");
  // A press near the corner of the page, outside the dialog's content.
  document.elementFromPoint(2, 2)?.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
  await expect.element(dialog).toBeVisible();
  waiting.resolve(file());
  await expect.element(dialog).not.toBeInTheDocument();
  expect(downloads).toEqual(["patient-profile.docx"]);
});

/**
 * `told` is `null` when the person ended it themselves and no message is due.
 */
type Case = {
  what: string;
  answer: () => Response | Promise<Response>;
  desktop?: DesktopOptions["answers"];
  told: string | null;
};

const chooser = "plugin:dialog|open";

test.each<Case>([
  { what: "a refusal", answer: () => status(500), told: FAILED },
  { what: "no answer", answer: () => Promise.reject(new TypeError("Failed to fetch")), told: FAILED },
  { what: "a closed folder chooser", answer: file, desktop: { [chooser]: { gives: null } }, told: null },
  {
    what: "a full disk",
    answer: file,
    desktop: { [chooser]: { gives: "D:\\" }, t7_save_file: { fails: "disk full" } },
    told: "Could not save the file",
  },
])("after $what the dialog stays open with what was chosen", async ({ answer, desktop, told }) => {
  if (desktop) installDesktop({ answers: desktop });
  await openDialog(answer);
  await box("Visits").click();
  await generate.click();
  // Waits for the end of the attempt; the checks for absence below would mean nothing before it.
  await expect.element(generate).toBeEnabled();
  if (told) await expect.element(dialog.getByRole("alert")).toMatchTextContent(told);
  else expect(dialog.getByRole("alert").elements()).toEqual([]);
  // "Visits" was ticked at first, so finding it unticked proves that the choice was kept.
  await expect.element(box("Visits")).not.toBeChecked();
  expect(page.getByText(READY).elements()).toEqual([]);
  expect(downloads).toEqual([]);
});
