/*
 * Tries out themes on the palette card and checks two things: which theme the app shows, and which
 * one is stored. `Workspace` stands in for the app, with a palette that really changes, and the
 * card can be taken out of it while the palette lives on. The tests press swatches, then save,
 * cancel or leave, and compare `shown` with `stored()`. A theme that was only tried must never
 * reach the storage, and leaving must bring back the saved one.
 */
import { StrictMode, useState } from "react";
import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import type { StaffThemeId } from "../../../shell/boot/theme-mode.ts";
import { StaffContextProvider, useStaff } from "../../workspace/staff-context.tsx";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { ThemePaletteCard } from "./ThemePaletteCard.tsx";

/**
 * Set at each rendering of `Workspace`, so that a test can read the palette from outside React.
 */
let shown: StaffThemeId;

/** The workspace with colours that change, as in the app. */
function Workspace({ isInSettings }: { isInSettings: boolean }) {
  // The object given to the card below inherits everything else from `staff` and covers just
  // `palette` and `setPalette`, without changing `staff` itself.
  const staff = useStaff();
  const [palette, setShown] = useState<StaffThemeId>("sapphire");
  const setPalette = (theme: StaffThemeId, persist = true) => {
    if (persist) localStorage.setItem("dc_palette", theme);
    setShown(theme);
  };
  shown = palette;
  return (
    <StaffContextProvider value={Object.assign(Object.create(staff), { palette, setPalette })}>
      {isInSettings && <ThemePaletteCard />}
    </StaffContextProvider>
  );
}

/**
 * `StrictMode` runs effects, their clean-up and the effects again on mounting. A card that reverts
 * the theme in a clean-up must not take that for somebody leaving.
 */
async function open() {
  const { show } = await renderStaff(
    <StrictMode>
      <Workspace isInSettings />
    </StrictMode>,
  );
  // Keeps `Workspace` in place and removes just the card, so the palette shows what the card did
  // on its way out.
  const leave = () =>
    show(
      <StrictMode>
        <Workspace isInSettings={false} />
      </StrictMode>,
    );
  return { leave };
}

const swatch = (name: string) => page.getByRole("button", { name });
const hint = page.getByText("Unsaved — save the theme.");
const reverted = page.getByText("Theme not saved — reverted to the saved one.");
const stored = () => localStorage.getItem("dc_palette");

// The tests share one storage; a theme saved by one would otherwise be the saved theme of the
// next.
beforeEach(() => localStorage.clear());

test.each([
  ["the saved theme's swatch", "Light Blue"],
  ["Cancel", "Cancel"],
])("a theme is tried without storing it, until %s is pressed", async (_, end) => {
  const { leave } = await open();
  await swatch("Onyx").click();
  await swatch("Purple").click();
  expect(shown).toBe("plum");
  await expect.element(hint).toBeVisible();
  await swatch(end).click();
  await expect.element(hint).not.toBeInTheDocument();
  expect(shown).toBe("sapphire");
  // Cancel is gone after it was pressed, so the focus goes to the saved theme's swatch in both
  // cases.
  await expect.element(swatch("Light Blue")).toHaveFocus();
  await leave();
  // Coming back to the saved theme doesn't store it either.
  expect(stored()).toBeNull();
  await expect.element(reverted).not.toBeInTheDocument();
});

test("a saved theme stays, also after the next one was only tried", async () => {
  const { leave } = await open();
  await swatch("Onyx").click();
  await swatch("Save theme").click();
  await expect.element(page.getByText("Theme saved")).toBeVisible();
  await expect.element(hint).not.toBeInTheDocument();
  expect(stored()).toBe("onyx");
  await swatch("Purple").click();
  await leave();
  await expect.element(reverted).toBeVisible();
  // It comes back to the theme saved a moment ago, not to the "sapphire" from the start.
  expect([shown, stored()]).toEqual(["onyx", "onyx"]);
});

test("a theme that another tab has saved meanwhile is the one to come back to", async () => {
  const { leave } = await open();
  await swatch("Onyx").click();
  // A page gets no "storage" event for its own writes, so the card can learn of "navy" only by
  // reading the storage again.
  localStorage.setItem("dc_palette", "navy");
  await leave();
  await expect.element(reverted).toBeVisible();
  expect([shown, stored()]).toEqual(["navy", "navy"]);
});
