/*
 * Calls the slot's `onPath` as a change of page would, before and after a sign-out is noted as
 * missed, and checks what is sent.
 */
import { expect, test } from "vitest";
import { json, lines, scriptFetch } from "../../data/requests/fetch-fixture.ts";
import { noteUnended } from "../../data/requests/unended-sessions.ts";
import { SHELL_SLOTS } from "./shell-slots.tsx";

test("the sign-in service hears of a staff sign-out that it missed, also when the next page is a patient's", async () => {
  const sent = scriptFetch(() => json({}));
  const openPortal = () => SHELL_SLOTS.lateSignOut?.onPath?.("/portal");
  // Nothing is noted yet, so this must send nothing. The single line expected below proves it.
  openPortal();
  noteUnended("left", true);
  openPortal();
  await expect.poll(() => localStorage.getItem("tvr_unended_sessions")).toBeNull();
  expect(lines(sent)).toEqual(["POST /hosted-auth/sign-out"]);
});
