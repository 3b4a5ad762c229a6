import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getClinicData } from "../../clinic-data/clinic-data.ts";
import { setClinicOfPage } from "../../requests/clinic-of-page.ts";
import { documentCookies } from "../../requests/cookie-store.ts";
import { holdSession, readHeldSession } from "../../requests/held-session.ts";
import { json } from "../../requests/scripted-fetch.ts";
import { bodyOf, cutNetwork, openPage, pathOf, restoreNetwork, server, writes } from "../clinic-fixture.ts";

const NOTES = "POST /patients/p1/annotations?clinicId=c1";

afterEach(() => setClinicOfPage(null));

beforeEach(async () => {
  await openPage();
  const held = readHeldSession(documentCookies);
  if (!held) throw new Error("nobody is signed in");
  holdSession(documentCookies, {
    ...held,
    user: { ...held.user, app_metadata: { platform_superadmin: true } },
  });
  setClinicOfPage("c1");
});

test("an operator's write that has waited names the clinic at which it was made, whatever the page shows now", async () => {
  cutNetwork();
  await getClinicData().addAnnotation("p1", "Call Noor");
  setClinicOfPage("c2");
  expect(await restoreNetwork()).toBe(true);
  expect(writes().map(pathOf)).toEqual([NOTES]);
});

test("an operator's write that was lined up names the clinic at which it was made, although the page is left", async () => {
  const first = Promise.withResolvers<Response>();
  server.answers[NOTES] = () => first.promise;
  const notes = ["Call Noor", "Call Ali"].map((body) => getClinicData().addAnnotation("p1", body));
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  setClinicOfPage(null);
  first.resolve(json({ id: "n1" }));
  await Promise.all(notes);
  expect(writes().map((write) => bodyOf(write).body)).toContain("Call Ali");
  expect(writes().filter((write) => pathOf(write) !== NOTES)).toEqual([]);
});
