// The head of an invoice or a receipt: who the clinic is, and at the other end what the paper is.
import type { ReactNode } from "react";
import { ClinicContacts } from "./ClinicContacts.tsx";
import { ClinicMark } from "./ClinicMark.tsx";
import styles from "./PaperMasthead.module.css";
import type { Letterhead } from "./use-letterhead.ts";

export function PaperMasthead({ letterhead, children }: { letterhead: Letterhead; children: ReactNode }) {
  const { name, place, phone, email, website } = letterhead;
  return (
    <header className={styles.masthead}>
      <ClinicMark letterhead={letterhead} />
      <div className={styles.clinic}>
        <strong>{name}</strong>
        <p>
          <bdi>{place}</bdi>
        </p>
      </div>
      <div className={styles.paper}>{children}</div>
      {(phone || email || website) && (
        <p className={styles.contacts}>
          <ClinicContacts letterhead={letterhead} />
        </p>
      )}
    </header>
  );
}
