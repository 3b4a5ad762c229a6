// All clinics of the platform. The operator finds one by its name or city, and opens it.
import { useState } from "react";
import type { ClinicSummary } from "../../../data/records/operator.ts";
import type { Id } from "../../../data/records/session.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ConsoleRead } from "../ConsoleRead.tsx";
import { useConsoleTexts } from "../use-console-texts.ts";
import styles from "./ClinicsCard.module.css";
import { FIRST_CLINICS, findClinics } from "./find-clinics.ts";

const COPY = {
  en: { failed: "The clinics could not be loaded." },
  ar: { failed: "تعذّر تحميل العيادات." },
};

type ClinicsCardProps = { read: Read<ClinicSummary[]>; chosenId: Id | null; onChoose: (id: Id) => void };

/**
 * The heading stays in place while the clinics are loading or can't be read; only the list waits
 * for a value. `choice` hands the chosen clinic and its handler on unchanged.
 */
export function ClinicsCard({ read, ...choice }: ClinicsCardProps) {
  const { lang } = useStaff();
  const t = useConsoleTexts();
  return (
    <section className={form.card} data-sa-clinics="">
      <header>
        <h2>{t.saClinicsTitle}</h2>
        <p className={form.hint}>{t.saClinicsLede}</p>
      </header>
      <ConsoleRead read={read} failed={COPY[lang].failed} mark="data-sa-clinics">
        {(clinics) => <ClinicList clinics={clinics} {...choice} />}
      </ConsoleRead>
    </section>
  );
}

type ClinicListProps = Omit<ClinicsCardProps, "read"> & { clinics: ClinicSummary[] };

/**
 * Holds just the search text and the fold. What is shown is worked out from them and from
 * `clinics` at every draw, so a clinic that changes after a new theme or a reload appears without
 * any copying of state.
 */
function ClinicList({ clinics, chosenId, onChoose }: ClinicListProps) {
  const t = useConsoleTexts();
  const [search, setSearch] = useState("");
  // Starts unfolded, and is kept during a search, so clearing the field brings back the list as it
  // was.
  const [isFolded, setFolded] = useState(false);
  const found = findClinics(clinics, search);
  // Only the whole list can be folded. A search shows everything it finds, however much, and has
  // no button; spaces alone count as no search.
  const canFold = search.trim() === "" && found.length > FIRST_CLINICS;
  // This is also empty when the platform has no clinics. The text for no match then stands without
  // a search field above it.
  const shown = canFold && isFolded ? found.slice(0, FIRST_CLINICS) : found;
  return (
    <>
      {clinics.length > 0 && (
        <input
          type="search"
          dir="auto"
          autoComplete="off"
          value={search}
          placeholder={t.saClinicSearchPh}
          aria-label={t.saClinicSearchPh}
          onChange={(event) => setSearch(event.target.value)}
          data-field=""
          data-sa-clinic-search=""
        />
      )}
      {shown.length === 0 && (
        <p role="status" data-sa-clinic-empty="">
          {t.saClinicNoMatch}
        </p>
      )}
      <div className={styles.clinics}>
        {shown.map((clinic) => (
          <ClinicCard
            key={clinic.id}
            clinic={clinic}
            isChosen={clinic.id === chosenId}
            onChoose={() => onChoose(clinic.id)}
          />
        ))}
      </div>
      {canFold && (
        <button type="button" data-btn="back" onClick={() => setFolded(!isFolded)} data-sa-clinic-toggle="">
          {isFolded ? t.saClinicShowAll(found.length) : t.saClinicShowFewer}
        </button>
      )}
    </>
  );
}

type ClinicCardProps = { clinic: ClinicSummary; isChosen: boolean; onChoose: () => void };

/**
 * `onChoose` toggles, so a double click would open the clinic and close it at once. The handler
 * therefore stops at what `isSecondPress` recognises.
 */
function ClinicCard({ clinic, isChosen, onChoose }: ClinicCardProps) {
  const { isAr } = useStaff();
  const t = useConsoleTexts();
  return (
    <button
      type="button"
      className={styles.clinic}
      data-btn="card"
      aria-pressed={isChosen}
      onClick={(event) => isSecondPress(event) || onChoose()}
      data-sa-clinic-card=""
      data-clinic-id={clinic.id}
    >
      <b>
        <bdi>{inLanguage(clinic.name, clinic.nameAr, isAr)}</bdi>
      </b>
      <span>
        {withBoldNumber(t.saStaffWord(clinic.staffCount))} ·{" "}
        {withBoldNumber(t.saPatientsWord(clinic.patientSeatCount))}
      </span>
    </button>
  );
}

/**
 * The brackets in the pattern make `split` keep the numbers: "12 patients" becomes "", "12" and "
 * patients", and the middle part turns bold. The fixed key relies on a text having one number.
 * `\d` matches 0 to 9 only, so other digits stay plain.
 */
const withBoldNumber = (text: string) =>
  text.split(/(\d+)/).map((part) => (/\d/.test(part) ? <b key="number">{part}</b> : part));
