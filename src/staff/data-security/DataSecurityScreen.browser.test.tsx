/*
 * Checks, with a stubbed database and two received keys, that the screen shows the oldest key not
 * yet kept, moves on only after it is acknowledged, and drops the dialog once the page memory is
 * forgotten.
 */
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { forgetPageMemory, scopeTo } from "../../data/page-memory.ts";
import { renderStaff } from "../workspace/staff-fixture.tsx";
import { DataSecurityScreen } from "./DataSecurityScreen.tsx";
import { receiveKey } from "./export/received-keys.ts";

test("keys that nobody has kept are shown one after the other, also after the screen was left", async () => {
  scopeTo("clinic", "owner");
  const db = {
    getExportJobs: async () => [],
    listPatients: async () => [],
    getActivity: async () => ({ rows: [] }),
    getSeats: async () => ({ isOwner: true, roster: [], unlinked: 0 }),
  };
  const { show } = await renderStaff(<DataSecurityScreen />, { db });
  const dialog = page.getByRole("dialog");
  receiveKey("first", "AAAA");
  await expect.element(dialog).toMatchTextContent("AAAA");
  await show(null);
  // Arrives while the screen is unmounted, so the keys have to live outside the component.
  receiveKey("second", "BBBB");
  await show(<DataSecurityScreen />);
  await expect.element(dialog).toMatchTextContent("AAAA");
  await dialog.getByRole("checkbox").click();
  await dialog.getByRole("button", { name: "Continue" }).click();
  await expect.element(dialog).toMatchTextContent("BBBB");
  // The second key must be acknowledged by itself: a tick carried over from the first would let it
  // pass unread.
  await expect.element(dialog.getByRole("checkbox")).not.toBeChecked();
  await expect.element(dialog.getByRole("heading")).toHaveFocus();
  forgetPageMemory();
  await vi.waitFor(() => expect(dialog.elements()).toEqual([]));
});
