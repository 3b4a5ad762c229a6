// Says whose booking or file a write is about, where its label only has a sum, a text or a piece of an id.
import type { QueuedWrite } from "../../../data/offline/queued-write.ts";
import { knownRecord } from "../../../data/offline/reads/known-record.ts";
import type { LaneWrite } from "../../../data/offline/writes/replay-lanes.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Regimen } from "../../../data/records/chart.ts";
import type { Id } from "../../../data/records/session.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { useClinicRead, useRead } from "../reads/use-read.ts";
import { useStaff } from "../staff-context.tsx";

export function WhoseWrite({ write }: { write: QueuedWrite }) {
  const [first, second, third] = write.args;
  switch (write.op as LaneWrite | "updatePatient" | "addAnnotation" | "putTooth" | "clearTooth") {
    case "updatePatient":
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
      return (
        <>
          <PatientName id={first as Id} />
          <TypedTexts changes={third as Changes} fields={["note"]} />
        </>
      );
    case "invoice:createPayment":
    case "addAnnotation":
    case "clearTooth":
      return <PatientName id={first as Id} />;
    case "chat:addComms":
    case "inventory:reportUsage": {
      const about = first as { patientId?: Id | null } | null;
      return about?.patientId && <PatientName id={about.patientId} />;
    }
    default:
      return null;
  }
}

function BookingName({ id }: { id: Id }) {
  const read = () => knownRecord<Reservation>("listReservations", id);
  const { last: booking } = useRead(`knownBooking|${id}`, read);
  return booking && <Name en={booking.name} ar={booking.nameAr} />;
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
  const name = inLanguage(en, ar, useStaff().isAr);
  return (
    name && (
      <>
        {" · "}
        <bdi>{name}</bdi>
      </>
    )
  );
}
