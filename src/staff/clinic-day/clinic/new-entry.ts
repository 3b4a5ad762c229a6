// What the form for a new entry holds, and what of it goes to the clinic.
import type { NewScheduleEntry } from "../../../data/api/clinic/rooms-and-stock.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { ScheduleEntry } from "../../../data/records/rooms.ts";
import type { DayKey, Id } from "../../../data/records/session.ts";
import { localInputToISO } from "../../../data/tables/clinic-days.ts";
import { readUnits } from "../typed-quantity.ts";

export type EntryKind = ScheduleEntry["kind"];

/** An empty text is nothing chosen, or nothing typed. */
export type EntryForm = {
  kind: EntryKind;
  roomId: Id;
  staffId: Id;
  itemId: Id;
  /** The name of somebody or something that is on no list. */
  subject: string;
  patient: Patient | null;
  from: string;
  to: string;
  units: string;
  note: string;
};

export const EMPTY_FORM: EntryForm = {
  kind: "room",
  roomId: "",
  staffId: "",
  itemId: "",
  subject: "",
  patient: null,
  from: "09:00",
  to: "",
  units: "",
  note: "",
};

/** Room, person and thing mean something else in another kind, so they are chosen anew. */
export const asKind = ({ patient, from, to, note }: EntryForm, kind: EntryKind): EntryForm => ({
  ...EMPTY_FORM,
  ...{ kind, patient, from, to, note },
});

/**
 * Rooms, people and things that were removed after somebody chose them are no longer chosen. While a list isn't known, the
 * choice stays.
 */
export function withOffered(
  form: EntryForm,
  offered: Record<"rooms" | "staff" | "items", { id: Id }[] | undefined>,
): EntryForm {
  const ifIn = (among: { id: Id }[] | undefined, chosen: Id) =>
    !among || among.some(({ id }) => id === chosen) ? chosen : "";
  return {
    ...form,
    roomId: ifIn(offered.rooms, form.roomId),
    staffId: ifIn(offered.staff, form.staffId),
    itemId: ifIn(offered.items, form.itemId),
  };
}

/** A name can be typed as long as nobody and nothing is chosen for it. */
export const takesSubject = ({ kind, staffId, itemId }: EntryForm): boolean =>
  (kind === "assistant" && !staffId) || (kind === "equipment" && !itemId);

type EntryProblem = "from" | "to" | "order" | EntryKind | "units";

/** All fields, so that a change after a lost answer can also take something away. */
export type EntryFields = Required<Omit<NewScheduleEntry, "clientRef">>;

/** The first thing that is wrong with the form, or the entry. */
export function readEntry(form: EntryForm, day: DayKey, zone: string): EntryFields | EntryProblem {
  const { kind, roomId, staffId, itemId, patient } = form;
  const startsAt = localInputToISO(`${day}T${form.from}`, zone);
  const endsAt = localInputToISO(`${day}T${form.to}`, zone);
  const subject = takesSubject(form) ? form.subject.trim() : "";
  const what = { room: roomId, assistant: staffId || subject, equipment: itemId || subject }[kind];
  const typedUnits = kind === "equipment" ? form.units.trim() : "";
  const units = readUnits(typedUnits);

  if (!startsAt) return "from";
  if (form.to && !endsAt) return "to";
  if (endsAt && endsAt <= startsAt) return "order";
  if (!what) return kind;
  if (typedUnits && !units) return "units";
  return {
    kind,
    roomId: roomId || null,
    staffId: staffId || null,
    itemId: itemId || null,
    subject: subject || null,
    patientId: patient?.id ?? null,
    startsAt,
    endsAt,
    units,
    note: form.note.trim() || null,
  };
}
