/*
 * Opens the dialog with a well-formed key or an odd one and works it by keyboard, mouse, clipboard
 * and a double of the desktop shell. The tests hold it to three rules: only the ticked box opens
 * the way out, a failed or abandoned copy or save isn't shown as done, and an unreadable key is
 * still shown.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { installDesktop } from "../../../../doubles/desktop.ts";
import { recoveryKeyText } from "../../../data/tables/recovery-key.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { RecoveryKeyReveal } from "./RecoveryKeyReveal.tsx";

const KEY = recoveryKeyText(new Uint8Array(32).fill(7));

const onAcknowledged = vi.fn();
const reveal = (display = KEY) => (
  <RecoveryKeyReveal display={display} clinicName="Nakhla Dental" onAcknowledged={onAcknowledged} />
);

const dialog = page.getByRole("dialog", { name: "Your recovery key" });
/**
 * Exact names matter, because the copy button changes its name from "Copy" to "Copied" once the
 * copy has succeeded.
 */
const button = (name: string) => dialog.getByRole("button", { name, exact: true });
const tick = dialog.getByRole("checkbox");
const doubt = dialog.getByText("We could not verify this key’s check characters");

// The shell's marks sit on the page itself, so the next test would otherwise still run as the
// desktop app.
afterEach(() => {
  vi.restoreAllMocks();
  onAcknowledged.mockReset();
  delete document.documentElement.dataset.shell;
  delete window.TavrinDesktop;
});

test("the dialog closes only for somebody who says that the key is kept", async () => {
  await renderStaff(reveal());
  await expect.element(dialog.getByRole("heading")).toHaveFocus();
  await expect.element(doubt).not.toBeInTheDocument();
  await userEvent.keyboard("{Escape}");
  // Presses near the corner of the layer, outside the dialog's content. Like Escape before it,
  // this must not close anything.
  await userEvent.click(document.querySelector("[data-layer]") as Element, { position: { x: 3, y: 3 } });
  await expect.element(button("Continue")).toBeDisabled();
  // Going backwards from the heading wraps round to the end. The tick is last there, since a
  // disabled button takes no focus.
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
  await expect.element(tick).toHaveFocus();
  // The space ticks the box, which enables the button in time for the Tab.
  await userEvent.keyboard(" {Tab}");
  await expect.element(button("Continue")).toHaveFocus();
  expect(onAcknowledged).not.toHaveBeenCalled();
  await userEvent.keyboard("{Enter}");
  expect(onAcknowledged).toHaveBeenCalledOnce();
});

test("a key counts as copied or saved only once it is", async () => {
  const copied = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  copied.mockRejectedValueOnce(new Error("refused"));
  // Kept in a variable because the test changes the answers between presses. Null stands for a
  // chooser that was closed.
  const answers: NonNullable<Parameters<typeof installDesktop>[0]>["answers"] = {
    "plugin:dialog|open": { gives: null },
    t7_save_file: { fails: "disk full" },
  };
  installDesktop({ answers });
  await renderStaff(reveal());
  await button("Copy").click();
  await vi.waitFor(() => expect(copied).toHaveBeenCalledWith(KEY));
  await button("Save as a text file").click(); // and closes the chooser
  // One call means that only the chooser was asked, and no file was written.
  await expect.poll(() => window.desktopDouble?.calls.length).toBe(1);

  answers["plugin:dialog|open"] = { gives: "D:\\keys" };
  await button("Save as a text file").click();
  await expect.element(page.getByText("Could not save the file")).toBeVisible();
  // Finding the button under its old name shows that the refused copy didn't count.
  await button("Copy").click();
  await expect.element(button("Copied")).toBeVisible();

  answers.t7_save_file = { gives: "D:\\keys\\backup key.txt" };
  await button("Save as a text file").click();
  const saved = () => window.desktopDouble?.calls.at(-1)?.with as { fileName?: string; bytes: number[] };
  await expect.poll(() => saved().fileName).toBe("backup key.txt");
  // The key must stand on a line of its own, with its separators, as it was displayed.
  expect(new TextDecoder().decode(Uint8Array.from(saved().bytes)).split("\n")).toContain(KEY);
});

test("a key that can't be checked is shown all the same, with a warning", async () => {
  await renderStaff(reveal("ABCD-EF"));
  await expect.element(dialog.getByText("ABCD", { exact: true })).toBeVisible();
  await expect.element(doubt).toBeVisible();
});
