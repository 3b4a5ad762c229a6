// Advice cards for patients.
import { ADVICE_KINDS, type Advice } from "../../../src/data/records/chart.ts";
import {
  flag,
  instant,
  oneOf,
  optional,
  readFields,
  readGiven,
  text,
  trimmedText,
} from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { patientRecords } from "../patients/patients.ts";
import { refuseSharing } from "../staff/sharing.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";

/**
 * The fields of a card that an answer carries. The table also has clinicId and createdAt, which
 * are not named here and stay out of the answers.
 */
const adviceRecords = new Records<Advice>("advice", {
  id: true,
  patientId: true,
  kind: true,
  title: true,
  titleAr: true,
  body: true,
  bodyAr: true,
  shareToPatient: true,
  sortOrder: true,
  archivedAt: true,
});

export const advice: Area = {
  name: "advice",
  tables: `
    create table if not exists advice (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null references patients (id), kind text not null,
      title text not null, titleAr text not null, body text not null, bodyAr text not null,
      shareToPatient boolean not null, sortOrder integer not null, createdAt text not null, archivedAt text
    );
    create index if not exists adviceOfPatient on advice (patientId, createdAt);
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    // The patient must be looked up as the caller's own first, because adviceOf filters by patient
    // id alone and knows nothing of clinics.
    staff.get("/api/staff/advice", (call) =>
      adviceOf(platform, patientRecords.own(call, call.query.get("patientId")).id),
    );
    staff.create("/api/staff/advice", {
      kind: "advice",
      make: addAdvice,
      read: (call, id) => adviceRecords.made(call, id),
    });
    staff.patch("/api/staff/advice/:id", changeAdvice);
  },
};

/** Also what is archived. */
export const adviceOf = (platform: Platform, patientId: string): Advice[] =>
  adviceRecords.list(platform, "where patientId = ? order by createdAt, rowid", patientId);

/**
 * Titles are trimmed, while bodies keep their spaces. The defaults serve new cards: in a change, a
 * field that is left out keeps its stored value.
 */
const card = {
  kind: oneOf(...ADVICE_KINDS),
  title: optional(trimmedText(), ""),
  titleAr: optional(trimmedText(), ""),
  body: optional(text(), ""),
  bodyAr: optional(text(), ""),
  shareToPatient: optional(flag, false),
};

/**
 * Answers the new card's id, from which the route reads the card. The patient is checked before
 * the fields, so a stranger gets 404 whatever the card says.
 */
function addAdvice(call: Call<Staff>): string {
  const patientId = patientRecords.own(call, call.body.patientId).id;
  const advice = readFields(call.body, card);
  refuseWithoutText(advice);
  return adviceRecords.add(call, {
    ...advice,
    patientId,
    sortOrder: lastPlace(call, patientId, advice.kind),
    createdAt: call.platform.clock.iso(),
  });
}

function changeAdvice(call: Call<Staff, "/api/staff/advice/:id">): Advice {
  const advice = adviceRecords.own(call, call.path.id);
  const changes = readGiven(call.body, { ...card, archivedAt: instant });
  // Compares the stored flag with the one sent, so staff who may not change it can still send it
  // unchanged. This has to come before anything is stored.
  refuseSharing(call.who, advice.shareToPatient, changes.shareToPatient);
  // A language that is not sent counts with its stored text. With body "Rest" stored, emptying
  // bodyAr passes; with body "" stored, the same change is refused.
  const { body = advice.body, bodyAr = advice.bodyAr } = changes;
  if (changes.body !== undefined || changes.bodyAr !== undefined) refuseWithoutText({ body, bodyAr });
  // A change may repeat the card's present kind. That must not count as a move, or each edit would
  // send the card to the end of its own kind.
  const isMoved = changes.kind !== undefined && changes.kind !== advice.kind;
  // The kind that a card leaves is not renumbered: when the second of 1, 2, 3 moves away, 1 and 3
  // remain.
  return adviceRecords.change(call, advice.id, {
    ...changes,
    ...(isMoved ? { sortOrder: lastPlace(call, advice.patientId, changes.kind) } : {}),
  });
}

/** The app lets people try to save an empty card, and shows this message. */
function refuseWithoutText({ body, bodyAr }: Pick<Advice, "body" | "bodyAr">): void {
  if (body.trim() || bodyAr.trim()) return;
  throw new Refusal(400, "bad_request", { messageAr: "اكتب نص الإرشاد", messageEn: "Enter advice text" });
}

/** Cards are grouped by kind, and places are counted within each. */
function lastPlace({ platform }: Call<Staff>, patientId: string, kind: Advice["kind"] | undefined): number {
  // Archived cards count too, so a place is not given out again when its card is archived. The
  // query yields one row even for a kind without cards, with null as its place.
  const last = platform.store.get<{ place: number | null }>(
    "select max(sortOrder) as place from advice where patientId = ? and kind = ?",
    patientId,
    kind ?? null,
  );
  // A kind without cards starts at 1, and one whose highest place is 2 goes on with 3.
  return (last?.place ?? 0) + 1;
}
