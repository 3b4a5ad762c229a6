/*
 * Watches the browser's own list of fetched files to see that `useOfflineScreens` gets two tables
 * only once there is a network, and that the data source then uses them without fetching again.
 */
import { expect, test } from "vitest";
import { renderHook } from "vitest-browser-react";
import { createClinicSource } from "../../../data/api/clinic-source.ts";
import { useOfflineScreens } from "./use-offline-screens.ts";

/** The app's own tables that this page has fetched. */
const fetched = () =>
  performance
    .getEntriesByType("resource")
    .flatMap(({ name }) => /\/(specialty-sections|glyphs)\.ts/.exec(name)?.[1] ?? [])
    .sort();

test("the sections of the history sheet and the symbols are fetched while there is a network", async () => {
  const { rerender } = await renderHook((isOffline?: boolean) => useOfflineScreens(isOffline ?? true));
  // The first render passes no argument, which the callback turns into offline.
  expect(fetched()).toEqual([]);
  await rerender(false);
  // The loading waits for a delay and an idle moment, so the list is polled.
  await expect.poll(fetched, { timeout: 5000 }).toEqual(["glyphs", "specialty-sections"]);
  const source = createClinicSource();
  expect(await source.getSpecialtySections()).toHaveLength(9);
  expect(await source.getGlyphCategories()).toHaveLength(8);
  // Still two entries after both reads.
  expect(fetched()).toHaveLength(2);
});
