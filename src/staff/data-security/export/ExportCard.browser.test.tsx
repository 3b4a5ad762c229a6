/*
 * Runs the export card in a real browser page against a small fake platform: the `jobs` list is
 * what the platform knows, and the mocked requestExport and resolveExport are what it is asked to
 * do. A test sets `jobs` or queues an answer, opens the card in a lane, presses buttons, and
 * checks both the page and the recorded calls. The download hook is mocked, so no archive is
 * transferred. The clock is set to NOW before each test, and tests that depend on pauses between
 * questions fake the timers as well.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { RequestedExport } from "../../../data/api/clinic/administration.ts";
import { forgetPageMemory, scopeTo } from "../../../data/page-memory.ts";
import type { ExportJob } from "../../../data/records/administration.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { ApiNetworkError } from "../../../data/requests/api-fetch.ts";
import { noteClinicTime } from "../../../data/requests/clinic-clock.ts";
import { type Given, renderStaff } from "../../workspace/staff-fixture.tsx";
import { IDLE_PROGRESS } from "../archive/transfer-parts.ts";
import type { Lane } from "../lane.ts";
import { ExportCard } from "./ExportCard.tsx";
import { noteKept } from "./received-keys.ts";
import { useExportJobs } from "./use-export-jobs.ts";

/**
 * vi.mock is moved above the imports, so its factory can only use a variable that is hoisted too.
 * Tests replace the `progress` property and keep the object, because the factory holds on to it.
 */
const download = vi.hoisted(() => ({ progress: {} as object }));
vi.mock("../transfers/use-archive-download.ts", () => ({
  // The card passes undefined until the list of jobs has been read, which the default turns into
  // null, so nothing is shown as downloading. `download` is spread last and is read at each
  // render.
  useArchiveDownload: (next: string | null = null) => ({
    ...{ jobId: next, busy: false, keyFile: null, unfinished: [], left: [], isNextLeft: false },
    ...download,
  }),
}));

/**
 * 21:30 UTC is 00:30 in Baghdad, three hours ahead. A date taken from UTC would therefore be a day
 * early, and the tests would notice.
 */
const NOW = "2026-03-09T21:30:00.000Z"; // in Baghdad it is the 10th
/**
 * Takes negative and broken numbers too: -180 gives 18:30 UTC on the same day, and 1.5 gives 90
 * seconds after NOW.
 */
const inMinutes = (minutes: number) => new Date(Date.parse(NOW) + minutes * 60_000).toISOString();

/**
 * `more` is spread last, so a test names only what matters to it. Without it a job is queued, has
 * no link and expires 15 minutes after NOW.
 */
const jobOf = (id: string, more: Partial<ExportJob> = {}): ExportJob => ({
  ...{ id, scope: "full", format: "zip", contractVersion: "1", patientId: null, from: null, to: null },
  ...{ status: "queued", downloadUrl: null, expiresAt: inMinutes(15), createdAt: NOW },
  ...more,
});
const archiveOf = (id: string, more: Partial<ExportJob> = {}) =>
  jobOf(id, { format: "v4", contractVersion: "v4", ...more });

/**
 * The newest job comes first. Tests assign a new array instead of changing this one, and the card
 * sees it at its next read.
 */
let jobs: ExportJob[] = [];
/**
 * Two of them share a full name and differ only in the phone number, which the test about
 * namesakes needs. The cast allows records with just the fields used here.
 */
const patients = [
  { id: "sara", fullName: "Sara Ali", mobilePhone: "07701234567" },
  { id: "omar", fullName: "Omar Saad", mobilePhone: "07701234568" },
  { id: "other", fullName: "Sara Ali", mobilePhone: "07701234569" },
] as Patient[];
/**
 * After the reset in beforeEach this returns undefined, so a test has to queue an answer or a
 * failure before it presses the button.
 */
const requestExport = vi.fn();
const resolveExport = vi.fn();

beforeEach(() => {
  // Only Date is faked here. Real timeouts keep running, and the retries of expect.element depend
  // on them.
  vi.useFakeTimers({ now: Date.parse(NOW), toFake: ["Date"] });
  jobs = [];
  download.progress = IDLE_PROGRESS;
  requestExport.mockReset();
  // The promise never settles, so a job that is being resolved stays "preparing" and a test can
  // count the calls without a result getting in the way.
  resolveExport.mockReset().mockImplementation(() => new Promise(() => {}));
  vi.clearAllMocks();
  scopeTo("clinic", "owner");
});

