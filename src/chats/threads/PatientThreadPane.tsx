// One patient's questions and the clinic's answers. Receptionists can only read them.
import type { Id } from "../../data/records/session.ts";
import type { Chats } from "../use-chats.ts";

type PatientThreadPaneProps = { patientId: Id; chats: Chats };

export function PatientThreadPane(_props: PatientThreadPaneProps) {
  return null;
}
