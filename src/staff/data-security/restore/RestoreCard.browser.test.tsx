/*
 * Drives the restore card as an owner would: pick where the archive is, type the recovery key,
 * press the button and read the outcome. The server is a scripted fetch whose reply each test puts
 * in `answer`, and the requests made are collected in `sent`. The folder import is mocked, so its
 * state is whatever `folder.now` holds when the card renders. Leaving and coming back is played
 * with `show(null)` and `show(card(...))`, and closing the page with `forgetPageMemory`. Several
 * tests depend on that difference, because some things must outlive the screen and others must
 * not.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import type { ExportJob, Seat } from "../../../data/records/administration.ts";
import { type Sent, scriptFetch } from "../../../data/requests/fetch-fixture.ts";
import { recoveryKeyText } from "../../../data/tables/recovery-key.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { IDLE_PROGRESS } from "../archive/transfer-parts.ts";
import type { ArchiveImport } from "./FolderImport.tsx";
import { RestoreCard } from "./RestoreCard.tsx";

/**
 * `vi.mock` is moved above the imports, so what its factory uses has to be made by `vi.hoisted`.
 * The state sits inside a holder because the mocked hook reads `now` at each call; a test may then
 * change or replace it between renders.
 */
const folder = vi.hoisted(() => ({ now: {} as ArchiveImport }));
vi.mock("../transfers/use-archive-import.ts", () => ({ useArchiveImport: () => folder.now }));

const KEY = recoveryKeyText(new Uint8Array(32).fill(7));
/**
 * Created at 22:30 UTC on 9 March, which is 1:30 on 10 March in Baghdad, so a day read off the UTC
 * text would be seen to be wrong.
 */
const JOB: ExportJob = {
  ...{ id: "job", scope: "full", format: "v4", contractVersion: "v4", status: "ready", downloadUrl: null },
  ...{ patientId: null, from: null, to: null, expiresAt: "2100-01-01T00:00:00.000Z" },
  createdAt: "2025-03-09T22:30:00.000Z",
};
/**
 * `fromFolder` accepts an archive only in this phase; together with `ARCHIVE` and a `stageId` it
 * makes a folder that is ready to be restored.
 */
const SENT = { ...IDLE_PROGRESS, phase: "done" as const };
/**
 * Its `jobId` differs from `JOB.id`, so the folder's archive and the one on the platform count as
 * two different archives unless a test makes the ids equal.
 */
const ARCHIVE = {
  ...{ jobId: "other", clinicId: "clinic", exportedAt: "2025-03-08T22:30:00.000Z", directory: "D:\\Backup" },
  ...{ folder: "D:\\Backup", rows: 2, objects: 1, totalBytes: 2048, recoverySealed: true },
};

/**
 * What the card has sent, in order. `sent` is made anew for each test.
 */
let sent: Sent[];
let answer: () => Response | Promise<Response>;
/**
 * `getSeats` reads this when it is called, so a test can change the roster in the middle of a
 * restore.
 */
let roster: Partial<Seat>[];