/**
 * useExportJobs is called here, above the card, so its state survives when only `lane` changes.
 * Showing null instead unmounts it, and the next Card starts afresh.
 */
function Card({ lane }: { lane: Lane }) {
  return <ExportCard lane={lane} jobs={useExportJobs()} />;
}

/** Time passes for the pauses between questions too. */
const fakeAllTime = () =>
  vi.useFakeTimers({ now: Date.parse(NOW), toFake: ["Date", "performance", "setTimeout", "clearTimeout"] });

/**
 * `given` is spread before `db`, and given.db inside it, so a test can replace a single call and
 * keep the others.
 */
const open = (lane: Lane, given: Given = {}) =>
  renderStaff(<Card lane={lane} />, {
    ...given,
    db: {
      // Reads the variable when called, so a list that was assigned after the card opened is found
      // too.
      getExportJobs: async () => jobs,
      listPatients: async () => patients,
      getPatient: async (id) => patients.find((patient) => patient.id === id) as Patient,
      requestExport,
      resolveExport,
      ...given.db,
    },
  });

/** The platform takes the request. */
function answers(job: ExportJob, key?: Pick<RequestedExport, "recoveryKey">) {
  // The job enters the list when the request arrives, not when the test calls answers(). The key
  // is only in the answer, never in the list, so a later read can't bring it back.
  requestExport.mockImplementationOnce(async () => {
    jobs = [job, ...jobs];
    return { ...job, ...key };
  });
}

const button = (name: string) => page.getByRole("button", { name, exact: true });
const prepare = button("Prepare backup file");
/**
 * Looks for the element at the moment of the call, unlike a locator by role or text. The element
 * must be on the page already.
 */
const mark = (name: string) =>
  page.elementLocator(document.querySelector<HTMLElement>(`[data-ds-${name}]`) as never);

test("after a lost answer the same press asks for the same zip, and its link closes in time on a wrong clock too", async () => {
  // The device is three hours slow, while the platform's date header says NOW. The remaining time
  // must come from the latter.
  vi.setSystemTime(Date.parse(inMinutes(-180)));
  const tellTime = (at: string) =>
    noteClinicTime(new Response(null, { headers: { date: new Date(at).toUTCString() } }));
  tellTime(NOW);
  // The device's clock is put right first, so that the time told next agrees with it and no
  // difference is carried into later tests.
  onTestFinished(() => {
    vi.setSystemTime(NOW);
    tellTime(NOW);
  });
  await open("browser");
  requestExport.mockRejectedValueOnce(new ApiNetworkError("/exports", false, null));
  await prepare.click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("hasn’t confirmed");
  // Expires 90 seconds after NOW, which reads 1:30. By the device's own clock it would be more
  // than three hours.
  answers(jobOf("zip", { status: "ready", downloadUrl: "/api/x", expiresAt: inMinutes(1.5) }));
  await prepare.dblClick();
  await expect.element(page.getByText(/expires in 1:(30|2\d)/)).toBeVisible();
  // The same clientRef shows that the second press repeats the first request instead of asking for
  // another zip. The empty `more` shows that the double click sent one request.
  const [first, second, ...more] = requestExport.mock.calls.map(([, , choice]) => choice.clientRef);
  expect([second, more]).toEqual([first, []]);
  await expect.element(mark("download")).toHaveAttribute("href", "/api/x");

  // Two minutes pass, from -180 to -178, which is more than the 90 seconds. The device still reads
  // 18:32 UTC, long before the expiry at 21:31:30, and the link must be gone all the same.
  vi.setSystemTime(Date.parse(inMinutes(-178)));
  await expect.element(page.getByText("expires in Expired")).toBeVisible();
  expect(document.querySelector("[data-ds-download], [data-ds-copylink]")).toBeNull();
  await page.getByText("Recent exports").click();
  expect(document.querySelector("[data-ds-history] [href]")).toBeNull();
});

test("an export with an unknown status reads as expired", async () => {
  // The cast lets in a status that the type doesn't know.
  jobs = [jobOf("zip", { status: "archived" as ExportJob["status"] })];
  await open("browser");
  await page.getByText("Recent exports").click();
  await expect.element(page.getByText("Expired")).toBeVisible();
});

