// Finds a patient by name or phone, and then shows whom somebody has chosen, with the phone number that tells namesakes
// apart.
import { type ReactNode, useRef } from "react";
import type { Patient } from "../../../data/records/patients.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { countNames } from "../../../data/tables/names-agree.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./PatientChoice.module.css";
import { PatientPicker } from "./PatientPicker.tsx";
import { PhoneAndMark } from "./PhoneAndMark.tsx";
import { useTellApart } from "./use-tell-apart.ts";

type Chosen = Pick<Patient, "id" | "fullName" | "fullNameAr" | "mobilePhone">;

type PatientChoiceProps = {
  /** Null until somebody is chosen. */
  chosen: Chosen | null;
  onPick: (patient: Patient) => void;
  onDrop: () => void;
  /** Says what to search for. */
  label: string;
  /** "Change" */
  dropLabel: string;
  /** Below the name. */
  children?: ReactNode;
  /** Begins the attributes by which a screen finds the field and the hits. */
  attr: `data-${string}`;
  optionRole?: string;
  /** The field is where a dialog begins. */
  isFirst?: boolean;
};

export function PatientChoice(props: PatientChoiceProps) {
  // The field goes once somebody is chosen, and comes back when they are dropped. The next Tab still goes on from here.
  const place = useRef<HTMLDivElement>(null);
  const lostFocus = useLostFocus(place);
  return (
    <div ref={place} className={styles.place} tabIndex={-1} {...lostFocus}>
      <FieldOrChosen {...props} />
    </div>
  );
}

function FieldOrChosen(props: PatientChoiceProps) {
  const { chosen, onPick, onDrop, label, dropLabel, children, attr, optionRole, isFirst } = props;
  if (!chosen)
    return (
      <PatientPicker
        value=""
        onPick={onPick}
        onClear={onDrop}
        label={label}
        showLabel={false}
        placeholder={label}
        inputAttr={isFirst ? "data-first-focus" : `${attr}-search`}
        clearAttr={`${attr}-clear`}
        optionAttr={`${attr}-result`}
        optionMarks={optionRole ? { "data-role": optionRole } : undefined}
        listboxId={`${attr}-listbox`}
      />
    );
  return (
    <div className={styles.chosen} {...{ [`${attr}-chosen`]: "" }}>
      <WhoIsChosen chosen={chosen} />
      <button type="button" data-btn="back" onClick={onDrop}>
        {dropLabel}
      </button>
      {children}
    </div>
  );
}

const NOBODY: Patient[] = [];

function WhoIsChosen({ chosen: { id, fullName, fullNameAr, mobilePhone } }: { chosen: Chosen }) {
  const { isAr } = useStaff();
  const name = inLanguage(fullName, fullNameAr, isAr);
  // They may have been chosen on another screen, or before this one was left. Half the clinic has a name like "Ali" among theirs,
  // so one name alone is not looked for.
  const isWhole = countNames(name) > 1;
  const { value: patients = NOBODY } = useClinicRead("listPatients", isWhole ? name : mobilePhone || name);
  const tellApart = useTellApart(patients);
  const file = patients.find((patient) => patient.id === id);
  return (
    <p>
      <strong {...AUTO_DIR}>{name}</strong>
      <PhoneAndMark phone={mobilePhone} mark={file ? tellApart(file) : null} />
    </p>
  );
}
