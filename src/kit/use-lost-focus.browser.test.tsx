/*
 * Takes a form in a dialog through a save in a real browser, and looks whether the heading gets
 * the focus once the button is gone.
 */
import { useRef } from "react";
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { Layer } from "./layers/Layer.tsx";
import { useLostFocus } from "./use-lost-focus.ts";

type State = "typed" | "saving" | "saved";

function Section({ state }: { state: State }) {
  const heading = useRef<HTMLHeadingElement>(null);
  return (
    <section {...useLostFocus(heading)}>
      <h2 ref={heading} tabIndex={-1}>
        Advice
      </h2>
      {state !== "saved" && (
        <button type="button" disabled={state === "saving"}>
          Save
        </button>
      )}
    </section>
  );
}

const Dialog = (props: { state: State }) => (
  <Layer kind="dialog" aria-label="Patient" onClose={() => {}}>
    <Section {...props} />
  </Layer>
);

test("in a dialog too, a section gets the focus when its form closes after a save", async () => {
  const { rerender } = await render(<Dialog state="typed" />);
  await page.getByRole("button", { name: "Save" }).click();
  await rerender(<Dialog state="saving" />);
  // Disabling the focused button loses the focus, which the browser may do a little later, hence
  // the poll.
  await expect.poll(() => document.activeElement?.matches("body, [data-layer]")).toBe(true);
  // The hook counts focus on the dialog itself as lost, as it does on the page's body, so this
  // must not stop it.
  document.querySelector<HTMLElement>("[data-layer]")?.focus();
  await rerender(<Dialog state="saved" />);
  await expect.element(page.getByRole("heading")).toHaveFocus();
});
