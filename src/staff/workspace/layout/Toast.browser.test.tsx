/*
 * Raises messages in a real browser and checks that they can be read, closed and acted on without
 * disturbing what somebody is doing. `Form` reports a failure on Enter from a field in an open
 * drawer, and `Save` shows a message with an action to undo; both take their functions from
 * `useStaff`, so they have to be rendered by `renderStaff`. The tests then follow the focus,
 * repeat presses and clicks, and measure the distance to other buttons, also with a smaller visual
 * viewport.
 */
import { type ReactNode, useState } from "react";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { useStaff } from "../staff-context.tsx";
import { renderStaff } from "../staff-fixture.tsx";
import "../../../shell/boot/global.css";

/** A save that fails, in a dialog that stays open. */
function Form({ foot, why = "Not saved" }: { foot?: ReactNode; why?: string }) {
  const { showFailure } = useStaff();
  return (
    <Layer kind="drawer" onClose={() => {}}>
      <LayerFrame title="Form" close={{ "aria-label": "Close" }} foot={foot}>
        <input aria-label="Name" onKeyDown={({ key }) => key === "Enter" && showFailure(why)} />
      </LayerFrame>
    </Layer>
  );
}

/** It goes with its row if `goes`. */
function Save({ undo, goes = false }: { undo: () => void; goes?: boolean }) {
  const { showToast } = useStaff();
  const [isGone, setGone] = useState(false);
  function save(): void {
    // With `goes`, the pressed button disappears while it has the focus, which is the case where
    // the focus moves on to the message's button.
    setGone(goes);
    showToast("Saved", { label: "Undo", run: undo });
  }
  return (
    !isGone && (
      <button type="button" onClick={save}>
        Save
      </button>
    )
  );
}

test.each([
  ["en", "Hide message"],
  ["ar", "إخفاء الرسالة"],
] as const)(
  "in %s a failure is an alert, and can be closed by mouse or keyboard while somebody types",
  async (lang, name) => {
    await renderStaff(<Form />, { lang });
    const field = page.getByLabelText("Name");
    const close = page.getByRole("button", { name });
    await field.click();
    await userEvent.keyboard("{Enter}");
    await expect.element(page.getByRole("alert")).toMatchTextContent("Not saved");
    // The alert must not take the focus, or the next letters would miss the field.
    await expect.element(field).toHaveFocus();
    const { width, height } = close.element().getBoundingClientRect();
    expect([width, height]).toEqual([44, 44]);
    await close.click();
    await expect.element(close).not.toBeInTheDocument();
    await expect.element(field).toHaveFocus();

    await userEvent.keyboard("{Enter}");
    await expect.element(close).toBeVisible();
    await userEvent.keyboard("{Tab}");
    await expect.element(close).toHaveFocus();
    await userEvent.keyboard("{Enter}");
    await expect.element(close).not.toBeInTheDocument();
    // The close button disappears with the focus on it, so the focus has to be led back to the
    // field.
    await expect.element(field).toHaveFocus();
  },
);

test("a slow second press of a key doesn't undo what the first one has done, though the focus is on “Undo” by then", async () => {
  const undo = vi.fn();
  await renderStaff(<Save undo={undo} goes />);
  // Focused without a click, so that only key presses play a part in this test.
  (page.getByRole("button", { name: "Save" }).element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  const button = page.getByRole("button", { name: "Undo" });
  await expect.element(button).toHaveFocus();
  // Comes right after the message appeared, so it has to be ignored, although it lands on “Undo”.
  await userEvent.keyboard("{Enter}");
  await expect.element(button).toHaveFocus();
  expect(undo).not.toHaveBeenCalled();
  // Presses until one counts, so the test needn't know how long presses are ignored. It stops at
  // the first call, hence exactly 1.
  await expect
    .poll(async () => {
      await userEvent.keyboard("{Enter}");
      return undo.mock.calls.length;
    })
    .toBe(1);
});

test("a double click that brings a message neither closes it nor presses its button, which came under the pointer", async () => {
  const undo = vi.fn();
  await renderStaff(<Save undo={undo} />);
  await page.getByRole("button", { name: "Save" }).click();
  // `detail` is the click count, and 2 marks the second half of a double click. The event is sent
  // straight to each button, so the pointer's position doesn't matter.
  const second = new MouseEvent("click", { bubbles: true, detail: 2 });
  for (const name of ["Undo", "Hide message"]) {
    const button = page.getByRole("button", { name });
    await expect.element(button).toBeVisible();
    button.element().dispatchEvent(second);
  }
  expect(undo).not.toHaveBeenCalled();
  // A single click still works, so the buttons were ignoring the double click and aren't simply
  // dead.
  await page.getByRole("button", { name: "Undo" }).click();
  expect(undo).toHaveBeenCalledOnce();
});

test("a failure doesn't cover the dialog's buttons, also above a phone's keyboard", async () => {
  await page.viewport(390, 800);
  // Starts at the full height of the window, which means no keyboard.
  const view = vi.spyOn(VisualViewport.prototype, "height", "get").mockReturnValue(800);
  await renderStaff(<Form foot={<button type="button">Save</button>} />);
  await page.getByLabelText("Name").click();
  await userEvent.keyboard("{Enter}");
  const failure = page.getByRole("alert");
  await expect.element(failure).toBeVisible();
  const save = page.getByRole("button", { name: "Save" });
  // From the failure's lower edge to the button's upper edge; negative as soon as the failure
  // reaches over it.
  const space = () =>
    save.element().getBoundingClientRect().top - failure.element().getBoundingClientRect().bottom;
  await expect.poll(space).toBeGreaterThan(0);

  view.mockReturnValue(450);
  window.visualViewport?.dispatchEvent(new Event("resize"));
  await expect.poll(() => failure.element().getBoundingClientRect().bottom).toBeLessThan(450);
  await expect.poll(space).toBeGreaterThan(0);
  // Restored before the last event, so that listeners read the real height again.
  view.mockRestore();
  window.visualViewport?.dispatchEvent(new Event("resize"));
});

test("a long text that a failure quotes is scrolled, and begins in sight", async () => {
  await page.viewport(390, 700);
  await renderStaff(<Form why={"Composite filling of an upper molar.\n".repeat(40)} />);
  await page.getByLabelText("Name").click();
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("alert")).toBeVisible();
  const alert = page.getByRole("alert").element();
  // A box that grew upwards with its forty lines would begin above the window. The next check
  // shows that the text exceeds the box, so the rest is there to scroll to.
  expect(alert.getBoundingClientRect().top).toBeGreaterThan(0);
  expect(alert.scrollHeight).toBeGreaterThan(alert.clientHeight);
});
