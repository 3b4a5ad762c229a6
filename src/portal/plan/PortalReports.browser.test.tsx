/*
 * Checks the list of reports in a real browser, with scripted answers in place of the server and a
 * mocked openReport in place of the opening of files. The tests follow two separate paths: a press
 * that opens a report, which may be slow, fail or find it gone, and the reading of the list, which
 * may be late, malformed, refused or repeated. A rule that runs through them is that a failed read
 * is neither shown as an empty list nor allowed to wipe out a list that is already there.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import type { SharedReport } from "../../data/records/portal.ts";
import { scriptFetch, status } from "../../data/requests/fetch-fixture.ts";
import { openReport, ReportOpenError } from "../../shell/files/open-report.ts";
import { PortalReports } from "./PortalReports.tsx";

vi.mock("../../shell/files/open-report.ts", async (original) => ({
  ...(await original<object>()),
  openReport: vi.fn(),
}));
const opened = vi.mocked(openReport);

/**
 * The id doubles as caption and as part of the address, so a row can be found by it. Only
 * "estimate" lacks a content type, which lets one test see how null is passed on.
 */
const report = (id: string): SharedReport => ({
  id,
  type: "pdf",
  contentType: id === "estimate" ? null : "application/pdf",
  caption: id,
  captionAr: "",
  createdAt: "2025-05-01T10:00:00.000Z",
  bytes: 1536,
  url: `/api/portal/media/${id}/file`,
});

const EMPTY = "No reports have been shared with you yet.";

// A full reset also drops answers that were queued for one call but not used, so they can't leak
// into the next test.
beforeEach(() => void opened.mockReset());
// Runs after a failed test as well; otherwise faked timers would stay on and stall the waits of
// the tests that follow.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("only the report that is being opened waits; one that fails says so until the next press", async () => {
  scriptFetch(() => Response.json([report("estimate"), report("x-ray")]));
  // Both openings are held open by hand, so the test sets the order in which they end: the first
  // fails while the second is still under way.
  const first = Promise.withResolvers<never>();
  const second = Promise.withResolvers<{ seam: "web-tab"; cancelled: boolean }>();
  opened.mockReturnValueOnce(first.promise).mockReturnValueOnce(second.promise);
  await render(<PortalReports isAr={false} />);
  // Found through its row, as the text of the button itself changes from "Open" to "Opening…" and
  // is the same in each row.
  const button = (id: string) => page.getByRole("listitem").filter({ hasText: id }).getByRole("button");

  await button("estimate").click();
  // The missing content type arrives as undefined, not as null.
  expect(opened).toHaveBeenCalledWith(
    "/api/portal/media/estimate/file",
    "estimate",
    "Save report",
    undefined,
  );
  await expect.element(button("estimate")).toMatchTextContent("Opening…");
  await expect.element(button("estimate")).toBeDisabled();
  // Pressed while the first is still opening, which works only because the wait disables a single
  // button.
  await button("x-ray").click();
  // When "estimate" fails, "x-ray" is the one marked as opening, and the failure must not clear
  // that mark.
  first.reject(new Error("no network"));
  await expect.element(page.getByRole("alert")).toMatchTextContent("Could not open the report — try again.");
  await expect.element(button("x-ray")).toMatchTextContent("Opening…");
  second.resolve({ seam: "web-tab", cancelled: false });
  await expect.element(button("x-ray")).toMatchTextContent("Open");
  // The message goes when a new press starts; a success by itself doesn't remove it.
  opened.mockResolvedValueOnce({ seam: "web-tab", cancelled: false });
  await button("estimate").click();
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
});

test("whoever opens the last report of a long list sees that it failed", async () => {
  // The message is drawn above the list while the pressed button is at the end of 40 rows, so
  // being in the document isn't enough: it has to be within the window.
  const reports = Array.from({ length: 40 }, (_, place) => report(`scan ${place}`));
  scriptFetch(() => Response.json(reports));
  opened.mockRejectedValueOnce(new Error("no network"));
  await render(<PortalReports isAr={false} />);
  await page.getByRole("button").last().click();
  await expect.element(page.getByRole("alert")).toBeInViewport();
});

