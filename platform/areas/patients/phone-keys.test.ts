/*
 * Fills a clinic's store with phone keys written by another rule and checks what the platform
 * makes of them. Where a restart matters, openAgain hands the first platform to a callback, closes
 * that clinic and returns a second one on the same data folder, so the tests see rows as the next
 * start leaves them. The restore test needs no restart: it exports such rows, empties the store
 * and reads them back from the archive. In both cases mobilePhone has to stay as it was typed,
 * while phoneKey changes.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import type { Platform } from "../../core/platform.ts";
import { putBooking } from "../../records-fixture.ts";
import { archiveOf } from "../exports/archive-fixture.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";

/** As an earlier version stored it. */
const OLD = { mobilePhone: "7705557788", phoneKey: "7705557788" };

/** After this was stored. */
async function openAgain(store: (platform: Platform) => void) {
  const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-phones-"));
  onTestFinished(() => rmSync(dataFolder, { recursive: true }));
  // Both clinics get the same folder, so the first is closed, and the close awaited, before the
  // second opens.
  const before = openClinic({ dataFolder });
  store(before.platform);
  await before.close();
  const clinic = openClinic({ dataFolder });
  // Vitest runs these hooks in reverse order, so this clinic closes before the folder beneath it
  // is removed.
  onTestFinished(clinic.close);
  return clinic;
}

test("numbers that an earlier version compared in another way are one man's, from the next start on", async () => {
  const clinic = await openAgain((platform) => {
    putPortalPatient(platform, { id: "ali", fullName: "Ali Hussein", fullNameAr: "", ...OLD });
    putBooking(platform, { id: "visit", name: "Ali Hussein", nameAr: "", ...OLD });
  });
  const reception = clinic.as("reception");
  // A leading zero, or 964 with the zero still behind it: both must come out as the key
  // 9647705557788, or the desk would get a second file instead of the 409.
  for (const mobilePhone of ["07705557788", "+964 0770 555 7788"]) {
    const again = { fullName: "Ali Hussein", sex: "male", mobilePhone };
    const { status, body } = await reception("POST", "/api/staff/patients", again);
    expect([status, body]).toEqual([409, expect.objectContaining({ duplicateOf: "ali" })]);
    await signIn(clinic, "sara1", mobilePhone);
  }
  // The booking was stored without a patientId, so arriving has to find ali by comparing. The file
  // still shows the number as typed.
  const { body } = await reception("POST", "/api/staff/reservations/visit/arrive");
  expect(body.patient).toMatchObject({ id: "ali", mobilePhone: OLD.mobilePhone });
});

test("a son's booking in his father's portal keeps its own numbers when the father's are compared anew", async () => {
  // The key comes from the first number in the field: 07701112233 gives 9647701112233, and the
  // second number leaves no trace in it. A null key counts as outdated too.
  const father = { mobilePhone: "07701112233 - 07801112233", phoneKey: null };
  const son = { mobilePhone: "07501112233 / 07901112233", phoneKey: null };
  const { platform } = await openAgain((platform) => {
    const bookedInPortalOf = putPortalPatient(platform, father);
    putBooking(platform, { name: "Yusuf", nameAr: "", bookedInPortalOf, ...son });
  });
  const numbersIn = (table: string) => platform.store.all(`select mobilePhone, phoneKey from ${table}`);
  expect(numbersIn("patients")).toEqual([{ ...father, phoneKey: "9647701112233" }]);
  expect(numbersIn("reservations")).toEqual([{ ...son, phoneKey: "9647501112233" }]);
});

test.each(["full", "range", "patient"])(
  "so they are after a restore (%s) of an archive from that version",
  async (scope) => {
    const clinic = openClinic();
    const { store } = clinic.platform;
    const patientId = putPortalPatient(clinic.platform, OLD);
    putBooking(clinic.platform, { patientId, ...OLD });
    const days = { from: "2025-03-09", to: "2025-03-09" };
    // Spreading false adds nothing, so a full archive is asked for by its scope alone.
    const archive = await archiveOf(clinic, {
      scope,
      ...(scope === "range" && days),
      ...(scope === "patient" && { patientId }),
    });
    // Whatever is found afterwards must come from the archive. Accounts go before patients,
    // because they refer to them.
    store.exec(
      "delete from reservations; delete from portalUsers; delete from baselines; delete from patients",
    );
    const { body } = await clinic.as("owner")("POST", "/api/staff/import/v4", archive);
    expect(body).toMatchObject({ outcome: "ok" });
    const renewed = { mobilePhone: OLD.mobilePhone, phoneKey: "9647705557788" };
    for (const table of ["patients", "reservations"]) {
      expect(store.all(`select mobilePhone, phoneKey from ${table}`), table).toEqual([renewed]);
    }
  },
);
