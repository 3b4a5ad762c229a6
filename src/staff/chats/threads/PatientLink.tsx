// The patient whom a message or a conversation is about. Leads to their chart.
import { Link } from "wouter";
import type { Patient } from "../../../data/records/patients.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { shellHref } from "../../../shell/routes/routes.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./PatientLink.module.css";

export function PatientLink({ patient, isTitle = false }: { patient: Patient; isTitle?: boolean }) {
  const { isAr, t } = useStaff();
  const name = inLanguage(patient.fullName, patient.fullNameAr, isAr);
  // A heading is written in the direction of the name. It would not look into a `bdi` for that.
  const Name = isTitle ? "span" : "bdi";
  return (
    <Link
      href={shellHref(`/app/profiles/${patient.id}`)}
      className={styles.link}
      aria-label={`${t.chatOpenProfile}: ${name}`}
      data-chats-msg-patient={isTitle ? undefined : ""}
    >
      {!isTitle && "· "}
      <Name className={styles.name}>{name}</Name>
    </Link>
  );
}
