/*
 * Follows openReport from the click to the shown or delivered file, with fetch scripted and
 * deliverFile mocked. Real tabs are opened through a spy that keeps them in a list, so a test can
 * look into the waiting tab, close it, or see that it was closed. The tests hold back or refuse
 * the answer to reach the moments in between: a closed tab, a lost session, a sign-out. Tabs,
 * globals and the navigation hook are put back after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { installPhone } from "../../../doubles/phone.ts";
import { watchPortalSession } from "../../data/api/portal/requests.ts";
import { forgetPageMemory } from "../../data/page-memory.ts";
import { scriptFetch, status } from "../../data/requests/fetch-fixture.ts";
import { setShellNavigate } from "../../data/requests/session-hooks.ts";
import { deliverFile } from "./deliver-file.ts";
import { openReport, reportFileName } from "./open-report.ts";

// Vitest lifts this above the imports, so open-report.ts gets the mock too.
vi.mock("./deliver-file.ts", () => ({ deliverFile: vi.fn() }));
const delivered = vi.mocked(deliverFile);

const URL_OF_FILE = "/api/staff/media/m1/file";
const PDF = "%PDF-1.4\n%%EOF";
/**
 * Gives a function and not a response, because the body of a response can be read only once.
 */
const sent = (type: string, name?: string) => () =>
  new Response(PDF, {
    headers: {
      "content-type": type,
      ...(name && { "content-disposition": `attachment; filename="${name}"` }),
    },
  });

/** The tabs that were opened; null for one that the browser refused. */
const tabs: (Window | null)[] = [];
/**
 * Taken before the spy is set, or the spy would call itself. It is bound because open has to be
 * called on a window.
 */
const openTab = window.open.bind(window);

beforeEach(() => {
  // openReport reads seam and cancelled from the result, so the mock needs one even where a test
  // doesn't care about it.
  delivered.mockReset().mockResolvedValue({ seam: "web-anchor", cancelled: false, path: null });
  tabs.length = 0;
  vi.spyOn(window, "open").mockImplementation((...given) => {
    const tab = openTab(...given);
    tabs.push(tab);
    return tab;
  });
});

