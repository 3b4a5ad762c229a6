// The patient whom a message is about. Leads to their chart.
import type { Patient } from "../../data/records/patients.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./PatientLink.module.css";

/**
 * The name follows the language of the staff member, and the patient's id makes the address of the
 * chart.
 */
export function PatientLink({ patient }: { patient: Patient }) {
  const { isAr, t } = useStaff();
  const router = useShellRouter();
  const name = inLanguage(patient.fullName, patient.fullNameAr, isAr);
  // The `aria-label` replaces the button's text for screen readers, so it has to repeat the name.
  // `<bdi>` keeps a name in the other writing direction from moving the dot beside it.
  return (
    <button
      type="button"
      className={styles.link}
      aria-label={`${t.chatOpenProfile}: ${name}`}
      onClick={() => router.push(`/app/profiles/${patient.id}`)}
      data-chats-msg-patient=""
    >
      · <bdi>{name}</bdi>
    </button>
  );
}
