/*
 * Checks over the staff and portal routes that consent is asked for until it is given, and that it
 * is kept for each account separately.
 */
import { expect, test } from "vitest";
import { allAreas } from "../../all-areas.ts";
import { type Ask, openClinic } from "../../clinic-fixture.ts";
import { demoPortalUsers } from "../../seed/portal.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";

test("each person agrees to the terms once, whether they work at the clinic or are treated there", async () => {
  const clinic = openClinic();
  putPortalPatient(clinic.platform);
  putPortalPatient(clinic.platform, { username: "ali2" });
  const patient = await signIn(clinic);
  const otherPatient = await signIn(clinic, "ali2");
  const needed = async (ask: Ask, path: string) => (await ask("GET", path)).body;

  // Both sides go through the same steps with somebody who hasn't agreed yet.
  for (const [path, newcomer] of [
    ["/api/staff/consent", clinic.as("secondOwner")],
    ["/api/portal/consent", patient],
  ] as const) {
    expect(await needed(newcomer, path)).toEqual({ needed: true });
    // Agreeing a second time must succeed as well: the insert ignores a row that is already there.
    for (let times = 0; times < 2; times++) expect((await newcomer("POST", path)).status).toBe(200);
    expect(await needed(newcomer, path)).toEqual({ needed: false });
  }
  expect(await needed(clinic.as("reception"), "/api/staff/consent")).toEqual({ needed: false });
  // The other patient is still asked, so one patient's agreement doesn't count for the next.
  expect(await needed(otherPatient, "/api/portal/consent")).toEqual({ needed: true });
  // A staff session doesn't count as a sign-in to the portal.
  expect((await clinic.as("reception")("POST", "/api/portal/consent")).status).toBe(401);
});

test("the demonstration's patients have already agreed", async () => {
  const { username, patient } = demoPortalUsers.sara;
  const sara = await signIn(openClinic({}, allAreas), username, patient.mobilePhone);
  expect((await sara("GET", "/api/portal/consent")).body).toEqual({ needed: false });
});
