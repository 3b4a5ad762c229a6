// What stands on a prescription or a report, from the masthead to the signature.
import type { Ref } from "react";
import type { Regimen } from "../../../../data/records/chart.ts";
import type { Baseline, Patient } from "../../../../data/records/patients.ts";
import type { Iso } from "../../../../data/records/session.ts";
import { fmtDMY } from "../../../../data/tables/dates.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import type { Letterhead } from "../letterhead/use-letterhead.ts";
import { RxAllergies } from "./allergy/RxAllergies.tsx";
import { MedicinesList } from "./medicines/MedicinesList.tsx";
import type { Medicines } from "./medicines/use-medicines.ts";
import { ReportSections } from "./ReportSections.tsx";
import styles from "./RxPaper.module.css";
import { SheetFoot } from "./SheetFoot.tsx";
import { Masthead, PatientStrip } from "./SheetHead.tsx";
import {
  Caption,
  type SheetProps,
  SheetSection,
  SheetText,
  TextSection,
  unlessBlank,
} from "./SheetSection.tsx";
import type { ReportSection } from "./seeds.ts";
import { rxText } from "./type-scale.ts";

/**
 * Both languages need the same keys, because COPY[lang] is read without a fallback: a key missing
 * in one of them would leave its heading or hint empty there.
 */
const COPY = {
  en: {
    medicines: "Rx",
    notOnFile: "Only on this paper: the patient's file doesn't keep it.",
    advice: "Advice",
    adviceHint: "Advice for the patient…",
    investigations: "Investigations (Ix)",
    investigationsHint: "Requested investigations…",
    notes: "Additional notes",
    notesHint: "Additional notes…",
  },
  ar: {
    medicines: "الأدوية",
    notOnFile: "على هذه الورقة فقط، ولا يُحفظ في ملف المريض.",
    advice: "نصائح الطبيب",
    adviceHint: "نصائح للمريض…",
    investigations: "الفحوصات المطلوبة",
    investigationsHint: "الفحوصات المطلوبة…",
    notes: "ملاحظات إضافية",
    notesHint: "ملاحظات إضافية…",
  },
};

type RxPaperProps = SheetProps & {
  ref: Ref<HTMLDivElement>;
  patient: Patient;
  /**
   * Has to be read already: RxSheet renders this paper once the patient and the history sheet are
   * both there. A missing drugAllergy goes on to the allergy box as an empty string.
   */
  baseline: Baseline;
  /** The clinic may have another history by now. */
  isOld: boolean;
  /** Says from when the allergies are, when the clinic couldn't be asked for them before printing. */
  allergiesOf: string;
  /**
   * Gives the list together with its ticks and unsaved edits, so the paper can react to a name
   * before it is saved.
   */
  medicines: Medicines;
  /** Null on a prescription. */
  sections: ReportSection[] | null;
  letterhead: Letterhead;
  /** Today when absent. */
  date?: Iso;
};

/**
 * Puts the sheet together from top to bottom and keeps no state: typed text lives in texts, ticks
 * and edits in medicines. The allergy box gets its names from the same two sources as the printed
 * list, so ticking, editing or typing a medicine changes the warning in the same render.
 */
export function RxPaper(props: RxPaperProps) {
  // Whatever isn't picked out here stays in sheet and is spread over the sections, so they all
  // work on the same texts and scale.
  const { ref, patient, baseline, isOld, allergiesOf, medicines, sections, letterhead, date, ...sheet } =
    props;
  const { t, lang } = useStaff();
  const copy = COPY[lang];
  const zone = useClinicZone();
  // The day at the clinic, which around midnight can differ from the day on the device. The foot
  // gets it in any case, the patient strip only when no date was given.
  const today = fmtDMY(Date.now(), zone);
  const { texts, scale } = sheet;
  // Free text that belongs to no regimen. It still counts as prescribed for the allergy check, and
  // it keeps the section in print when no listed medicine is ticked.
  const furtherMedicines = texts.textOf("medicines");
  // Ticked medicines count as prescribed. With two active ones and one tick, one name goes to
  // prescribed and the other is looked at as left off.
  const printed = medicines.active.filter(medicines.isOnPaper);
  // What is left off can still be taken by the patient, so those that are current go to the check
  // as alsoTaken. A course that is over drops out of both lists.
  const leftOff = medicines.active.filter((regimen) => !printed.includes(regimen));
  // A name being typed wins over the stored one, so Augmentin typed over Paracetamol is checked as
  // Augmentin before it is saved. An emptied name stays empty, since ?? falls back only on null or
  // undefined.
  const nameOf = ({ id, drugName, drugNameAr }: Regimen) =>
    `${medicines.editOf(id).drugName ?? drugName} ${drugNameAr}`;
  return (
    <div ref={ref} className={styles.body} data-rx-pad="">
      <Masthead {...sheet} letterhead={letterhead} />
      <PatientStrip patient={patient} date={date ? fmtDMY(date, zone) : today} scale={scale} />
      <RxAllergies
        stored={baseline.drugAllergy ?? ""}
        isOld={isOld}
        age={allergiesOf}
        text={texts.textOf("drugAllergy")}
        onChange={(text) => texts.type("drugAllergy", text)}
        prescribed={[...printed.map(nameOf), furtherMedicines]}
        alsoTaken={leftOff.filter(medicines.isCurrent).map(nameOf)}
        scale={scale}
      />
      <SheetSection
        title={copy.medicines}
        sign="℞"
        scale={scale}
        // Nobody reads that there are no medicines when some were only left off.
        {...(medicines.active.length > 0 && printed.length === 0 && unlessBlank(furtherMedicines))}
      >
        {medicines.active.length > 0 && <MedicinesList medicines={medicines} scale={scale} />}
        {medicines.active.length === 0 && !furtherMedicines.trim() && (
          <p {...rxText("sig", scale)}>{t.rxNoMeds}</p>
        )}
        <div {...unlessBlank(furtherMedicines)}>
          <SheetText {...sheet} name="medicines" placeholder={t.rxMedsPh} />
          {furtherMedicines.trim() && (
            <p className={styles.notOnFile} role="status" data-print-hide="">
              {copy.notOnFile}
            </p>
          )}
        </div>
      </SheetSection>
      <TextSection {...sheet} name="treatment" title={t.rxSecTreatment} placeholder={t.rxTreatmentPh} />
      <TextSection {...sheet} name="advice" title={copy.advice} placeholder={copy.adviceHint} />
      <TextSection
        {...sheet}
        name="investigations"
        title={copy.investigations}
        placeholder={copy.investigationsHint}
      />
      {sections && <ReportSections {...sheet} baseline={baseline} sections={sections} />}
      <section {...unlessBlank(texts.textOf("notes"))}>
        <Caption scale={scale} data-rx-actions="" data-print-hide="">
          {copy.notes}
        </Caption>
        <SheetText {...sheet} name="notes" placeholder={copy.notesHint} />
      </section>
      <SheetFoot {...sheet} today={today} />
    </div>
  );
}
