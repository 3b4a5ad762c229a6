/*
 * Renders the import card from made-up states of the transfer, without a folder or a platform, and
 * checks which advice and which buttons each one brings. The main divide is whether the owner can
 * go on with this archive or has to choose a folder again. The error texts matter, because the
 * component reads their endings.
 */
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { IDLE_PROGRESS, type TransferProgress } from "../archive/transfer-parts.ts";
import { type ArchiveImport, FolderImport } from "./FolderImport.tsx";

/**
 * Sealed, so that the warning about an unsealed archive stays away.
 */
const ARCHIVE = {
  ...{ jobId: "a", clinicId: "clinic", exportedAt: "2026-03-01T08:00:00.000Z", rows: 2, objects: 1 },
  ...{ totalBytes: 745, folder: "a", directory: "D:\\backups\\a", recoverySealed: true },
};

/**
 * Starts from the idle progress and lays over it only what a case is about. The cast is needed
 * because the mocks aren't the hook's real result.
 */
const card = (archive: ArchiveImport["archive"], progress: Partial<TransferProgress> = {}) => {
  const [start, pause, resume, cancel, putAway] = Array.from({ length: 5 }, () => vi.fn());
  const folder = { archive, stageId: "stage", busy: false, start, pause, resume, cancel, putAway };
  return (
    <FolderImport
      folder={{ ...folder, progress: { ...IDLE_PROGRESS, directory: "a", ...progress } } as ArchiveImport}
      isRestoring={false}
    />
  );
};

const pick = page.getByRole("button", { name: "Choose the archive folder" });
const resume = page.getByRole("button", { name: "Resume" });
const endsOthers = page.getByText(
  "If an import is open in another window or on another device, this one ends it.",
);

test("an import says that it ends another one before it begins, and one that was ended says so", async () => {
  const { show } = await renderStaff(card(null));
  await expect.element(endsOthers).toBeVisible();
  // A running import has its archive and no error, so the card offers no other folder.
  await show(card(ARCHIVE, { phase: "running" }));
  await expect.element(endsOthers).not.toBeInTheDocument();

  // The ending 404 together with an archive means that the stage is gone. Resuming would lead
  // nowhere, so only the choice of a folder remains.
  await show(card(ARCHIVE, { phase: "error", error: "stage state-read: HTTP 404" }));
  await expect.element(page.getByRole("alert")).toMatchTextContent("Another import has ended this one");
  await expect.element(endsOthers).toBeVisible();
  await expect.element(pick).toBeEnabled();
  await expect.element(resume).not.toBeInTheDocument();

  // After a 413 the archive still counts as chosen, so Resume stays.
  await show(card(ARCHIVE, { phase: "error", error: "stage chunk data.ndjson@0: HTTP 413" }));
  await expect.element(page.getByRole("alert")).toMatchTextContent("accepts only smaller uploads");
  await expect.element(resume).toBeVisible();

  // Neither 404 nor 413 ends this error, so the words come from `waysOn`, which gets the whole
  // progress.
  await show(card(ARCHIVE, { phase: "error", error: "stage purge: HTTP 503", isNotCancelled: true }));
  await expect.element(page.getByRole("alert")).toMatchTextContent("This could not be cancelled");

  // Here the flag decides, not the error's text.
  await show(card(ARCHIVE, { phase: "error", error: "data.ndjson: …", isSourceDamaged: true }));
  await expect.element(page.getByRole("alert")).toMatchTextContent("This copy of the archive is damaged.");
  await expect.element(pick).toBeEnabled();
  await expect.element(resume).not.toBeInTheDocument();
});

// Without an archive the import never began. The error's own text matches no known ending, so
// `missing` alone picks the advice, and null blames the folder.
test.each([
  ["connection", "The clinic couldn’t be reached"],
  ["server", "The clinic’s server has a problem"],
  [null, "Choose the folder whose name begins with clinic-archive"],
] as const)("a folder that wasn't opened is blamed only for its own faults: %s", async (missing, advice) => {
  await renderStaff(card(null, { phase: "error", error: "…", missing }));
  await expect.element(page.getByRole("alert")).toMatchTextContent(advice);
});
