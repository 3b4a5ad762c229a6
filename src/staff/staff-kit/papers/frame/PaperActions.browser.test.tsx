/*
 * Checks what holds back `window.print` after the button is pressed: a write that is still under
 * way, a refused write, and a paper that was closed meanwhile. Promises that the tests settle by
 * hand keep each wait open long enough to look at it.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { asUnderWay } from "../../../../data/offline/writes/under-way.ts";
import { renderStaff } from "../../../workspace/staff-fixture.tsx";
import { PaperActions } from "./PaperActions.tsx";

let drawing = Promise.withResolvers<void>();
// Reads `drawing` at each call, so a test can put a fresh promise there before it presses the
// button.
vi.mock("./when-drawn.ts", () => ({ whenDrawn: () => drawing.promise }));

const button = page.getByRole("button", { name: "Print" });
const sheet = (
  <PaperActions
    title="Receipt"
    print={{ label: "Print", isReady: true, readAgain: async () => {} }}
    close={{ label: "Close", onClose: () => {} }}
  />
);
const printPage = vi.spyOn(window, "print").mockImplementation(() => {});
beforeEach(() => printPage.mockClear());

test.each([
  ["once the charge that was typed just before is saved", async () => {}, 1],
  ["not without a charge that the clinic has refused", () => Promise.reject(new Error("refused")), 0],
])("a paper is printed %s", async (_when, answer, times) => {
  const answered = Promise.withResolvers<void>();
  // The `catch` keeps the refused case from ending as an unhandled rejection in the test itself.
  void asUnderWay(() => answered.promise.then(answer)).catch(() => {});
  drawing.resolve();
  await renderStaff(sheet);
  await button.click();
  await expect.element(button).toHaveAttribute("aria-busy", "true");
  expect(printPage).not.toHaveBeenCalled();
  answered.resolve();
  await expect.element(button).toHaveAttribute("aria-busy", "false");
  expect(printPage).toHaveBeenCalledTimes(times);
});

test("a paper that was closed while its logo was on the way isn't printed", async () => {
  drawing = Promise.withResolvers<void>();
  const { unmount } = await renderStaff(sheet);
  await button.click();
  await expect.element(button).toHaveAttribute("aria-busy", "true");
  // Unmounting empties the `card` ref, which `printPaper` looks at after its waits.
  await unmount();
  drawing.resolve();
  await drawing.promise;
  expect(printPage).not.toHaveBeenCalled();
});
