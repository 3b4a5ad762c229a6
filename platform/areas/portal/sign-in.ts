// Patients sign in with the username from their clinic and the phone number in their file.

import type { PatientHeader, PortalUser } from "../../../src/data/records/portal.ts";
import { latinDigits } from "../../../src/data/tables/latin-digits.ts";
import { phoneKey } from "../../../src/data/tables/phones.ts";
import { readFields, text } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { countAttempt, secondsToWait } from "../../identity/attempts.ts";
import { patientRecords } from "../patients/patients.ts";
import { clinicOfHost } from "../site/clinic-addresses.ts";
import { portalUsers } from "./accounts.ts";
import {
  answerWithCookies,
  endPortalSession,
  endPreview,
  type PatientAsking,
  portalRoutes,
  startPortalSession,
  strangersRoutes,
} from "./patient-access.ts";

export const portalSignIn: Area = {
  name: "portal-sign-in",
  routes(app, platform) {
    const anybody = strangersRoutes(app, platform);
    anybody.post("/api/portal/login", signIn);
    anybody.post("/api/portal/logout", ({ url, headers }) =>
      answerWithCookies({ ok: true }, endPortalSession(platform, url, headers)),
    );
    const patient = portalRoutes(app, platform);
    patient.get("/api/portal/me", ({ who }) => who.user);
    patient.get("/api/portal/patient", readHeader);
  },
};

function signIn({ platform, who, url, body, headers }: Call<{ network: string }>): Response {
  const { username, phone } = readFields(body, { username: text(200), phone: text(100) });
  const clinicId = clinicOfHost(platform, url);
  // Arabic keyboards type their own digits, and a copied username may have blanks and invisible marks in it.
  const name = latinDigits(username).replace(/[\s\p{Cf}\p{Cc}]/gu, "");
  const number = phoneKey(phone);
  // Attempts count for the phone, too: people who know a patient's number could otherwise try out usernames.
  const tried = [name.toLowerCase(), number]
    .filter((part) => part !== null)
    .map((part) => `${clinicId} ${part}`);
  const retryAfter = secondsToWait(platform, "portal sign-in", tried, who.network);
  if (retryAfter) return new Refusal(429, "too_many_attempts", { retryAfter }).answer();
  const user = findWhoMaySignIn(platform, clinicId, name, number);
  if (!user) {
    countAttempt(platform, "portal sign-in", tried, who.network);
    return new Refusal(401, "invalid_credentials", { ok: false }).answer();
  }
  // With the preview's cookies they would go on seeing the patient at whom an operator has looked here.
  const cookies = [startPortalSession(platform, url, headers, user.id), ...endPreview(url, headers)];
  return answerWithCookies({ ok: true, user }, cookies);
}

export const findWhoMaySignIn = (
  { store }: Platform,
  clinicId: string,
  username: string,
  phone: string | null,
): PortalUser | undefined =>
  store.get(
    `select ${portalUsers.columns} from portalUsers join patients on patients.id = patientId
     where portalUsers.clinicId = ? and username = ? and phoneKey = ? and status = 'active'
       and portalUsers.archivedAt is null and patients.archivedAt is null`,
    clinicId,
    username,
    phone,
  );

function readHeader(call: Call<PatientAsking>): PatientHeader {
  const { fullName, fullNameAr } = patientRecords.own(call, call.who.patientId);
  return { displayNameAr: fullNameAr || fullName, displayNameEn: fullName || fullNameAr };
}