test.each([320, 190])("a long name and the button both have their place on %s pixels", async (width) => {
  // 145 characters, far more than fit on one line at either width.
  const name = "panorama of the other clinic ".repeat(5);
  scriptFetch(() => Response.json([{ ...report("x-ray"), caption: name }]));
  const { container } = await render(
    <div style={{ width }}>
      <PortalReports isAr={false} />
    </div>,
  );
  const button = page.getByRole("button", { name: "Open" });
  await expect.element(button).toBeVisible();
  // Worked out from the given width, since a row that overflows must be compared with the room
  // that it was meant to have.
  const end = container.getBoundingClientRect().left + width;
  expect(button.element().getBoundingClientRect().right).toBeLessThan(end);
  // The first paragraph is the name of the report, as neither an error nor the empty message
  // stands before it. It must keep over 100 pixels even when the whole is 190 wide.
  expect(page.getByRole("paragraph").first().element().clientWidth).toBeGreaterThan(100);
});

test("a late answer never replaces a newer list, and what is no list isn't an empty one", async () => {
  const late = Promise.withResolvers<Response>();
  // Only the first request hangs; the one caused by the new key is answered at once and so
  // overtakes it.
  scriptFetch(({ before }) => (before === 0 ? late.promise : Response.json([report("x-ray")])));
  const { rerender } = await render(<PortalReports isAr={false} reloadKey={1} />);
  // While nothing has been answered yet, the list is unknown and must not be called empty.
  expect(page.getByText(EMPTY).elements()).toHaveLength(0);
  await rerender(<PortalReports isAr={false} reloadKey={2} />);
  await expect.element(page.getByText("x-ray")).toBeVisible();
  late.resolve(Response.json([]));
  // Nothing visible should happen, so there is nothing to wait for. The pause gives the late empty
  // list time to do its harm if it could.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(page.getByText("x-ray")).toBeVisible();

  // A valid answer with status 200, but an object instead of an array. It counts as a failed read,
  // so the old list stays, with a line saying how old it is.
  scriptFetch(() => Response.json({ items: [] }));
  await rerender(<PortalReports isAr={false} reloadKey={3} />);
  await expect.element(page.getByText(/^As of .* may have changed/)).toBeVisible();
  await expect.element(page.getByText("x-ray")).toBeVisible();
});

test("a list that couldn't be read isn't called empty; it comes by a press, or by itself", async () => {
  // The first read and the one by Retry both fail; the third succeeds.
  scriptFetch(({ before }) => (before < 2 ? status(503) : Response.json([report("x-ray")])));
  // Only these two are faked, so that the test decides when the automatic try comes while the rest
  // of the clock runs on.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  await render(<PortalReports isAr={false} />);
  const unread = page.getByText("Your reports could not be loaded.");
  await expect.element(unread).toBeVisible();
  await page.getByRole("button", { name: "Retry" }).click();
  await expect.element(unread).toBeVisible();
  expect(page.getByText(EMPTY).query()).toBeNull();
  // Nobody presses this time: the third request has to come from the timer.
  vi.advanceTimersByTime(8000);
  await expect.element(page.getByText("x-ray")).toBeVisible();
});

test("reports come and go while the patient looks, as the clinic shares and hides them", async () => {
  let shared = [report("x-ray")];
  // The list is looked up when a request is answered, so assigning another array to shared is
  // enough to change the next answer.
  const answerShared = () => scriptFetch(() => Response.json(shared));
  answerShared();
  await render(<PortalReports isAr={false} />);
  await expect.element(page.getByText("x-ray")).toBeVisible();
  shared = [report("estimate")];
  // The window getting focus again stands for the patient coming back to the page.
  window.dispatchEvent(new Event("focus"));
  await expect.element(page.getByText("estimate")).toBeVisible();
  await expect.element(page.getByText("x-ray")).not.toBeInTheDocument();

  // This replaces the earlier script, and its record of requests starts empty, so a length of 1
  // proves that the return itself asked again.
  const asked = scriptFetch(() => status(503));
  window.dispatchEvent(new Event("focus"));
  await expect.poll(() => asked.length).toBe(1);
  await expect.element(page.getByText(/^As of .* may have changed/)).toBeVisible();
  await expect.element(page.getByText("estimate")).toBeVisible();

  shared = [];
  answerShared();
  // The report was withdrawn after the list was drawn. The press must explain that and also fetch
  // the list anew, which is now empty; the message stays above it.
  opened.mockRejectedValueOnce(new ReportOpenError(404, "report stream → 404"));
  await page.getByRole("button", { name: "Open" }).click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("no longer available");
  await expect.element(page.getByText(EMPTY)).toBeVisible();
});
