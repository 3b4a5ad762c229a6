import type { MxByVisit } from "../../data/api/clinic/chart.ts";
import type { Visit } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import type { SectionFold } from "../sections/SectionCard.tsx";

/** The records of one patient that the ledger shows and changes. */
export type Ledger = { patientId: Id; visits: Read<Visit[]>; mx: Read<MxByVisit> };

export function MxCard(_props: SectionFold & { ledger: Ledger }) {
  return null;
}