test("the choice stays when the window gets narrower, namesakes can be told apart, and days are the clinic's", async () => {
  const { show } = await open("browser");
  await button("Per patient").click();
  const names = page
    .getByRole("option")
    .elements()
    .map((option) => option.textContent);
  expect(names).toEqual([
    "Sara Ali · \u2066+964 770 123 4567\u2069",
    "Omar Saad",
    "Sara Ali · \u2066+964 770 123 4569\u2069",
  ]);
  await page.getByLabelText("Patient", { exact: true }).selectOptions("omar");
  await show(<Card lane="phone" />);
  await expect.element(page.getByText("Backup and restore need a computer")).toBeVisible();
  await show(<Card lane="browser" />);
  await expect.element(page.getByLabelText("Patient", { exact: true })).toHaveValue("omar");

  await button("Date range").click();
  answers(jobOf("range"));
  await prepare.click();
  // The range ends on the clinic's today, the 10th, and starts three months earlier. The patient
  // chosen before goes along with it.
  const choice = { patientId: "omar", from: "2025-12-10", to: "2026-03-10" };
  expect(requestExport).toHaveBeenCalledWith("range", "zip", expect.objectContaining(choice));
  // Goes from the last to the first, so that the position of the remaining button holds even if a
  // cleared date loses its own.
  for (const clear of [1, 0]) await page.getByRole("button", { name: "Clear date" }).nth(clear).click();
  await expect.element(prepare).toBeDisabled();
});

test("an export of some days reaches today, also on a screen that was opened yesterday", async () => {
  await open("browser");
  // 1,440 minutes later it is the 11th in Baghdad. The card was rendered before that, so a day
  // remembered from its opening would give the 10th.
  vi.setSystemTime(Date.parse(inMinutes(24 * 60)));
  await button("Date range").click();
  answers(jobOf("range"));
  await prepare.click();
  expect(requestExport).toHaveBeenCalledWith("range", "zip", expect.objectContaining({ to: "2026-03-11" }));
});

test("what could not be read says so and can be read again", async () => {
  const refuse = () => Promise.reject(new Error("/api/staff/x → 500"));
  await open("browser", { db: { getExportJobs: refuse, listPatients: refuse } });
  await button("Per patient").click();
  for (const scope of ["exports", "export-patients"]) {
    await vi.waitFor(() =>
      expect(document.querySelector(`[data-list-read-retry=${scope}]`)?.textContent).toBe("Try again"),
    );
  }
});

test("the choice of a patient isn't empty without a word while the patients are on their way", async () => {
  // A promise that never settles holds the card in the state of loading.
  await open("browser", { db: { listPatients: () => new Promise<never>(() => {}) } });
  await button("Per patient").click();
  await expect.element(page.getByText("Loading…")).toBeVisible();
});

test("a failed export tells why and is tried once for a double press", async () => {
  await open("browser");
  answers(jobOf("zip", { status: "error", error: "The disk is full" }));
  await prepare.click();
  await expect.element(mark("export-error")).toMatchTextContent("Export failedThe disk is full");
  await button("Try again").dblClick();
  await expect.element(mark("export-retry")).toMatchTextContent("Preparing your export…");
  // The double click reached the platform once. As resolveExport never settles, the text about
  // preparing stays on the page.
  expect(resolveExport.mock.calls).toEqual([["zip"]]);
});

test("an archive that came without its key was not saved, and the next press makes another one", async () => {
  await open("desktop");
  // No key is given, so the card must report a failure although the job is in the platform's list.
  answers(archiveOf("keyless"));
  await prepare.click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("Not saved");
  await expect.element(prepare).toBeEnabled();

  answers(archiveOf("good", { status: "ready" }), { recoveryKey: "KEY" });
  await prepare.click();
  await expect.element(button("Choose a folder and download")).toBeVisible();
  // Here the first request was answered, so the next press needs a new clientRef. After a lost
  // answer the old one is used again.
  const [first, second] = requestExport.mock.calls.map(([, , choice]) => choice.clientRef);
  expect(second).not.toBe(first);
});

test("the platform says how long an archive can be had, whatever this device's clock says", async () => {
  fakeAllTime();
  // By this clock the archive ran out 165 minutes ago, as it expires 15 minutes after NOW. Its
  // status is still "ready", and that decides.
  vi.setSystemTime(Date.parse(inMinutes(180)));
  jobs = [archiveOf("archive", { status: "ready", scope: "patient", patientId: "omar" })];
  await open("desktop");
  await expect.element(page.getByText("Per patient — Omar Saad · 10 Mar · 12:30 AM")).toBeVisible();
  await expect.element(button("Choose a folder and download")).toBeVisible();
  jobs = [archiveOf("archive", { status: "expired" })];
  // A minute is enough for the card to ask again and find the new status.
  await vi.advanceTimersByTimeAsync(60_000);
  await expect.element(prepare).toBeEnabled();
});

