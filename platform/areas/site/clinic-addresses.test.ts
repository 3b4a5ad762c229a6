/*
 * Starts the platform three times on one data folder, each time with other address settings, and
 * checks at which address two patients can sign in and which one their clinics' owners are told.
 * The patients are stored only during the first start, so the later ones rely on the folder being
 * kept. Each start is closed before the next one opens the same folder.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { clinics } from "../../seed/people.ts";
import { readSettings } from "../../settings.ts";
import { putPortalPatient } from "../portal/patient-fixture.ts";

const { nakhla, dhifaf } = clinics;
const [first, second, third] = ["https://clinic.example", "https://second.example", "https://third.example"];

test("patients of each clinic sign in at its address in the settings, and staff learn which one that is", async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-addresses-"));
  // Vitest runs these callbacks in reverse order, so the folder, registered first, is removed
  // last, after the clinics opened on it have closed.
  onTestFinished(() => rmSync(dataFolder, { recursive: true }));
  const start = (addresses: string) => {
    const { pageOrigins, clinicAddresses } = readSettings({
      TAVRIN_PAGE_ORIGINS: first,
      TAVRIN_CLINIC_ADDRESSES: addresses,
    });
    const clinic = openClinic({ dataFolder, pageOrigins, clinicAddresses });
    onTestFinished(clinic.close);
    return {
      ...clinic,
      /** As somebody on a page at this address. */
      signIn: async (origin: string | undefined, username: string) => {
        // Both patients send the same phone, so only the username and the address decide between
        // 200 and 401.
        const typed = { username, phone: "07701234567" };
        return (await clinic.ask("POST", `${origin}/api/portal/login`, typed, { origin: `${origin}` }))
          .status;
      },
      toldTo: async (person: "owner" | "secondOwner", origin: string | undefined) =>
        (await clinic.as(person)("GET", `${origin}/api/staff/session`)).body.portalUrl,
    };
  };

  const before = start("");
  putPortalPatient(before.platform, { username: "sara1" });
  putPortalPatient(before.platform, { username: "omar1", clinicId: dhifaf.id });
  expect(await before.signIn(first, "omar1")).toBe(401);
  // `dhifaf` has no address of its own yet, and `first` falls back to the clinic from the
  // settings, which is the other one.
  expect(await before.toldTo("secondOwner", first)).toBeNull();
  expect(await before.toldTo("owner", first)).toBe(first);
  // The proxy doesn't say that people come by https.
  expect(await before.toldTo("owner", "http://clinic.example")).toBe(first);
  await before.close();

  const named = start(`${second}=${dhifaf.id}`);
  expect(await named.signIn(second, "omar1")).toBe(200);
  expect(await named.signIn(second, "sara1")).toBe(401);
  expect(await named.signIn(first, "sara1")).toBe(200);
  expect(await named.toldTo("secondOwner", first)).toBe(second);
  expect(await named.toldTo("owner", first)).toBe(first);
  // `nakhla` has no address of its own, and `second` now shows the portal of `dhifaf`, so there is
  // nothing to tell.
  expect(await named.toldTo("owner", second)).toBeNull();
  await named.close();

  // The clinics change places, which must not meet the hosts of the start before.
  const moved = start(`${second}=${nakhla.id},${third}=${dhifaf.id}`);
  expect(await moved.signIn(second, "sara1")).toBe(200);
  expect(await moved.signIn(third, "omar1")).toBe(200);
  expect(await moved.toldTo("owner", third)).toBe(second);
});
