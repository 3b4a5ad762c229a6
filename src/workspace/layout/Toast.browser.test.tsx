/*
 * Checks in a real browser that a failure raised from an open dialog is announced and can be
 * dismissed without the typing person losing the field. `Form` raises it on Enter; the test closes
 * it first by mouse, then by keyboard, in both languages.
 */
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { Layer } from "../../kit/layers/Layer.tsx";
import { useStaff } from "../staff-context.tsx";
import { renderStaff } from "../staff-fixture.tsx";
import "../../shell/boot/global.css";

/** A save that fails, in a dialog that stays open. */
function Form() {
  const { showFailure } = useStaff();
  return (
    <Layer kind="dialog" aria-label="Form" onClose={() => {}}>
      <input aria-label="Name" onKeyDown={({ key }) => key === "Enter" && showFailure("Not saved")} />
    </Layer>
  );
}

test.each([
  ["en", "Hide message"],
  ["ar", "إخفاء الرسالة"],
] as const)(
  "in %s a failure is heard, and can be closed by hand or by keyboard while somebody types",
  async (lang, name) => {
    await renderStaff(<Form />, { lang });
    const field = page.getByLabelText("Name");
    // A locator looks the button up anew at each use, so it also finds the second message's
    // button.
    const close = page.getByRole("button", { name });
    await field.click();
    await userEvent.keyboard("{Enter}");
    await expect.element(page.getByRole("alert")).toHaveTextContent("Not saved");
    await expect.element(field).toHaveFocus();
    const { width, height } = close.element().getBoundingClientRect();
    expect([width, height]).toEqual([44, 44]);
    await close.click();
    await expect.element(close).not.toBeInTheDocument();
    // The press must not have moved the focus out of the field.
    await expect.element(field).toHaveFocus();

    await userEvent.keyboard("{Enter}");
    await expect.element(close).toBeVisible();
    // One Tab has to lead from inside the dialog to the button.
    await userEvent.keyboard("{Tab}");
    await expect.element(close).toHaveFocus();
    await userEvent.keyboard("{Enter}");
    await expect.element(close).not.toBeInTheDocument();
    // The focused button is gone, so the focus must have been handed back.
    await expect.element(field).toHaveFocus();
  },
);
