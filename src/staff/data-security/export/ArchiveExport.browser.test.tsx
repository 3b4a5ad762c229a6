/*
 * Runs the export card in a real browser against a scripted platform and an in-memory desktop
 * folder, and checks what the owner reads and which button stands out while a download starts,
 * pauses, fails or ends. Before each test an archive is made that the scripted fetch serves, while
 * the desktop host writes into a second map that the tests can look into. GET requests wait for a
 * shared promise, so a test holds a download half-way until it resolves that promise. Unmounting
 * the card stands for leaving the screen, and forgetting the page memory for closing the page.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { installDesktop } from "../../../../doubles/desktop.ts";
import { forgetPageMemory, scopeTo } from "../../../data/page-memory.ts";
import type { ExportJob } from "../../../data/records/administration.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { scriptFetch } from "../../../data/requests/fetch-fixture.ts";
import { renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import { type Archive, makeArchive, runInMemory, serveMember } from "../transfers/archive-fixture.ts";
import { noteUnfinished } from "../transfers/unfinished-downloads.ts";
import { ExportCard } from "./ExportCard.tsx";
import { noteKept, receiveKey } from "./received-keys.ts";
import { useExportJobs } from "./use-export-jobs.ts";

/**
 * Defaults are a ready-made full export without patient or dates. Tests spread other fields over
 * the result to get a different scope.
 */
const archiveOf = (id: string, status: ExportJob["status"]): ExportJob => ({
  ...{ id, scope: "full", format: "v4", contractVersion: "v4", patientId: null, from: null, to: null },
  ...{ status, downloadUrl: null, expiresAt: null, createdAt: "2026-03-09T21:30:00.000Z" },
});

/**
 * What the platform serves. A test that deletes a member here before the download makes the source
 * lose it.
 */
let archive: Archive;
/**
 * What the desktop host has stored, by member name. The recovery key lands here too, as "backup
 * key", so its absence can be checked as well as its content.
 */
let written: Archive;
/** While it is pending, the platform sends no pieces. */
let line: PromiseWithResolvers<void>;
/** Somebody else in each test: the download of the one before may still note where it ended. */
let me: string;

// The new id has to exist before scopeTo takes it, and the same id goes into the session in
// `open`. Both have to name the same person.
beforeEach(async () => {
  localStorage.clear();
  me = crypto.randomUUID();
  archive = await makeArchive("a");
  written = new Map();
  line = Promise.withResolvers();
  scriptFetch(async (sent) => {
    // The variable is read when a request comes, not when the script is installed, so each request
    // waits for the promise of the test then running. Requests with another method are answered at
    // once.
    if (sent.method === "GET") await line.promise;
    return serveMember(archive, sent);
  });
  installDesktop({
    answers: {
      "plugin:dialog|open": { gives: "D:\\backups" },
      t6_open_session: { gives: { session: "s1", directory: "D:\\backups\\a" } },
    },
  });
  window.desktopHostRun = runInMemory(written);
  scopeTo("clinic", me);
});

// The clock, the page memory and the globals outlive a single test, so a fake date or a finished
// download would otherwise show up in the next one.
afterEach(() => {
  vi.useRealTimers();
  forgetPageMemory();
  vi.unstubAllGlobals();
  delete document.documentElement.dataset.shell;
  delete window.TavrinDesktop;
  delete window.desktopHostRun;
});

/**
 * A component of its own, because useExportJobs is a hook and can only be called while something
 * renders.
 */
const Card = () => <ExportCard lane="desktop" jobs={useExportJobs()} />;

const PATIENTS = [{ id: "sara", fullName: "Sara Ali" }] as Patient[];
/**
 * Jobs reach the card in the order given here.
 */
const open = (...jobs: ExportJob[]) =>
  renderStaff(<Card />, {
    db: { getExportJobs: async () => jobs, listPatients: async () => PATIENTS },
    session: { clinician: { ...SESSION.clinician, id: me } },
  });

/**
 * Exact, since otherwise a name would also match buttons that merely contain it.
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });
/**
 * Locators look for their element anew at each use, so these can be shared between tests and
 * survive a remount.
 */
const whole = page.getByText("Archive downloaded and verified");
const choose = button("Choose a folder and download");

/** Of the two ways to a backup, the one that stands out. */
async function standsOut(best: "download" | "new archive" | "neither"): Promise<void> {
  // With "neither", both buttons must have the quiet tone, as no comparison below is true.
  const toneOf = (isBest: boolean) => (isBest ? "solid" : "back");
  await expect
    .element(button("Prepare a new archive"))
    .toHaveAttribute("data-btn", toneOf(best === "new archive"));
  // The download button may be missing, for example once an archive is complete or broken off.
  // Then the tone of the other button decides alone.
  if (choose.query()) await expect.element(choose).toHaveAttribute("data-btn", toneOf(best === "download"));
}