afterEach(() => {
  for (const tab of tabs) tab?.close();
  delete window.TavrinPhone;
  setShellNavigate(null);
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test("a PDF opens in a tab that stood open before the file was there, and can't reach the app", async () => {
  // A name made of markup shows that the title is set as text: no image may appear in the tab.
  const name = "<img src=x onerror=alert(1)>";
  const answer = Promise.withResolvers<Response>();
  scriptFetch(() => answer.promise);
  const released = vi.spyOn(URL, "revokeObjectURL");
  const opened = openReport(URL_OF_FILE, name, "");
  // openReport has not been awaited yet. The tab is there because it is opened before the first
  // await, still within the click.
  const [tab] = tabs as [Window];
  expect([tab.document.title, tab.document.images.length, tab.opener]).toEqual([`${name}.pdf`, 0, null]);

  answer.resolve(sent("application/pdf")());
  expect(await opened).toEqual({ seam: "web-tab", cancelled: false });
  // The tab moves to the new address some time after location.replace has returned, hence the
  // polling.
  await expect.poll(() => tab.location.href).toMatch(/^blob:/);
  const { href } = tab.location;
  // Brings back the real fetch, which is needed to read the blob address.
  vi.unstubAllGlobals();
  expect(await (await fetch(href)).text()).toBe(PDF);
  expect(released).not.toHaveBeenCalled();
  tab.close();
  // A check that runs once a second notices the closed tab and releases the address.
  await expect.poll(() => released.mock.calls).toEqual([[href]]);
});

test("somebody who closes the waiting tab gets no download instead", async () => {
  const answer = Promise.withResolvers<Response>();
  scriptFetch(() => answer.promise);
  const opened = openReport(URL_OF_FILE, "scan", "");
  // The tab is closed before the answer comes, so openReport finds it closed and stops before it
  // would show or deliver the file.
  tabs[0]?.close();
  answer.resolve(sent("application/pdf")());
  expect(await opened).toEqual({ seam: "web-tab", cancelled: true });
  expect(delivered).not.toHaveBeenCalled();
});

test("the waiting tab closes when the session is lost, though the file's request never ends then", async () => {
  const navigate = vi.fn();
  setShellNavigate(navigate);
  scriptFetch(() => status(401));
  void openReport(URL_OF_FILE, "scan", "");
  await expect.poll(() => navigate.mock.calls).toHaveLength(1);
  expect(tabs[0]?.closed).toBe(true);
});

test("a patient whose session has ended is led to their own sign-in, and the waiting tab closes", async () => {
  const staffSignIn = vi.fn();
  setShellNavigate(staffSignIn);
  // The spy runs the real forgetPageMemory, so the end of the session has its effect on the page
  // here as well.
  const patientLeaves = vi.fn(forgetPageMemory);
  const stopWatching = watchPortalSession({ isOther: () => false, end: patientLeaves });
  const sent = scriptFetch(() => status(401));
  void openReport("/api/portal/media/m1/file", "scan", "");
  await expect.poll(() => tabs[0]?.closed).toBe(true);
  stopWatching();
  expect(patientLeaves).toHaveBeenCalledOnce();
  expect(sent.map(({ url }) => url)).toEqual(["/api/portal/media/m1/file"]);
  expect(staffSignIn).not.toHaveBeenCalled();
});

test("a report that is still loading when somebody signs out is not opened", async () => {
  // Behaves like a real fetch that is under way: it stays open until its signal aborts, then
  // rejects with the signal's reason.
  const sent = scriptFetch(({ init }) => {
    const { promise, reject } = Promise.withResolvers<Response>();
    init?.signal?.addEventListener("abort", () => reject(init.signal?.reason));
    return promise;
  });
  const opened = openReport(URL_OF_FILE, "scan", "");
  // The request has to be on its way first, otherwise the sign-out would not interrupt anything.
  await expect.poll(() => sent).toHaveLength(1);
  forgetPageMemory();
  // An abort is not a ReportOpenError, so openReport wraps it in one with status 0.
  await expect(opened).rejects.toMatchObject({ status: 0 });
  expect(tabs[0]?.closed).toBe(true);
});

test.each<[string, () => Response, number, string]>([
  ["a refusal", () => status(403), 403, "report stream → 403"],
  ["a page", sent("Text/HTML"), 415, "report stream is text/html, not application/pdf"],
  [
    "no answer",
    () => {
      throw new TypeError("Failed to fetch");
    },
    0,
    "ApiNetworkError: the request did not reach the server — /api/staff/media/m1/file",
  ],
])("%s instead of the PDF closes the tab and is told", async (_what, answer, code, message) => {
  scriptFetch(answer);
  await expect(openReport(URL_OF_FILE, "scan", "")).rejects.toMatchObject({
    name: "ReportOpenError",
    status: code,
    message,
  });
  expect(tabs[0]?.closed).toBe(true);
  expect(delivered).not.toHaveBeenCalled();
});

test("a file that browsers don't show is downloaded, with its own ending and without a tab", async () => {
  // The ending "mhd" from the header wins over the one that the content type would give.
  scriptFetch(sent("application/octet-stream", "file-2026-01-05.mhd"));
  expect(await openReport(URL_OF_FILE, "لثة", "أين؟", "application/octet-stream")).toEqual({
    seam: "web-anchor",
    cancelled: false,
  });
  const [file, name, options] = delivered.mock.calls[0] ?? [];
  expect([file?.type, name, options]).toEqual([
    "application/octet-stream",
    "لثة.mhd",
    { chooserTitle: "أين؟" },
  ]);
  expect(tabs).toEqual([]);
});

// In these cases no waiting tab exists, so openReport goes straight to deliverFile. The null in
// the first row replaces the spy that records tabs, which leaves the list empty.
test.each<[string, () => void]>([
  ["the browser opens no tab", () => vi.mocked(window.open).mockReturnValue(null)],
  ["the browser shows no PDF", () => vi.spyOn(navigator, "pdfViewerEnabled", "get").mockReturnValue(false)],
  ["the phone app is around the page", () => installPhone()],
])("a PDF is handed over as a file when %s", async (_why, given) => {
  given();
  // The type only has to start with the expected one. The file is then given the plain type,
  // without the charset.
  scriptFetch(sent("application/pdf; charset=binary"));
  expect(await openReport(URL_OF_FILE, "scan", "")).toEqual({ seam: "web-anchor", cancelled: false });
  const [file, name] = delivered.mock.calls[0] ?? [];
  expect([file?.type, name]).toEqual(["application/pdf", "scan.pdf"]);
  expect(tabs).toEqual([]);
});

// "jpeg" and "jpg" are the same format, so nothing is added. "scan.dcm" is another format and gets
// a second ending. A blank name gets no ending and falls back to "report.pdf".
test.each([
  ["scan.jpeg", "jpg", "scan.jpeg"],
  ["Report-2024-05-01", "pdf", "Report-2024-05-01.pdf"],
  ["scan.dcm", "pdf", "scan.dcm.pdf"],
  ["../x", "bin", "-x.bin"],
  [" ", "pdf", "report.pdf"],
])("%j as %s is named %s", (name, ext, expected) => {
  expect(reportFileName(name, ext)).toBe(expected);
});
