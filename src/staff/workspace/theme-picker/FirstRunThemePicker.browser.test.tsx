/*
 * Opens the picker with a mocked `setPalette` and checks when the question shows and what each way
 * out of it leaves behind. The answer lies in localStorage, which is emptied before each test, so
 * each begins as on a new device unless it prepares something.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { renderStaff } from "../staff-fixture.tsx";
import { FirstRunThemePicker } from "./FirstRunThemePicker.tsx";

const setPalette = vi.fn();
beforeEach(() => {
  localStorage.clear();
  setPalette.mockClear();
});
// Puts back `Storage.prototype.getItem`, or the case that makes it throw would break the tests
// after it.
afterEach(() => vi.restoreAllMocks());

const picker = page.getByRole("dialog", { name: "Choose your interface colour" });
const open = (palette: "sapphire" | "onyx" = "sapphire") =>
  renderStaff(<FirstRunThemePicker />, { staff: { palette, setPalette } });

test.each([
  ["has chosen a theme", () => localStorage.setItem("dc_palette", "navy")],
  ["has been asked", () => localStorage.setItem("dc_theme_seen", "1")],
  [
    "can't keep the answer",
    () =>
      vi.spyOn(Storage.prototype, "getItem").mockImplementation(() => {
        throw new DOMException("", "SecurityError");
      }),
  ],
])("the question doesn't show on a device that %s", async (_, prepare) => {
  // Has to come before the picker opens, which asks the storage only when it mounts.
  prepare();
  await open();
  await expect.element(picker).not.toBeInTheDocument();
});

const press = (name: string) => page.getByRole("button", { name }).click();
test.each([
  ["Confirm", () => userEvent.keyboard("{Enter}"), ["onyx", true]],
  ["Skip for now", () => press("Skip for now"), ["sapphire", false]],
  ["Escape", () => userEvent.keyboard("{Escape}"), ["sapphire", false]],
])("%s ends the preview, and the question doesn't come again", async (_, end, last) => {
  const { show } = await open("onyx");
  await expect.element(page.getByRole("button", { name: "Confirm" })).toHaveFocus();
  await expect.element(page.getByRole("button", { name: "Onyx" })).toHaveAttribute("aria-pressed", "true");
  await end();
  await expect.element(picker).not.toBeInTheDocument();
  // Exactly one call is expected. The mock changes nothing, so the palette is onyx throughout:
  // Confirm passes it on, and the other two go back to sapphire.
  expect(setPalette.mock.calls).toEqual([last]);
  // A new key makes React mount it afresh, so the storage is asked again. With the same key it
  // would merely stay closed.
  await show(<FirstRunThemePicker key="next" />);
  await expect.element(picker).not.toBeInTheDocument();
});
