// Fields that the staff add to the sections of the examination.
import { LABEL_SCOPES, LONGEST_LABEL, type SectionLabel } from "../../../src/data/records/patients.ts";
import { filledText, oneOf, readFields, readGiven } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import type { Call } from "../../core/route.ts";
import { patientRecords } from "../patients/patients.ts";
import { dentist, type Staff, staffRoutes } from "../staff/staff-access.ts";

/**
 * clinicId isn't among these fields and so isn't part of what the client gets.
 */
const labels = new Records<SectionLabel>("sectionLabels", {
  id: true,
  sectionKey: true,
  fieldKey: true,
  label: true,
  scope: true,
  patientId: true,
  sortOrder: true,
  archivedAt: true,
  createdAt: true,
});

/**
 * fieldKey is unique across the clinics, not just within one. patientId stays null for a field
 * that applies to the whole clinic.
 */
export const sectionLabels: Area = {
  name: "section-labels",
  tables: `
    create table if not exists sectionLabels (
      id text primary key, clinicId text not null references clinics (id), sectionKey text not null,
      fieldKey text not null unique, label text not null, scope text not null, patientId text references patients (id),
      sortOrder integer not null, createdAt text not null, archivedAt text
    );
    create index if not exists labelsOfPatient on sectionLabels (patientId);
    create index if not exists sectionLabelsOfClinic on sectionLabels (clinicId);
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    // Reading asks for no particular role, while the three routes that write ask for a dentist.
    staff.get("/api/staff/section-labels", ({ who }) => labelsOfClinic(platform, who.clinicId));
    staff.create("/api/staff/section-labels", {
      kind: "section label",
      may: dentist,
      make: addLabel,
      read: (call, id) => labels.made(call, id),
    });
    staff.patch("/api/staff/section-labels/:id", changeLabel, { may: dentist });
    // Archives the row instead of deleting it, so the label can still be shown beside values that
    // were entered under it.
    staff.delete("/api/staff/section-labels/:id", (call) => labels.archive(call, call.path.id), {
      may: dentist,
    });
  },
};

/** Includes archived ones, because they name values that patients still have. */
export const labelsOfClinic = (platform: Platform, clinicId: string): SectionLabel[] =>
  labels.list(platform, "where clinicId = ? order by sortOrder, createdAt, rowid", clinicId);

/**
 * Used for adding and for changing. sectionKey isn't in it, so a field can't move to another
 * section later.
 */
const changeable = { label: filledText(LONGEST_LABEL), scope: oneOf(...LABEL_SCOPES) };

/**
 * Stores a new field behind the others of its section and returns its id, which the route's read
 * turns into the answer.
 */
function addLabel(call: Call<Staff>): string {
  const { body, platform, who } = call;
  const { sectionKey, label, scope } = readFields(body, { ...changeable, sectionKey: filledText(60) });
  // Archived fields count too, so their places aren't given out again: with 1 and an archived 2
  // the next is 3. In a section without fields max gives a row with null, and the first field gets
  // 1.
  const last = platform.store.get<{ sortOrder: number | null }>(
    "select max(sortOrder) as sortOrder from sectionLabels where clinicId = ? and sectionKey = ?",
    who.clinicId,
    sectionKey,
  );
  // A patient is looked up just for the scope "patient", and own throws for a missing one or one
  // of another clinic before the row is added. With a global scope, a patientId in the body is
  // ignored.
  return labels.add(call, {
    sectionKey,
    // Can't be the key of a built-in field, and never begins with "_".
    fieldKey: `custom-${crypto.randomUUID()}`,
    label,
    scope,
    patientId: scope === "patient" ? patientRecords.own(call, body.patientId).id : null,
    sortOrder: (last?.sortOrder ?? 0) + 1,
    createdAt: platform.clock.iso(),
  });
}

/**
 * Changes the label, the scope or both. own comes first, so a field of another clinic is refused
 * before the body is read.
 */
function changeLabel(call: Call<Staff, "/api/staff/section-labels/:id">): SectionLabel {
  const before = labels.own(call, call.path.id);
  const changes = readGiven(call.body, changeable);
  // The scope after the change: the sent one, or else the stored one.
  const { scope } = { ...before, ...changes };
  // A patientId from the body wins over the stored one. If a global field is narrowed without
  // naming a patient, null arrives at own, which refuses it.
  const patientId =
    scope === "global" ? null : patientRecords.own(call, call.body.patientId ?? before.patientId).id;
  // patientId is written even when just the label changes, so it stays in step with the scope.
  return labels.change(call, before.id, { ...changes, patientId });
}
