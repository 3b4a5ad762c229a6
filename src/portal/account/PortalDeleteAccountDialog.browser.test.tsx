/*
 * Drives the dialog for deletion with mocked callbacks, first while the request is being sent and
 * then at rest. The same mocks serve both renderings, so the counts at the end cover the whole
 * test.
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { texts as t } from "../dictionary/en.ts";
import { PortalDeleteAccountDialog } from "./PortalDeleteAccountDialog.tsx";

test("the request for deletion can be closed and sent, but neither while it is on its way", async () => {
  const calls = { onReasonChange: vi.fn(), onCancel: vi.fn(), onConfirm: vi.fn() };
  const dialog = (busy: boolean) => <PortalDeleteAccountDialog t={t} busy={busy} reason="Mov" {...calls} />;
  const { rerender } = await render(dialog(true));
  // Forced, because an ordinary click would wait for the button to become usable; here the press
  // itself must have no effect.
  await page.getByText("Sending…").click({ force: true });
  await page.getByText("Cancel").click({ force: true });
  await userEvent.keyboard("{Escape}");
  expect([calls.onCancel, calls.onConfirm].map((call) => call.mock.calls.length)).toEqual([0, 0]);

  await rerender(dialog(false));
  // Differs from the given “Mov”, since React reports no change when the value stays the same.
  await page.getByRole("textbox", { name: "Reason (optional)" }).fill("Move");
  expect(calls.onReasonChange).toHaveBeenCalledWith("Move");
  await page.getByText("Yes, send the request").click();
  await userEvent.keyboard("{Escape}");
  // One cancel comes from Escape and one confirmation from the button; the presses made while busy
  // have added nothing.
  expect([calls.onCancel, calls.onConfirm].map((call) => call.mock.calls.length)).toEqual([1, 1]);
});
