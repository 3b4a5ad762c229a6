// The head of an invoice or a receipt: who the clinic is, and at the other end what the paper is.
import type { ReactNode } from "react";
import { ClinicMark } from "./ClinicMark.tsx";
import styles from "./PaperMasthead.module.css";
import type { Letterhead } from "./use-letterhead.ts";

export function PaperMasthead({ letterhead, children }: { letterhead: Letterhead; children: ReactNode }) {
  const { name, place, phone, email, website } = letterhead;
  const contacts = [phone && `☎ ${phone}`, email, website].filter(Boolean);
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
      {contacts.length > 0 && (
        <p className={styles.contacts}>
          {contacts.map((contact) => (
            <bdi key={contact}>{contact}</bdi>
          ))}
        </p>
      )}
    </header>
  );
}
