// Says whose booking or file a write is about, and of which day, where its label only has a sum or a text, or nothing.
import type { ReactNode } from "react";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { QueuedWrite } from "../../../data/offline/queued-write.ts";
import { knownMxItem, knownRecord } from "../../../data/offline/reads/known-record.ts";
import type { LaneWrite } from "../../../data/offline/writes/replay-lanes.ts";
import type { Notification } from "../../../data/records/alerts.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Regimen, ToothRecord } from "../../../data/records/chart.ts";
import type { Visit } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { fmtDateTimeInTz } from "../../../data/tables/clinic-days.ts";
import { fmtDMY } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { TOOTH_CONDITIONS } from "../../../data/tables/teeth.ts";
import { AlertText } from "../notifications/AlertText.tsx";
import { useClinicRead, useRead } from "../reads/use-read.ts";
import { useStaff } from "../staff-context.tsx";
import { useClinicZone } from "../use-clinic-zone.ts";

/**
 * Each name has to exist on `ClinicData`, or `Pick` doesn't compile. Together with `LaneWrite`
 * this types the cases of the switch below, so the compiler finds a misspelt or renamed operation
 * before it slips into `default`.
 */
type QueuedMethod = keyof Pick<
  ClinicData,
  | ("updatePatient" | "addAnnotation" | "putTooth" | "clearTooth")
  | ("addMxItem" | "updateMxItem" | "removeMxItem")
  | ("markNotificationRead" | "markNotificationDone" | "markNotificationPinned")
>;

/**
 * What stands at each position of `args` depends on `op`. The casts check nothing at run time, so
 * a change to an operation's arguments has to be followed here by hand. Each part brings its own
 * separator in front, and so expects to follow a label.
 */
export function WhoseWrite({ write }: { write: QueuedWrite }) {
  const [first, second, third] = write.args;
  switch (write.op as LaneWrite | QueuedMethod) {
    case "updatePatient":
      // The keys of `seen` say which fields to show, but the texts come from the changes
      // themselves: `{ seen: { phone: "1" }, phone: "2" }` shows 2. Without `seen` only the
      // patient's name remains.
      return (
        <>
          <PatientName id={first as Id} />
          <TypedTexts changes={second as Changes} fields={Object.keys((second as Changes)?.seen ?? {})} />
        </>
      );
    case "booking:approve":
    case "booking:decline":
    case "arrival:markArrived":
      return <BookingName id={first as Id} />;
    case "rx:patchRegimen":
      return (
        <>
          <Medicine id={first as Id} />
          <TypedTexts changes={second as Changes} fields={TYPED_OF_MEDICINE} />
        </>
      );
    case "putTooth":
      // The patient comes first and the tooth's record third. The record may be partial: a missing
      // condition or note is left out.
      return (
        <>
          <Condition id={(third as Partial<ToothRecord> | undefined)?.condition} />
          <PatientName id={first as Id} />
          <TypedTexts changes={third as Changes} fields={["note"]} />
        </>
      );
    case "invoice:createPayment":
    case "addAnnotation":
    case "clearTooth":
      return <PatientName id={first as Id} />;
    // Here the first argument is the visit that gets the item; in the two cases below it is the
    // item itself.
    case "addMxItem":
      return <VisitName id={first as Id} />;
    case "updateMxItem":
    case "removeMxItem":
      // A new name is taken to be in the label already. When the second argument is missing or has
      // no name, the item's known name is shown.
      return <MxName id={first as Id} isNamed={Boolean((second as Changes | undefined)?.name)} />;
    case "markNotificationRead":
    case "markNotificationDone":
    case "markNotificationPinned":
      return <NotificationText id={first as Id} />;
    case "chat:addComms":
    case "inventory:reportUsage": {
      // These writes may belong to no patient. The result is then null, undefined or an empty id,
      // and React draws none of these.
      const about = first as { patientId?: Id | null } | null;
      return about?.patientId && <PatientName id={about.patientId} />;
    }
    // `op` is only cast above, so other operations can still arrive. They get no addition.
    default:
      return null;
  }
}