beforeEach(() => {
  forgetPageMemory();
  localStorage.clear();
  roster = [];
  // `answer` is looked up at each request and not here, so a test may set it after this hook has
  // run and change it between two requests.
  sent = scriptFetch(() => answer());
  folder.now = {
    ...{ progress: IDLE_PROGRESS, busy: false, archive: null, stageId: null },
    ...{ start: vi.fn(), pause: vi.fn(), resume: vi.fn(), cancel: vi.fn(), putAway: vi.fn() },
  };
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const card = (readyArchive?: ExportJob) => <RestoreCard lane="desktop" readyArchive={readyArchive} />;
const open = (readyArchive?: ExportJob) =>
  renderStaff(card(readyArchive), {
    db: { getSeats: async () => ({ isOwner: true, unlinked: 0, roster: roster as Seat[] }) },
  });

/**
 * Locators look the element up again at each use, so these can be shared by the tests and stay
 * good when the card is mounted anew.
 */
const start = page.getByRole("button", { name: "Restore this clinic" });
const field = page.getByRole("textbox", { name: "Recovery key" });
const bodies = () => sent.map(({ init }) => JSON.parse(String(init?.body)));

// The last column says whether the clinic may have been restored in spite of the answer. That is
// so when the reply is empty, comes as a 502 or doesn't come at all. A refusal, even one without a
// reason, is a definite no.
test.each<[string, () => Response | Promise<Response>, RegExp, boolean]>([
  [
    "a refusal",
    () => Response.json({ outcome: "wrong-recovery-key" }, { status: 422 }),
    /not the key/,
    false,
  ],
  [
    "an outcome in the second field",
    () => Response.json({ outcome: "odd", recoveryOutcome: "corrupt-archive" }),
    /bytes are damaged/,
    false,
  ],
  ["an archive without records", () => Response.json({ outcome: "empty-archive" }), /no records/, false],
  [
    "a full disk",
    () => Response.json({ error: "disk_full" }, { status: 507 }),
    /enough room on the server.* nothing was changed/,
    false,
  ],
  ["an empty answer", () => new Response(), /we cannot say what happened/, true],
  ["a server in trouble", () => new Response("", { status: 502 }), /we cannot say what happened/, true],
  ["no answer", () => Promise.reject(new TypeError("Failed to fetch")), /we cannot say what happened/, true],
  ["a refusal without a reason", () => Response.json({}, { status: 403 }), /cannot say what/, false],
])("%s is told, and the key stays in its field", async (_, given, told, mayBeRestored) => {
  answer = given;
  await open(JOB);
  // Small letters and spaces instead of dashes still count as a valid key, and the request carries
  // the text just as it was typed.
  const typed = KEY.toLowerCase().replaceAll("-", " ");
  await field.fill(typed);
  await start.click();
  await expect.element(page.getByRole("status").filter({ hasText: told })).toBeVisible();
  // `clientRef` differs from run to run, so it is taken out first; the rest of the body must then
  // match exactly, with no further fields.
  const { clientRef, ...body } = bodies()[0];
  expect(body).toEqual({ jobId: "job", recoveryKey: typed });
  expect(page.getByText("may have been restored all the same").query() !== null).toBe(mayBeRestored);
  expect(page.getByText("on the roster").query()).toBeNull();
  await expect.element(field).toHaveValue(typed);
  // The key is still in its field, so a second try needs no typing. Its `clientRef` is compared
  // below: the same one after an uncertain answer, a new one after a definite refusal.
  await start.click();
  await expect.element(page.getByText(told)).toBeVisible();
  // The platform knows by it whether the first request has restored the clinic.
  expect(bodies().at(-1).clientRef === clientRef).toBe(mayBeRestored);

  await page.getByRole("button", { name: "A folder on this computer" }).click();
  await expect.element(page.getByText(told)).not.toBeInTheDocument();
});

test("once the clinic is back, the key is forgotten, and colleagues without a sign-in are named", async () => {
  // Opened before the restore starts, because a channel doesn't deliver what was posted before it
  // was listening. If no message came, the wait for `isReadAnew` would end in the test's timeout.
  const pages = new BroadcastChannel("tvr-restored");
  const isReadAnew = new Promise((resolve) => {
    pages.onmessage = resolve;
  });
  // The roster is filled at the moment of the answer. A read made before the restore would have
  // got the empty one, so the names prove that the seats were read afterwards.
  answer = () => {
    roster = [
      { fullName: "Dr. Zainab Karim", linked: true },
      // An owner who has left.
      { fullName: "Dr. Sami Jaber", linked: false, isOwner: true },
      { fullName: "Noor Ali", linked: false },
      { fullName: "Omar Hadi", linked: false },
    ];
    return Response.json({ outcome: "ok" });
  };
  await open(JOB);
  // In Baghdad it was the next day.
  await expect.element(page.getByText(/Full clinic · 10 Mar · 1:30 AM/)).toBeVisible();
  await field.fill(KEY);
  await start.click();
  await expect.element(page.getByText("Your clinic is back.")).toBeVisible();
  // The exact match also shows who is left out: Zainab has a sign-in, and Sami is an owner.
  await expect.element(page.getByText("Noor Ali, Omar Hadi", { exact: true })).toBeVisible();
  await expect.element(page.getByText(/^No archive holds two-factor authentication\./)).toBeVisible();
  await expect.element(field).toHaveValue("");
  await expect.element(start).toBeDisabled();
  // The emptied key disables the button that was pressed, so the focus has to go to the outcome,
  // where a keyboard or screen reader user goes on.
  expect(document.activeElement).toMatchTextContent("Your clinic is back.");
  await isReadAnew;
  pages.close();
});

// The four flags stand for the sentences listed below, in that order: the clinic's data is
// replaced, it stays, chart texts are touched, and two archives should be made first. A sealed
// folder archive could be of any scope, so there all four are told.
test.each([
  ["full", [true, false, false, false]],
  ["patient", [false, true, true, false]],
  ["range", [false, true, false, false]],
  ["folder", [true, true, true, true]],
] as const)("before a restore the owner reads what it replaces: %s", async (scope, told) => {
  const isFolder = scope === "folder";
  if (isFolder) Object.assign(folder.now, { archive: ARCHIVE, stageId: "stage", progress: SENT });
  // An archive that becomes ready meanwhile doesn't take the folder's place.
  await open({ ...JOB, scope: isFolder ? "full" : scope });
  await field.fill(KEY);
  await expect.element(start).toBeEnabled();
  // Reads the text through the button's own description, so the test also fails if the
  // consequences are on the screen but not tied to the button.
  const described = start.element().getAttribute("aria-describedby") ?? "";
  const text = document.getElementById(described)?.textContent ?? "";
  const keepFirst = "one of the full clinic, to go back to, and one of a date range";
  const sentences = ["since is lost", "What is here stays", "texts of their chart", keepFirst];
  expect(sentences.map((sentence) => text.includes(sentence))).toEqual(told);
});

// With the clock at 2 January 2026, 31 December is two days back and is told without a year,
// although the year has changed. 1 January 2025 is 366 days back, beyond the 300 that `KeepFirst`
// allows, and gets its year. An empty date falls back to wording without a day.
test.each([
  // In Baghdad it was the next day.
  ["2025-12-30T21:30:00.000Z", "from 31 December on, that day included"],
  ["2025-01-01T08:00:00.000Z", "from 1 January 2025 on, that day included"],
  ["", "from the day on which this archive was made"],
])("whoever keeps what is here first begins with the archive's own day: %j", async (exportedAt, from) => {
  // Just the clock is faked. Timers stay real, so whatever waits by them, such as a retried
  // expectation, still gets its turn.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-01-02T08:00:00.000Z") });
  Object.assign(folder.now, { archive: { ...ARCHIVE, exportedAt }, stageId: "stage", progress: SENT });
  await open();
  await field.fill(KEY);
  await expect.element(page.getByText(`one of a date range, ${from}, to add afterwards`)).toBeVisible();
  await expect
    .element(page.getByText(/between preparing these archives and the end of the restore/))
    .toBeVisible();
});

test("the advice to prepare two archives comes until the full clinic has been restored", async () => {
  Object.assign(folder.now, { archive: ARCHIVE, stageId: "stage", progress: SENT });
  await open();
  const advice = page.getByText(/first prepare and download two archives/);
  // An archive of one patient leaves the advice standing; an answer without `merged` is a full
  // restore and ends it. The advice is checked before each start, so the second round shows that
  // the first changed nothing.
  for (const merged of ["patient", undefined]) {
    await field.fill(KEY);
    await expect.element(advice).toBeVisible();
    answer = () => Response.json({ outcome: "ok", merged });
    await start.click();
    await expect.element(field).toHaveValue("");
  }
  // `putAway` is an empty mock here, so the same archive is still in place and the consequences
  // can be read again.
  await field.fill(KEY);
  await expect.element(page.getByText(/What is here stays as it is/)).toBeVisible();
  expect(advice.query()).toBeNull();
});

test("a folder's archive that was restored makes room for the next one, and its outcome stays", async () => {
  answer = () => Response.json({ outcome: "ok" });
  // Empties the folder as a real putting away would. With `JOB` ready and no folder archive, the
  // card would now propose the platform's archive, and the folder button would be gone if the
  // choice weren't held on to.
  const putAway = vi.fn(
    async () => void Object.assign(folder.now, { archive: null, progress: IDLE_PROGRESS }),
  );
  Object.assign(folder.now, { archive: ARCHIVE, stageId: "stage", progress: SENT, putAway });
  await open(JOB);
  await field.fill(KEY);
  await start.click();
  await expect.element(page.getByRole("button", { name: "Choose the archive folder" })).toBeEnabled();
  await expect.element(page.getByText("Your clinic is back.")).toBeVisible();
  await expect.element(page.getByRole("button", { name: "Cancel" })).not.toBeInTheDocument();
});

test.each(["patient", "range"])(
  "after an archive of one %s the owner reads once more what it does",
  async (merged) => {
    answer = () => Response.json({ outcome: "ok", merged });
    Object.assign(folder.now, { archive: ARCHIVE, stageId: "stage", progress: SENT });
    await open();
    await field.fill(KEY);
    await start.click();
    // The outcome is a status, which sets it apart from the same sentence among the consequences
    // shown before the start.
    const told = page.getByRole("status").filter({ hasText: "What is here stays as it is" });
    await expect.element(told).toBeVisible();
    expect(told.element().textContent?.includes("texts of their chart")).toBe(merged === "patient");
    await expect.element(page.getByText("every record it held")).not.toBeInTheDocument();
  },
);

test("whoever chooses the folder keeps it when an archive becomes ready on the platform", async () => {
  const { show } = await open();
  const place = page.getByRole("button", { name: "A folder on this computer" });
  // Without this click the folder is merely proposed, and the archive arriving in the next step
  // would take its place.
  await place.click();
  await show(card(JOB));
  await expect.element(page.getByRole("button", { name: "This archive" })).toBeEnabled();
  await expect.element(place).toHaveAttribute("aria-pressed", "true");
});

test("a folder's archive is restored once it has been sent", async () => {
  const { show } = await open();
  // Changes are laid over the earlier state, so fields that a step doesn't name keep their value.
  // The mocked hook can't cause a render by itself, hence the card is shown again.
  const state = (change: Partial<ArchiveImport>) => {
    Object.assign(folder.now, change);
    return show(card());
  };
  await expect.element(page.getByRole("button", { name: "This archive" })).toBeDisabled();
  await page.getByRole("button", { name: "Choose the archive folder" }).click();
  expect(folder.now.start).toHaveBeenCalledWith("Choose your Tavrin archive folder");
  await state({ progress: { ...IDLE_PROGRESS, phase: "error", error: "no manifest.json" } });
  await expect.element(page.getByRole("alert")).toMatchTextContent("no manifest.json");

  const isOthers = page.getByText("This is another clinic’s archive.");
  await state({ archive: { ...ARCHIVE, clinicId: "other" } });
  await expect.element(isOthers).toBeVisible();
  // Archive and stage are known, but the phase is still "running", so there is nothing to restore
  // yet.
  await state({ archive: ARCHIVE, stageId: "stage", progress: { ...SENT, phase: "running" }, busy: true });
  await expect.element(isOthers).not.toBeInTheDocument();
  await expect.element(page.getByText("Taken 2025-03-09 · 2 records · 1 file · 2 KB")).toBeVisible();
  // One changed character makes the key invalid. The request to send the archive first waits for a
  // valid key, so that the owner is told of one obstacle at a time.
  await field.fill(KEY.replace("7", "8"));
  await expect.element(page.getByText("Send the archive first.")).not.toBeInTheDocument();
  await field.fill(KEY);
  await expect.element(page.getByText("Send the archive first.")).toBeVisible();
  await expect.element(start).toBeDisabled();

  await state({ progress: SENT, busy: false });
  await expect.element(page.getByText("Send the archive first.")).not.toBeInTheDocument();
  // Held open by hand, so that the state during the restore can be looked at before the answer is
  // let through.
  const late = Promise.withResolvers<Response>();
  answer = () => late.promise;
  await start.click();
  // The platform is reading what was sent.
  await expect.element(page.getByRole("button", { name: "Cancel" })).toBeDisabled();
  late.resolve(Response.json({ outcome: "ok" }));
  await expect.element(page.getByText("Everyone on the roster has a sign-in.")).toBeVisible();
  // The lists must agree in length too, so this also says that a single request went out.
  expect(sent).toMatchObject([{ method: "POST", url: "/api/staff/import/v4" }]);
  expect(bodies()).toMatchObject([{ stageId: "stage", recoveryKey: KEY }]);
  expect(folder.now.putAway).toHaveBeenCalledOnce();

  // Somebody else imports meanwhile, and the platform keeps one archive.
  answer = () => Response.json({ error: "not_found" }, { status: 404 });
  // The mocked `putAway` left the archive where it was, which makes this second start possible.
  // The 404 is told as an import that somebody else ended, and the folder is put away for that as
  // well.
  await field.fill(KEY);
  await start.click();
  await expect.element(page.getByText(/Another import has ended this one/)).toBeVisible();
  expect(folder.now.putAway).toHaveBeenCalledTimes(2);
});

test("a restore goes on when the owner leaves the screen, and they learn how it ended", async () => {
  const late = Promise.withResolvers<Response>();
  answer = () => late.promise;
  const { show } = await open(JOB);
  await field.fill(KEY);
  // The second press must not send another request; the count of `sent` below holds it to one.
  await start.dblClick();
  // The request must live on without the card. On return the busy state is back, but the key field
  // is empty, because the key was part of the screen that went away.
  await show(null);
  await show(card(JOB));
  await expect.element(page.getByRole("button", { name: "Opening the archive…" })).toBeDisabled();
  await expect.element(field).toHaveValue("");

  await show(null);
  // Nobody is on the card when the answer comes, so a short notice says that it is over and the
  // outcome waits for the next visit.
  late.resolve(Response.json({ outcome: "wrong-recovery-key" }));
  await expect.element(page.getByText("The restore has ended. Data & Security says how.")).toBeVisible();
  await show(card(JOB));
  await expect.element(page.getByText(/not the key this archive was sealed with/)).toBeVisible();
  expect(sent).toHaveLength(1);
  // Once seen, the outcome is gone at the visit after that.
  await show(null);
  await show(card(JOB));
  await expect.element(page.getByText(/not the key this archive was sealed with/)).not.toBeInTheDocument();
});

test("when the page was closed in the middle, the next try asks about the same restore", async () => {
  // This request is never answered, as when the page is closed while the server is still at work.
  answer = () => new Promise(() => {});
  const { show } = await open(JOB);
  await field.fill(KEY);
  await start.click();
  await show(null);
  // Wipes what a mere change of screen would keep. The reference of the unfinished restore has to
  // survive this, or the next try would look like a new one.
  forgetPageMemory();
  answer = () => Response.json({ outcome: "ok" });
  // The folder holds the same archive as the platform's job, by its `jobId`, so restoring it from
  // there is still the same restore.
  Object.assign(folder.now, { archive: { ...ARCHIVE, jobId: JOB.id }, stageId: "stage", progress: SENT });
  await show(card(JOB));
  await expect.element(page.getByText(/may have been restored all the same/)).toBeVisible();

  await page.getByRole("button", { name: "A folder on this computer" }).click();
  // The second request repeats the first one's reference. Its answer settles the matter, so the
  // third, with the same archive and key, gets a new one.
  for (const count of [2, 3]) {
    await field.fill(KEY);
    await start.click();
    await expect.element(page.getByText("Your clinic is back.")).toBeVisible();
    expect(sent).toHaveLength(count);
  }
  const [first, second, third] = bodies();
  expect(second.clientRef).toBe(first.clientRef);
  expect(third.clientRef).not.toBe(first.clientRef);
});
