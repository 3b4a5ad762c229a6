/*
 * Walks through the grid with the keyboard in both languages, with a button after it to show where
 * the Tab key goes next.
 */
import { useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { SlotGrid } from "./SlotGrid.tsx";
import { slotGrid } from "./slot-grid-fixture.ts";

const { hours } = slotGrid("09:00* 09:15 09:30* 09:45 10:00");

/**
 * `SlotGrid` doesn't keep the picked time itself, so this parent does.
 */
function Picker() {
  const [picked, pick] = useState("");
  return (
    <>
      <SlotGrid hours={hours} picked={picked} onPick={pick} quarterMark="data-time" />
      <button type="button">Save</button>
    </>
  );
}

const button = (name: string) => page.getByRole("button", { name });

test.each(["en", "ar"] as const)(
  "in %s the grid is one stop of the Tab key, and arrows skip taken times",
  async (lang) => {
    await renderStaff(<Picker />, { lang });
    await userEvent.tab();
    await expect.element(button("09:15")).toHaveFocus();
    // From 09:15 the arrow passes over 09:30, which is taken, and Enter picks 09:45. The right
    // arrow leads to later times in Arabic too.
    await userEvent.keyboard("{ArrowRight}{Enter}");
    await expect.element(button("09:45")).toHaveAttribute("aria-pressed", "true");
    await userEvent.tab();
    await expect.element(button("Save")).toHaveFocus();
    // Going back must land on 09:45, the time last reached, and not on 09:15, the first free one.
    await userEvent.tab({ shift: true });
    await expect.element(button("09:45")).toHaveFocus();
  },
);
