// Patients who forgot the username of the patient app and asked the clinic for it.
import type { UsernameRestoreRequest } from "../../../src/data/records/administration.ts";
import { nameInAlert } from "../../../src/data/tables/alert-parts.ts";
import { phoneDigits, phoneKey } from "../../../src/data/tables/phones.ts";
import { readFields, text } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { badRequest, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { countAttempt, secondsToWait } from "../../identity/attempts.ts";
import { alertDesk, closeAlerts } from "../alerts/alerts.ts";
import { patientRecords, patientsWithPhone } from "../patients/patients.ts";
import { clinicOfHost } from "../site/clinic-addresses.ts";
import { desk, type Staff, staffRoutes } from "../staff/staff-access.ts";
import { strangersRoutes } from "./patient-access.ts";

const requests = new Records<UsernameRestoreRequest>("usernameRequests", {
  id: true,
  status: true,
  phone: true,
  patientId: true,
  createdAt: true,
});

/**
 * A request passes through three steps. A stranger's post stores it with isTold false, the run
 * every minute turns that to true and may alert the desk, and a colleague then resolves it. The
 * column's default is true, so a row stored without the flag raises no alert.
 */
export const usernameRequests: Area = {
  name: "username-requests",
  tables: `
    create table if not exists usernameRequests (
      id text primary key, clinicId text not null references clinics (id), patientId text references patients (id),
      phone text not null, status text not null, createdAt text not null, resolvedAt text, resolvedBy text,
      archivedAt text,
      -- whether the staff have been alerted, if the number is a patient's
      isTold boolean not null default true
    );
    create index if not exists untoldUsernameRequests on usernameRequests (clinicId) where not isTold;
    create index if not exists usernameRequestsOfPatient on usernameRequests (patientId);
  `,
  routes(app, platform) {
    strangersRoutes(app, platform).post("/api/portal/forgot-username", request);
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/username-requests", (call) => requests.listOfClinic(call), { may: desk });
    staff.post("/api/staff/username-requests/:id/resolve", resolve, { may: desk });
  },
  everyMinute: tellReception,
};

/**
 * The answer never says whether the clinic knows the number. People who ask again have one request: somebody calls them
 * once.
 */
function request({ platform, who, url, body }: Call<{ network: string }>): { ok: true } | Response {
  const { phone } = readFields(body, { phone: text(100) });
  const number = phoneKey(phone);
  if (!number) throw badRequest("phone");
  // The wait is checked before the attempt is counted, so a refused try adds none. A body without
  // a usable number has thrown by now and isn't counted either.
  const retryAfter = secondsToWait(platform, "forgotten username", [], who.network);
  if (retryAfter) return new Refusal(429, "too_many_requests", { retryAfter }).answer();
  countAttempt(platform, "forgotten username", [], who.network);
  const clinicId = clinicOfHost(platform, url);
  const open = requests.list(
    platform,
    "where clinicId = ? and status = 'open' and archivedAt is null",
    clinicId,
  );
  // Numbers are stored as they were typed, so SQL can't tell when two spellings are one number.
  // Both sides go through phoneKey instead.
  const earlier = open.find(({ phone }) => phoneKey(phone) === number);
  if (earlier) {
    // Whoever called them may have ticked off only the alert.
    platform.store.update("usernameRequests", earlier.id, { isTold: false });
    return { ok: true };
  }
  // With one match its id is stored. With two, [a, b], others is [b] and the request gets null.
  // With none, patientId is undefined, and the request is stored all the same, with the same
  // answer.
  const [patientId, ...others] = patientsWithPhone(platform, clinicId, phone);
  requests.add(
    { platform, who: { clinicId } },
    {
      status: "open",
      phone: phone.trim(),
      // Families share a number. Then the desk has to ask who called.
      patientId: others.length === 0 ? patientId : null,
      createdAt: platform.clock.iso(),
      isTold: false,
    },
  );
  return { ok: true };
}

/** Later than the answer, which would otherwise take longer where the clinic knows the number. */
function tellReception(platform: Platform, clinicId: string): void {
  const untold = requests.list(
    platform,
    "where clinicId = ? and not isTold and status = 'open' and archivedAt is null",
    clinicId,
  );
  for (const { id, phone, patientId } of untold) {
    // Set before the number is looked up, so a number that no patient has is checked once, not
    // every minute. Its request stays open, without an alert.
    platform.store.update("usernameRequests", id, { isTold: true });
    if (patientsWithPhone(platform, clinicId, phone).length === 0) continue;
    const file = patientRecords.find(platform, clinicId, patientId);
    // A request for a shared number has no patientId. Its alert then refers to the request's own
    // id, and resolve closes it by that id.
    const who = file ? nameInAlert(file.fullName, file.fullNameAr) : phoneDigits(phone);
    // Patients may ask with each of their numbers, and have one alert.
    alertDesk(platform, clinicId, {
      type: "username",
      body: `${who} · طلب اسم المستخدم · forgot their username`,
      ref: patientId ?? id,
      refKind: patientId ? "patient" : null,
    });
  }
}

/** A colleague may have done it already. Then it stays theirs. */
function resolve(call: Call<Staff, "/api/staff/username-requests/:id/resolve">): UsernameRestoreRequest {
  const { platform, who, path } = call;
  const request = requests.own(call, path.id);
  if (request.status === "resolved") return request;
  const resolvedAt = platform.clock.iso();
  platform.store.update("usernameRequests", path.id, {
    status: "resolved",
    resolvedAt,
    resolvedBy: who.seatId,
  });
  const { patientId = null } = request;
  // Runs after the update, so this request is no longer among the others. If patientId is null,
  // SQL's = matches no row, and the alert under the request's own id is closed at once.
  const others = requests.list(
    platform,
    "where patientId = ? and status = 'open' and archivedAt is null",
    patientId,
  );
  // A patient who asked with two numbers has two requests and one alert. Resolving the first finds
  // the second still open and leaves the alert. Resolving the second closes it.
  if (others.length === 0) closeAlerts(platform, "username", patientId ?? request.id);
  return requests.made(call, path.id);
}