function BookingName({ id }: { id: Id }) {
  const read = () => knownRecord<Reservation>("listReservations", id);
  const { last: booking } = useRead(`knownBooking|${id}`, read);
  const zone = useClinicZone();
  return (
    booking && (
      <>
        <Name en={booking.name} ar={booking.nameAr} />
        <Part>{fmtDateTimeInTz(booking.slotStart, zone)}</Part>
      </>
    )
  );
}

/** The patient's name, and the day of the visit. */
function VisitName({ id }: { id: Id }) {
  const { last: visit } = useRead(`knownVisit|${id}`, () => knownRecord<Visit>("getVisits", id));
  const zone = useClinicZone();
  return (
    visit && (
      <>
        <PatientName id={visit.patientId} />
        <Part>{fmtDMY(visit.visitDate || visit.createdAt, zone)}</Part>
      </>
    )
  );
}

/** `isNamed`: the label has its new name. */
function MxName({ id, isNamed }: { id: Id; isNamed: boolean }) {
  // Only the item's id is known at first, so the way to a person goes from item to visit to
  // patient. Each step is a component of its own, because its read needs an id that the step
  // before has to find.
  const { last: item } = useRead(`knownMx|${id}`, () => knownMxItem(id));
  return (
    item && (
      <>
        {!isNamed && <Part>{item.name}</Part>}
        <VisitName id={item.visitId} />
      </>
    )
  );
}

function NotificationText({ id }: { id: Id }) {
  const read = () => knownRecord<Notification>("getNotifications", id);
  const { last: notification } = useRead(`knownNotification|${id}`, read);
  return (
    notification && (
      <Part>
        <AlertText n={notification} />
      </Part>
    )
  );
}

function Condition({ id }: { id: ToothRecord["condition"] | undefined }) {
  const condition = TOOTH_CONDITIONS.find((each) => each.id === id);
  return condition && <Name en={condition.en} ar={condition.ar} />;
}

/** Its name, and whose it is. */
function Medicine({ id }: { id: Id }) {
  const read = () => knownRecord<Regimen>("getRegimens", id);
  const { last: medicine } = useRead(`knownMedicine|${id}`, read);
  return (
    medicine && (
      <>
        <Name en={medicine.drugName} ar={medicine.drugNameAr} />
        <PatientName id={medicine.patientId} />
      </>
    )
  );
}

function PatientName({ id }: { id: Id }) {
  const { last: patient } = useClinicRead("getPatient", id);
  return patient && <Name en={patient.fullName} ar={patient.fullNameAr} />;
}

type Changes = { seen?: object; [field: string]: unknown };

/** The others are codes. */
const TYPED_OF_MEDICINE: readonly (keyof Regimen)[] = [
  "strength",
  "doseQty",
  "frequencyText",
  "duration",
  "indication",
  "instructions",
  "notes",
];

/** What was refused stands nowhere else, and has to be compared with the file: a colleague may have changed that meanwhile. */
const TypedTexts = ({ changes, fields }: { changes: Changes; fields: readonly string[] }) =>
  fields.map((field) => <Name key={field} en={String(changes?.[field] ?? "")} ar="" />);

function Name({ en, ar }: { en: string; ar: string }) {
  return <Part>{inLanguage(en, ar, useStaff().isAr)}</Part>;
}

/**
 * Empty text draws neither itself nor the separator, so callers needn't check first. A dose of 0
 * still shows, since `TypedTexts` has made it the string "0", which is truthy. `bdi` keeps an
 * Arabic name in an English line, or the reverse, from reordering what stands around it.
 */
const Part = ({ children }: { children: ReactNode }) =>
  children && (
    <>
      {" · "}
      <bdi>{children}</bdi>
    </>
  );
