// Patients ask, clinicians answer: one thread for each patient.
import { type PatientQuery, QUERY_STATUSES } from "../../../src/data/records/messages.ts";
import { QUERY_PAGE_MAX } from "../../../src/data/requests/pages.ts";
import { yearBefore } from "../../core/clinic-time.ts";
import {
  limitIn,
  oneOf,
  orNull,
  readChange,
  readFields,
  text,
  textOrNull,
  writtenText,
} from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { badRequest } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { toWhom } from "../alerts/patient-alerts.ts";
import { pushToPatient } from "../alerts/push-sending.ts";
import { patientRecords } from "../patients/patients.ts";
import { dentist, type Staff, staffRoutes } from "../staff/staff-access.ts";

export const queryRecords = new Records<PatientQuery>("patientQueries", {
  id: true,
  patientId: true,
  authorRole: true,
  body: true,
  bodyAr: true,
  status: true,
  createdAt: true,
  replyTo: true,
});

export const patientQueries: Area = {
  name: "patient-queries",
  tables: `
    create table if not exists patientQueries (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null references patients (id), authorRole text not null, body text not null,
      bodyAr text not null, status text not null, createdAt text not null, replyTo text, archivedAt text
    );
    create index if not exists queriesOfPatient on patientQueries (patientId, createdAt);
    create index if not exists queriesOfClinic on patientQueries (clinicId, createdAt);
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get(
      "/api/staff/queries",
      ({ who: { clinicId }, query }) =>
        pageOf(platform, LATEST, { clinicId, from: yearBefore(platform, clinicId) }, query),
      { isLong: () => true },
    );
    staff.get("/api/staff/patients/:id/queries", (call) => {
      const { id } = patientRecords.own(call, call.path.id);
      if (call.query.get("count") === "open") return countOpen(platform, id);
      return pageOfPatient(platform, id, call.query);
    });
    staff.create("/api/staff/patients/:id/queries/answer", {
      kind: "answer",
      may: dentist,
      make: answer,
      read: (call, id) => queryRecords.made(call, id),
    });
    // Reception only reads these conversations: a question that they closed would get no answer.
    staff.patch(
      "/api/staff/queries/:id",
      (call) =>
        queryRecords.change(call, call.path.id, readChange(call, { status: oneOf(...QUERY_STATUSES) })),
      { may: dentist },
    );
  },
};

export type PageOfQueries = { items: PatientQuery[]; nextCursor: string | null };

/**
 * What the clinic's list holds: the messages of the last 12 months, questions that are still open, and each patient's newest
 * message, so that no conversation is missing. Who opens one reads the patient's own list.
 */
const LATEST = `clinicId = :clinicId and (
  createdAt >= :from or status = 'open' or rowid = (
    select rowid from patientQueries as other
    where other.patientId = patientQueries.patientId and archivedAt is null
    order by createdAt desc, rowid desc limit 1
  )
)`;

export const pageOfPatient = (platform: Platform, patientId: string, query: URLSearchParams): PageOfQueries =>
  pageOf(platform, "patientId = :patientId", { patientId }, query);

/**
 * The newest messages of a list, or the next older ones after a page whose cursor is `before`. Without a `limit` that is all
 * of them. Each page is sorted from old to new. The cursor is the id of its oldest message.
 */
function pageOf(
  platform: Platform,
  wanted: string,
  values: Record<string, string>,
  query: URLSearchParams,
): PageOfQueries {
  const limit = limitIn(query, QUERY_PAGE_MAX);
  const found = queryRecords.list(
    platform,
    `where ${wanted} and archivedAt is null and (createdAt, rowid) < (:createdAt, :rowid)
     order by createdAt desc, rowid desc limit :limit`,
    { ...values, ...placeOf(platform, query.get("before")), limit: limit + 1 },
  );
  const items = found.slice(0, limit).reverse();
  return { items, nextCursor: found.length > limit ? (items[0]?.id ?? null) : null };
}

type Place = { createdAt: string; rowid: number };

/** Of a message. Without an id it is after all of them. */
function placeOf({ store }: Platform, id: string | null): Place {
  // Sorts after every time.
  if (!id) return { createdAt: "~", rowid: 0 };
  const place = store.get<Place>("select createdAt, rowid from patientQueries where id = ?", id);
  if (!place) throw badRequest("before");
  return place;
}

const countOpen = ({ store }: Platform, patientId: string) =>
  store.get<{ count: number }>(
    `select count(*) as count from patientQueries
     where patientId = ? and authorRole = 'patient' and status = 'open' and archivedAt is null`,
    patientId,
  ) as { count: number };

/**
 * One answer counts for all open questions that its writer has seen: those up to `upTo`, and none if that is empty.
 * Without it, it counts for all.
 */
function answer(call: Call<Staff, "/api/staff/patients/:id/queries/answer">): string {
  const { platform, body } = call;
  const patientId = patientRecords.own(call, call.path.id).id;
  const { upTo, ...message } = readFields(body, {
    body: writtenText(),
    replyTo: textOrNull(),
    upTo: orNull(text()),
  });
  for (const [name, id] of Object.entries({ replyTo: message.replyTo, upTo })) {
    const isOther = id && queryRecords.find(platform, call.who.clinicId, id)?.patientId !== patientId;
    if (isOther) throw badRequest(name);
  }
  if (upTo !== "") {
    platform.store.run(
      `update patientQueries set status = 'answered'
       where patientId = :patientId and status = 'open' and (createdAt, rowid) <= (:createdAt, :rowid)`,
      { patientId, ...placeOf(platform, upTo) },
    );
  }
  const id = queryRecords.add(call, {
    ...message,
    bodyAr: message.body,
    patientId,
    authorRole: "clinician",
    status: "answered",
    createdAt: platform.clock.iso(),
  });
  const told = toWhom(platform, call.who.clinicId, patientId, message.body);
  pushToPatient(platform, patientId, { kind: "chat_reply", body: told, url: "/portal", tag: id });
  return id;
}
