// For tests: a patient with a portal account, and their requests after signing in.

import type { Ask, openClinic } from "../../clinic-fixture.ts";
import type { Platform } from "../../core/platform.ts";
import type { Stored } from "../../core/store.ts";
import { putPatient } from "../../records-fixture.ts";
import { clinics } from "../../seed/people.ts";

/**
 * Columns by name, which replace the defaults of the fixtures below.
 */
type Row = Record<string, Stored>;

/** Answers the patient's id. They sign in as "sara1" with 07701234567, unless told otherwise. */
export function putPortalPatient(platform: Platform, { username = "sara1", ...row }: Row = {}): string {
  // The username is taken out of the row first, as it belongs to the account. The remaining
  // columns go to the patient.
  const patientId = putPatient(platform, row);
  openPortalFor(platform, patientId, { username, clinicId: row.clinicId ?? clinics.nakhla.id });
  return patientId;
}

/**
 * The given row is spread last, so it wins over each default, the status and the clinic included.
 */
export const openPortalFor = (platform: Platform, patientId: string, row: Row = {}): void =>
  platform.store.insert("portalUsers", {
    id: crypto.randomUUID(),
    clinicId: clinics.nakhla.id,
    patientId,
    username: "sara1",
    status: "active",
    createdAt: platform.clock.iso(),
    ...row,
  });

/**
 * Signs in through the real login route, so the account must exist and the phone must match the
 * patient's.
 */
export async function signIn(
  { ask }: Pick<ReturnType<typeof openClinic>, "ask">,
  username = "sara1",
  phone = "07701234567",
): Promise<Ask> {
  const { headers } = await ask("POST", "/api/portal/login", { username, phone });
  // Only the name and value before the first ";" are sent back; the rest are instructions to a
  // browser.
  const cookie = headers.get("set-cookie")?.split(";")[0];
  if (!cookie) throw new Error(`${username} was not signed in`);
  // `more` comes last, so a test can add headers or replace the cookie.
  return (method, path, body, more) => ask(method, path, body, { cookie, ...more });
}