test("an archive is prepared only when its key has arrived, and after a reload when somebody has kept the key", async () => {
  fakeAllTime();
  const { show } = await open("desktop");
  // Acts like a reload: the card is unmounted and the memory of the page and the session is
  // emptied. What noteKept has written must outlast this, as the end of the test shows.
  const reload = async () => {
    await show(null);
    forgetPageMemory();
    // Another window has none of this one's memory.
    sessionStorage.clear();
    scopeTo("clinic", "owner");
    await show(<Card lane="desktop" />);
  };
  // The platform has made the archive, but its answer with the key is lost. Nobody could open that
  // archive, so it must not be resolved.
  requestExport.mockImplementationOnce(async () => {
    jobs = [archiveOf("lost")];
    throw new ApiNetworkError("/exports", false, null);
  });
  await prepare.click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("hasn’t confirmed");
  await reload();
  await vi.advanceTimersByTimeAsync(60_000);
  await expect.element(prepare).toBeEnabled();
  expect(resolveExport).not.toHaveBeenCalled();

  answers(archiveOf("new"), { recoveryKey: "KEY" });
  await prepare.click();
  await expect.element(button("Preparing your export…")).toBeDisabled();
  await vi.advanceTimersByTimeAsync(1_700);
  // Only "new" was asked for, whose key arrived. "lost" is still in the list and is left alone.
  expect(resolveExport.mock.calls).toEqual([["new"]]);
  noteKept("new");
  await reload();
  await expect.element(button("Preparing your export…")).toBeDisabled();
});

test("no older archive is offered while a newer one is on its way, and one that comes back says that its key is another", async () => {
  const old = archiveOf("old", { status: "ready" });
  jobs = [old];
  await open("desktop");
  const choose = button("Choose a folder and download");
  await expect.element(choose).toBeEnabled();

  /** Another window has done something about it. */
  const windows = new BroadcastChannel("tvr-writes");
  // The list changes before the message goes out, because the message makes the card read it
  // again.
  const becomes = (status: ExportJob["status"]) => {
    jobs = [archiveOf("new", { status }), old];
    windows.postMessage(null);
  };
  becomes("queued");
  await expect.element(page.getByText("A newer archive has been requested.")).toBeVisible();
  await expect.element(choose).not.toBeInTheDocument();

  // With the newer one failed, the old archive is offered again, together with the warning about
  // its key. Trying again withdraws it once more.
  becomes("error");
  await expect.element(page.getByText("The key of the newer one doesn’t open it.")).toBeVisible();
  await expect.element(choose).toBeEnabled();
  await button("Try again").click();
  await expect.element(choose).not.toBeInTheDocument();

  becomes("ready");
  await expect.element(choose).toBeEnabled();
  await expect.element(page.getByText("This is an earlier archive.")).not.toBeInTheDocument();
  windows.close();
});

test("an archive whose key was not kept on this computer says that the last kept key is another's", async () => {
  // "mine" is the last key kept, while the newest archive is "theirs", so the warning applies
  // until that key is noted as well.
  noteKept("mine");
  jobs = [archiveOf("theirs", { status: "ready" }), archiveOf("mine", { status: "ready" })];
  const { show } = await open("desktop");
  const warning = page.getByText("The last key that you kept on this computer opens another archive");
  await expect.element(warning).toBeVisible();
  noteKept("theirs");
  await show(<Card lane="desktop" />);
  await expect.element(warning).not.toBeInTheDocument();
});

test("a backup says which files it lacks, and so does a download", async () => {
  const { show } = await open("browser");
  answers(
    jobOf("zip", { status: "ready", downloadUrl: "/api/x", error: "ملفان مفقودان · 2 files are lost" }),
  );
  await prepare.click();
  await expect.element(page.getByText("2 files are lost", { exact: true })).toBeVisible();

  jobs = [archiveOf("archive", { status: "ready" })];
  // Set before the card is mounted again, since changing this object renders nothing by itself.
  // `missing` replaces the status in the heading, and lostFiles gets its own line.
  download.progress = { ...IDLE_PROGRESS, phase: "running", lostFiles: 2, missing: "connection" };
  await show(null);
  await show(<Card lane="desktop" />);
  await expect.element(page.getByText("2 of the clinic’s files are not in this backup")).toBeVisible();
  await expect.element(page.getByText("Waiting for the connection")).toBeVisible();
});
