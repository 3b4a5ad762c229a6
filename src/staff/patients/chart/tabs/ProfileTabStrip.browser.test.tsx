/*
 * Runs the tab strip in a real browser, since focus, text direction, layout and animations have to
 * be measured there. A small stateful wrapper feeds each selection back as the current tab, so a
 * key press or click goes through a full round of callback and render. One table drives the
 * keyboard cases, and a second test compares the highlight's box with the box of its tab.
 */
import { useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { ProfileTabStrip } from "./ProfileTabStrip.tsx";
import type { ChartTab } from "./section-keys.ts";

const LABELS = { info: "Information", exam: "Examination", care: "Treatment" };

function Strip({ first }: { first: ChartTab }) {
  const [tab, setTab] = useState(first);
  return <ProfileTabStrip tab={tab} onSelect={setTab} labels={LABELS} panelId="panel" ariaLabel="Sections" />;
}

const open = (first: ChartTab, dir: string) =>
  render(
    <div dir={dir}>
      <Strip first={first} />
    </div>,
  );
const tab = (name: string) => page.getByRole("tab", { name });

// Arrows follow the screen, so in rtl ArrowLeft goes forward. They stop at the ends instead of
// wrapping, and with Control held the strip leaves the key alone.
test.each([
  ["ltr", "info", "{ArrowRight}", "Examination"],
  ["ltr", "info", "{ArrowLeft}", "Information"],
  ["ltr", "care", "{ArrowRight}", "Treatment"],
  ["rtl", "info", "{ArrowLeft}", "Examination"],
  ["rtl", "info", "{ArrowRight}", "Information"],
  ["rtl", "info", "{End}", "Treatment"],
  ["ltr", "care", "{Home}", "Information"],
  ["ltr", "care", "{Control>}{ArrowLeft}{/Control}", "Treatment"],
] as const)("%s: on %s the key %s leads to %s", async (dir, first, key, name) => {
  await open(first, dir);
  await userEvent.tab();
  await userEvent.keyboard(key);
  await expect.element(tab(name)).toHaveFocus();
  await expect.element(tab(name)).toHaveAttribute("aria-selected", "true");
  const inTabOrder = tab("")
    .elements()
    .filter((button) => (button as HTMLElement).tabIndex === 0);
  expect(inTabOrder).toEqual([tab(name).element()]);
});

test.each(["ltr", "rtl"])(
  "%s: the highlight stands under its tab at once, and slides to the next one",
  async (dir) => {
    const { container } = await open("exam", dir);
    const thumb = container.querySelector("[data-tab-thumb]") as HTMLElement;
    const isUnder = (name: string) => {
      const shown = thumb.getBoundingClientRect();
      const button = tab(name).element().getBoundingClientRect();
      return Math.abs(shown.left - button.left) < 1 && Math.abs(shown.width - button.width) < 1;
    };
    // No animation may run on the first render, or the highlight would be seen sliding in from
    // elsewhere.
    expect(thumb.getAnimations()).toEqual([]);
    expect(isUnder("Examination")).toBe(true);
    (tab("Treatment").element() as HTMLElement).click();
    await expect.poll(() => thumb.getAnimations().length).toBe(1);
    await expect.poll(() => isUnder("Treatment")).toBe(true);
  },
);