/** Made in Baghdad on 10 March, half an hour after midnight. */
const MADE = archiveOf("a", "ready");
/**
 * With the clock on 10 March 2026, these are the dates the card must offer by itself: the test
 * picks the scope but enters no days.
 */
const DAYS = { scope: "range", from: "2025-12-10", to: "2026-03-10" } as const;
const OF_PATIENT = { scope: "patient", patientId: "sara" } as const;

// The day is the one in Baghdad, three hours ahead of UTC. The archive is from 00:30 on 10 March
// there. At 20:50 UTC it is 23:50 of the same day, so it is still wanted; at 21:10 it is 00:10 on
// 11 March, and a new one is.
test.each<[string, Partial<ExportJob>, string, string, boolean]>([
  ["of this morning", {}, "20:50", "Full clinic", true],
  ["of yesterday", {}, "21:10", "Full clinic", false],
  ["of the whole clinic", {}, "08:00", "Date range", false],
  ["of these days", DAYS, "08:00", "Date range", true],
  ["of other days", { ...DAYS, from: null }, "08:00", "Date range", false],
  ["of this patient", OF_PATIENT, "08:00", "Per patient", true],
  ["of another patient", { ...OF_PATIENT, patientId: "ali" }, "08:00", "Per patient", false],
])("an archive %s stands out if it is what the owner wants now", async (_, fields, utc, scope, isWanted) => {
  // Only Date is faked. Timers go on, since the waiting for elements and the transfer need them.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(`2026-03-10T${utc}:00.000Z`) });
  await open({ ...MADE, ...fields });
  await button(scope).click();
  await standsOut(isWanted ? "download" : "new archive");
});

test("a new archive stands out once this one was downloaded whole, and not while it can still be completed", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-10T08:00:00.000Z") });
  const { show } = await open(MADE);
  await standsOut("download");
  await choose.click();
  await button("Pause").click();
  await expect.element(button("Resume")).toBeEnabled();
  // Another scope than the archive's would normally make the new archive stand out. A download
  // that can still be resumed holds that back.
  await button("Per patient").click();
  await standsOut("neither");
  line.resolve();
  await button("Resume").click();
  await expect.element(whole).toBeVisible();
  await button("Full clinic").click();
  await standsOut("new archive");

  // In the evening, after the computer was off.
  await show(null);
  // The message of the finished download goes with the page memory, but that it was finished must
  // still be known, or the old archive would stand out again.
  forgetPageMemory();
  await open(MADE);
  await expect.element(whole).not.toBeInTheDocument();
  await standsOut("new archive");
});

test("when the platform's archive is damaged, the owner is led to a new one", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-10T08:00:00.000Z") });
  // The manifest stays, so the source counts as reachable. The records are no clinic file, so
  // moveMember throws the loss on instead of leaving the member out, and the run ends.
  archive.delete("data.ndjson");
  line.resolve();
  await open(MADE);
  await choose.click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("server is damaged. Prepare a new one.");
  await expect.element(button("Resume")).not.toBeInTheDocument();
  await standsOut("new archive");
});

test("an owner who wanted the key beside the archive reads that it isn't there when the page has lost it", async () => {
  receiveKey("a", "THE-KEY");
  noteKept("a");
  const { show } = await open(MADE);
  await page.getByRole("checkbox").click();
  // The wish may be stored, the key itself must not be.
  expect(JSON.stringify(localStorage)).not.toContain("THE-KEY");
  await show(null);
  // As when the page is loaded anew.
  forgetPageMemory();
  // The person is set again, so that the wish noted before is found under the same id while the
  // key is gone.
  scopeTo("clinic", me);
  line.resolve();
  await open(MADE);
  await choose.click();
  await expect.element(whole).toBeVisible();
  await expect
    .element(page.getByRole("alert"))
    .toMatchTextContent("key could not be written into the folder");
  await expect.element(page.getByText("Only its own recovery key opens this archive.")).toBeVisible();
  expect(written.has("backup key")).toBe(false);
});

test("the key is written beside the archive once, and only for who wants it", async () => {
  line.resolve();
  await open(archiveOf("a", "ready"));
  const needed = page.getByText("Only its own recovery key opens this archive.");
  await expect.element(needed).toBeVisible();
  receiveKey("a", "THE-KEY");
  noteKept("a");
  await expect.element(needed).not.toBeInTheDocument();
  await button("Choose a folder and download").click();
  await expect.element(whole).toBeVisible();
  // The box was not ticked, so a complete download alone must not write the key.
  expect(written.has("backup key")).toBe(false);

  const run = window.desktopHostRun;
  // The archive is already complete, so this failure hits the writing of the key alone. The box
  // must then fall back to unticked, and the next click tries again.
  window.desktopHostRun = () => Promise.reject(new Error("the disk is full"));
  const box = page.getByRole("checkbox");
  await box.click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("could not be written");
  await expect.element(box).not.toBeChecked();
  window.desktopHostRun = run;
  await box.click();
  await expect.element(page.getByText("The recovery key is in the folder too")).toBeVisible();
  expect(new TextDecoder().decode(written.get("backup key"))).toContain("THE-KEY");
});

