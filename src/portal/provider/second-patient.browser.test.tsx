/*
 * Holds back the code for the end of a session while a patient signs in, and checks that the new
 * patient's id is in the device's storage before that code arrives.
 */
import { afterEach, expect, test, vi } from "vitest";
import { json } from "../../data/requests/fetch-fixture.ts";
import { answerPortal, forgetDevice, given, openPortal, SARA } from "./portal-fixture.tsx";

// On a slow line this code comes long after the sign-in's answer.
const late = vi.hoisted(() => Promise.withResolvers<void>());
vi.mock(import("./end-of-session.ts"), async (original) => {
  await late.promise;
  return original();
});

afterEach(forgetDevice);

test("other pages of this device hear at once that another patient has signed in", async () => {
  localStorage.setItem("pp.session", "u2");
  answerPortal({ "POST /api/portal/login": () => json({ ok: true, user: SARA }) });
  const { getByRole } = await openPortal();
  await expect.element(getByRole("main")).toMatchTextContent("nobody");
  // Not awaited: `signIn` can't finish until `late` resolves below, so waiting here would hang the
  // test.
  void given.portal?.signIn("sara101", "07005550101");
  await expect.poll(() => localStorage.getItem("pp.session")).toBe(SARA.id);
  late.resolve();
  await expect.element(getByRole("main")).toMatchTextContent("visits of sara101");
});
