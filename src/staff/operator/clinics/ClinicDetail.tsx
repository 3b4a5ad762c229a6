// The clinic that the operator has opened: who has a seat there, and below it what can be done with the clinic.
import { memo, type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { getSeats } from "../../../data/api/operator.ts";
import type { ClinicSummary, PatientSeat, StaffSeat } from "../../../data/records/operator.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { scrollBehavior } from "../../../kit/scroll-behavior.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import badge from "../../staff-kit/sections/badge.module.css";
import { useRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ConsoleRead } from "../ConsoleRead.tsx";
import { useConsoleTexts } from "../use-console-texts.ts";
import styles from "./ClinicDetail.module.css";

const COPY = {
  en: { failed: "The seats of this clinic could not be loaded.", noSignIn: "No sign-in" },
  ar: { failed: "تعذّر تحميل مقاعد هذه العيادة.", noSignIn: "بلا حساب دخول" },
};

type ClinicDetailProps = {
  clinic: ClinicSummary;
  /** Comes when the seats have, and also when they can't be read. */
  children: (hasPatients: boolean) => ReactNode;
};

export function ClinicDetail({ clinic, children }: ClinicDetailProps) {
  const { isAr, lang } = useStaff();
  const t = useConsoleTexts();
  const seats = useRead(`operator seats ${clinic.id}`, () => getSeats(clinic.id));
  // From then on it stays, whatever is typed there, while the seats are tried again.
  const [isOpen, setOpen] = useState(false);
  if (!isOpen && !seats.isLoading) setOpen(true);
  return (
    <section
      ref={useRevealed()}
      className={`${form.card} ${styles.detail}`}
      aria-busy={seats.isLoading}
      data-sa-detail=""
    >
      <header className={styles.head}>
        <h2>
          <bdi>{inLanguage(clinic.name, clinic.nameAr, isAr)}</bdi>
        </h2>
        <bdi>{inLanguage(clinic.city, clinic.cityAr, isAr)}</bdi>
      </header>
      <ConsoleRead read={seats} failed={COPY[lang].failed} mark="data-sa-seats">
        {({ staff, patients }) => (
          <div className={styles.rosters}>
            <section>
              <h3>{t.saSeatsStaff}</h3>
              <ul>
                {staff.map((seat) => (
                  <StaffRow key={seat.id} seat={seat} />
                ))}
              </ul>
            </section>
            <section>
              <h3>{t.saSeatsPatients}</h3>
              <Patients patients={patients} />
            </section>
          </div>
        )}
      </ConsoleRead>
      {isOpen && children(Boolean(seats.value?.patients.length))}
    </section>
  );
}

/** Below a long list of clinics, nobody would notice the card that has just opened. */
function useRevealed() {
  const card = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    const { top = 0 } = card.current?.getBoundingClientRect() ?? {};
    if (top > innerHeight * 0.6) card.current?.scrollIntoView({ block: "start", behavior: scrollBehavior() });
  }, []);
  return card;
}

function StaffRow({ seat }: { seat: StaffSeat }) {
  const { isAr, lang } = useStaff();
  const t = useConsoleTexts();
  return (
    <li data-sa-staff-seat="">
      <span>
        <bdi>{inLanguage(seat.name, seat.nameAr, isAr)}</bdi>
      </span>
      {!seat.linked && <small className={`${badge.badge} ${styles.noSignIn}`}>{COPY[lang].noSignIn}</small>}
      {seat.isSuperAdmin && <small className={badge.badge}>{t.saBadgeAdmin}</small>}
      <small className={badge.badge}>
        {seat.role === "receptionist" ? t.saBadgeReception : t.saBadgeClinician}
      </small>
    </li>
  );
}

/** Thousands of them must not be drawn again with every press in the card. */
const Patients = memo(function Patients({ patients }: { patients: PatientSeat[] }) {
  const { isAr } = useStaff();
  const t = useConsoleTexts();
  if (patients.length === 0) return <p className={form.hint}>{t.saNoPatients}</p>;
  return (
    <ul>
      {patients.map(({ portalUserId, name, nameAr, username }) => (
        <li key={portalUserId} data-sa-patient-seat="">
          <span>
            <bdi>{inLanguage(name, nameAr, isAr)}</bdi>
          </span>
          <small dir="ltr">@{username}</small>
        </li>
      ))}
    </ul>
  );
});
