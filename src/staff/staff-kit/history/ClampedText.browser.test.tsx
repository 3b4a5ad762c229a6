/*
 * Checks in a real browser, where heights can be measured, when ClampedText offers its button.
 */
import "../../../shell/boot/global.css";
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { ClampedText } from "./ClampedText.tsx";

test("a text that fits has no button for the rest, although its letters are taller than its line", async () => {
  const text = (name: string, words: number) => (
    <ClampedText name={name} text={"تقويم ".repeat(words)} lines={1} isExpanded={false} onExpand={() => {}} />
  );
  await renderStaff(
    <div style={{ width: 300, lineHeight: 0.8 }}>
      {text("short", 2)}
      {text("long", 40)}
    </div>,
  );
  // With a line height of 0.8 letters stick out of both texts. A button on the short one too would
  // make this locator ambiguous.
  const more = page.getByRole("button", { name: "Show more" });
  await expect.element(more).toHaveAttribute("data-bl-more", "long");
});
