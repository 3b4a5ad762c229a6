import { afterEach, expect, test } from "vitest";
import { getClinicData } from "../../clinic-data/clinic-data.ts";
import { setClinicOfPage } from "../../requests/clinic-of-page.ts";
import { documentCookies } from "../../requests/cookie-store.ts";
import { holdSession, readHeldSession } from "../../requests/held-session.ts";
import { bodyOf, cutNetwork, openPage, restoreNetwork, writes } from "../clinic-fixture.ts";

afterEach(() => setClinicOfPage(null));

test("an operator's write that has waited names the clinic at which it was made, whatever the page shows now", async () => {
  await openPage();
  const held = readHeldSession(documentCookies);
  if (!held) throw new Error("nobody is signed in");
  holdSession(documentCookies, {
    ...held,
    user: { ...held.user, app_metadata: { platform_superadmin: true } },
  });
  setClinicOfPage("c1");
  cutNetwork();
  await getClinicData().addAnnotation("p1", "Call Noor");
  setClinicOfPage("c2");
  expect(await restoreNetwork()).toBe(true);
  expect(writes().map(bodyOf)).toMatchObject([{ clinicId: "c1", body: "Call Noor" }]);
});