test("an archive counts as saved only when it is complete, and a download is shown again as it was", async () => {
  receiveKey("a", "THE-KEY");
  noteKept("a");
  const { show } = await open(archiveOf("a", "ready"));
  const box = page.getByRole("checkbox");
  await box.click();
  await button("Choose a folder and download").click();
  await page.getByText("Recent exports").click();
  await expect.element(page.getByText("Not complete")).toBeVisible();
  // The card goes away while the pieces are still held back, so the download has to live outside
  // it for the box and the Pause button to come back.
  await show(null);
  await show(<Card />);

  await expect.element(box).toBeChecked();
  await button("Pause").click();
  await expect.element(page.getByText("The archive in this folder isn’t complete yet.")).toBeVisible();
  await expect.element(page.getByText("D:\\backups\\a", { exact: true })).toBeVisible();
  await expect.element(page.getByText("Saved in")).not.toBeInTheDocument();
  line.resolve();
  await button("Resume").click();
  await expect.element(whole).toBeVisible();
  await expect.element(page.getByText("Saved in: D:\\backups\\a")).toBeVisible();
  await page.getByText("Recent exports").click();
  await expect.element(page.getByText("Ready", { exact: true })).toBeVisible();
  expect(new TextDecoder().decode(written.get("backup key"))).toContain("THE-KEY");
});

test("a part of an archive is told wherever it lies, also when another folder was chosen for all of it", async () => {
  await open(archiveOf("a", "ready"));
  await choose.click();
  await expect.element(button("Pause")).toBeVisible();
  const run = window.desktopHostRun;
  // Replaced before the pieces are let through, so the first folder begins a download that fails
  // at writing.
  window.desktopHostRun = () => Promise.reject(new Error("the disk is full"));
  line.resolve();
  await expect.element(page.getByText("The download stopped")).toBeVisible();

  installDesktop({
    answers: {
      "plugin:dialog|open": { gives: "E:\\backups" },
      t6_open_session: { gives: { session: "s2", directory: "E:\\backups\\a" } },
    },
  });
  window.desktopHostRun = run;
  await choose.click();
  const saved = page.getByText("Saved in: E:\\backups\\a");
  await expect.element(saved).toBeVisible();
  await expect.element(page.getByText("D:\\backups\\a", { exact: true })).toBeVisible();
  await expect.element(page.getByText("The archive in this folder isn’t complete yet.")).toBeVisible();
  // Cancelling concerns the part in the first folder. The complete archive in the second must stay
  // listed.
  await button("Cancel download").click();
  await expect.element(page.getByText("D:\\backups\\a")).not.toBeInTheDocument();
  await expect.element(saved).toBeVisible();
});

test.each([
  ["data.ndjson", "The backup’s download stopped before it was complete."],
  ["backup key", "The backup is complete, but its recovery key could not be written into the folder."],
])(
  "an owner on another screen is told when %s could not be written, until they have seen it",
  async (member, text) => {
    receiveKey("a", "THE-KEY");
    noteKept("a");
    const { show, history } = await open(archiveOf("a", "ready"));
    await page.getByRole("checkbox").click();
    await button("Choose a folder and download").click();
    await expect.element(button("Pause")).toBeVisible();
    await show(null);
    const run = window.desktopHostRun;
    window.desktopHostRun = async (command, body, headers) => {
      // Just the calls for one member fail. With "backup key" the archive itself still gets
      // through, hence the different message.
      if (headers?.["x-t6-member"] === member) throw new Error("the disk is full");
      return run?.(command, body, headers);
    };
    line.resolve();
    await expect.element(page.getByRole("alert")).toMatchTextContent(text);
    await button("Show").click();
    expect(history.at(-1)).toBe("/app/datasec");
    await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
  },
);

// `ways` is the number of Resume buttons: 1 while the platform has the archive, 0 once it has
// expired. The text about the missing rest is its opposite, so 1 - ways gives 0 and 1.
test.each([
  ["can be resumed", "ready", 1],
  ["can't be completed", "expired", 0],
] as const)("what broke off before the app was closed says so, and that it %s", async (_, status, ways) => {
  await noteUnfinished(`clinic ${me} `, { jobId: "a", destDir: "D:\\backups", directory: "D:\\backups\\a" });
  // Another archive comes first and can be downloaded, so the broken-off one must be told although
  // it isn't the one on offer.
  await open(archiveOf("b", "ready"), archiveOf("a", status));
  await expect.element(button("Choose a folder and download")).toBeEnabled();
  await expect.element(page.getByText("The download stopped")).toBeVisible();
  await expect.element(button("Cancel download")).toBeEnabled();
  expect(button("Resume").elements()).toHaveLength(ways);
  expect(page.getByText("server no longer has the rest").elements()).toHaveLength(1 - ways);
  await standsOut(ways ? "neither" : "new archive");
});
