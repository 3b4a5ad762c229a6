// Messages between a patient and the clinic: questions, answers and alerts.
import type { PatientQuery } from "../../../src/data/records/messages.ts";
import type { PatientAlert } from "../../../src/data/records/portal.ts";
import { beginningOf } from "../../../src/data/tables/message-length.ts";
import {
  listOf,
  type Reader,
  readChange,
  readFields,
  text,
  WrongValue,
  writtenText,
} from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { notFound, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { countAttempt, secondsToWait } from "../../identity/attempts.ts";
import { liveSeats } from "../../identity/people.ts";
import { pushToStaff } from "../alerts/push-sending.ts";
import { pageOfPatient, queryRecords } from "../messages/patient-queries.ts";
import { patientRecords } from "../patients/patients.ts";
import { dentist } from "../staff/staff-access.ts";
import { type PatientAsking, portalRoutes } from "./patient-access.ts";

/**
 * Each handler takes the patient's id from the session. For a new question `ask` stores it and
 * answers its id, and `ownQuestion` reads the record that is sent back.
 */
export const portalMessages: Area = {
  name: "portal-messages",
  routes(app, platform) {
    const patient = portalRoutes(app, platform);
    patient.get("/api/portal/queries", ({ who, query }) => pageOfPatient(platform, who.patientId, query));
    patient.create("/api/portal/queries", { kind: "question", make: ask, read: ownQuestion });
    patient.get("/api/portal/notifications", ({ who }) => listAlerts(platform, who.patientId));
    patient.patch("/api/portal/notifications/read", markRead);
  },
};

/** Staff read these in their chats, and a huge text would stop their browsers. */
const question: Reader<string> = (value) => {
  const typed = writtenText()(value);
  // A text that would have to be cut is refused, not shortened: the patient learns of it, and no
  // half message is stored.
  if (beginningOf(typed) !== typed) throw new WrongValue();
  return typed;
};

/**
 * The order matters. A wrong body is refused before the attempt is counted, so typing errors don't
 * use up the limit, and the push goes out after the question is stored, since its tag is the new
 * id.
 */
function ask(call: Call<PatientAsking>): string {
  const { platform, who } = call;
  const { body } = readFields(call.body, { body: question });
  // Zero means that the patient may write now. Otherwise the seconds go into the refusal, 600
  // right after the twentieth message.
  const retryAfter = secondsToWait(platform, "question", who.patientId);
  if (retryAfter) throw new Refusal(429, "too_many_messages", { retryAfter });
  countAttempt(platform, "question", who.patientId);
  // The patient writes one text, so it stands in both language fields.
  const id = queryRecords.add(call, {
    patientId: who.patientId,
    authorRole: "patient",
    body,
    bodyAr: body,
    status: "open",
    createdAt: platform.clock.iso(),
  });
  // The Arabic name is preferred in the push, and the other one is used where it is empty.
  const { fullName, fullNameAr } = patientRecords.own(call, who.patientId);
  const dentists = liveSeats(platform, who.clinicId).filter(dentist);
  pushToStaff(
    platform,
    dentists.map((seat) => seat.id),
    {
      kind: "patient_message",
      body: `${fullNameAr || fullName} · ${body}`,
      url: `/app/chats?patient=${who.patientId}`,
      tag: id,
    },
  );
  return id;
}

/**
 * Records are found by id alone in the shared table of questions, so the owner is compared here. A
 * question of another patient answers 404, as if it didn't exist.
 */
function ownQuestion(call: Call<PatientAsking>, id: string): PatientQuery {
  const question = queryRecords.made(call, id);
  if (question.patientId !== call.who.patientId) throw notFound();
  return question;
}

/**
 * `rowid` decides between alerts of the same moment, so the later one still comes first.
 */
const listAlerts = ({ store }: Platform, patientId: string): PatientAlert[] =>
  store.all<PatientAlert>(
    `select id, kind, subject, body, bodyAr, createdAt, readAt from patientAlerts
     where patientId = ? order by createdAt desc, rowid desc`,
    patientId,
  );

/**
 * Alerts that were read before keep their first time and aren't counted, so a repeated request
 * answers 0. Without ids nothing is marked. The list travels as one JSON parameter, so the
 * statement stays the same for any number of ids, and the condition on the patient keeps other
 * people's alerts out.
 */
function markRead(call: Call<PatientAsking>): { marked: number } {
  const { platform, who } = call;
  const { ids = [] } = readChange(call, { ids: listOf(text()) });
  const marked = platform.store.run(
    `update patientAlerts set readAt = ?
     where patientId = ? and readAt is null and id in (select value from json_each(?))`,
    platform.clock.iso(),
    who.patientId,
    JSON.stringify(ids),
  );
  return { marked };
}
