/*
 * Holds back the drawing of a paper, closes it after Print was pressed, and checks that the
 * browser's print is never called.
 */
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { renderStaff } from "../../../workspace/staff-fixture.tsx";
import { PaperActions } from "./PaperActions.tsx";

const drawing = Promise.withResolvers<void>();
// Vitest moves this mock above the imports, so `drawing` may be read only when `whenDrawn` is
// called.
vi.mock("./when-drawn.ts", () => ({ whenDrawn: () => drawing.promise }));

test("a paper that was closed while its logo was on the way isn't printed", async () => {
  const printPage = vi.spyOn(window, "print").mockImplementation(() => {});
  const print = { label: "Print", isReady: true };
  const close = { label: "Close", onClose: () => {} };
  const { unmount } = await renderStaff(<PaperActions title="Receipt" print={print} close={close} />);
  const button = page.getByRole("button", { name: "Print" });
  await button.click();
  await expect.element(button).toHaveAttribute("aria-busy", "true");
  // The paper has to go before the drawing resolves, or printing would be right.
  await unmount();
  drawing.resolve();
  await drawing.promise;
  expect(printPage).not.toHaveBeenCalled();
});
