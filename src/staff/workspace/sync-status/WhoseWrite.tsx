// Says whose booking or file a write is about, where its label only has a sum, a text or a piece of an id.
import type { QueuedWrite } from "../../../data/offline/queued-write.ts";
import { knownBooking } from "../../../data/offline/reads/known-booking.ts";
import type { LaneWrite } from "../../../data/offline/writes/replay-lanes.ts";
import type { Id } from "../../../data/records/session.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { useClinicRead, useRead } from "../reads/use-read.ts";
import { useStaff } from "../staff-context.tsx";

export function WhoseWrite({ write }: { write: QueuedWrite }) {
  const [first, second] = write.args;
  switch (write.op as LaneWrite | "updatePatient") {
    case "updatePatient":
      return (
        <>
          <PatientName id={first as Id} />
          <TypedTexts changes={second as PatientEdit} />
        </>
      );
    case "booking:approve":
    case "booking:decline":
    case "arrival:markArrived":
      return <BookingName id={first as Id} />;
    case "invoice:createPayment":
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
  const { last: booking } = useRead(`knownBooking|${id}`, () => knownBooking(id));
  return booking && <Name en={booking.name} ar={booking.nameAr} />;
}

function PatientName({ id }: { id: Id }) {
  const { last: patient } = useClinicRead("getPatient", id);
  return patient && <Name en={patient.fullName} ar={patient.fullNameAr} />;
}

type PatientEdit = { seen?: object; [field: string]: unknown };

/** A name or phone that a colleague has changed meanwhile has to be compared with the file. */
const TypedTexts = ({ changes }: { changes: PatientEdit }) =>
  Object.keys(changes.seen ?? {}).map((field) => (
    <Name key={field} en={String(changes[field] ?? "")} ar="" />
  ));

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
