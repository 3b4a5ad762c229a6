// A field that finds one patient by name or phone. Its caller holds the choice.

import { type CSSProperties, type KeyboardEvent, useLayoutEffect, useRef, useState } from "react";
import type { Patient } from "../../../data/records/patients.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { Layer } from "../../../kit/layers/Layer.tsx";
import type { Marks } from "../../../kit/marks.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./PatientPicker.module.css";
import { PhoneAndMark } from "./PhoneAndMark.tsx";
import { usePatientSearch } from "./use-patient-search.ts";
import { useTellApart } from "./use-tell-apart.ts";

type PatientPickerProps = {
  /** Id of the chosen patient, or "". */
  value: string;
  onPick: (patient: Patient) => void;
  /** The choice was dropped, with the clear button or by typing on. */
  onClear: () => void;
  /** Their name fills the field, at first and whenever it is another patient. */
  initialPatient?: Patient | null;
  label: string;
  showLabel?: boolean;
  labelStyle?: CSSProperties;
  wrapperStyle?: CSSProperties;
  placeholder?: string;
  /** Attributes by which a screen finds the field, the clear button and the hits. */
  inputAttr: `data-${string}`;
  clearAttr: `data-${string}`;
  optionAttr: `data-${string}`;
  /** More attributes of the hits. */
  optionMarks?: Marks;
  listboxId: string;
};

const COPY = {
  en: { clear: "Clear", failed: "The search didn’t work. Type again to repeat it." },
  ar: { clear: "مسح", failed: "تعذّر البحث. اكتب الاسم مجدداً للمحاولة." },
};

const NONE = -1;

export function PatientPicker(props: PatientPickerProps) {
  const { value, onPick, onClear, initialPatient, label, showLabel = true, placeholder, listboxId } = props;
  const { lang, isAr, t } = useStaff();
  const nameOf = (patient: Patient) => inLanguage(patient.fullName, patient.fullNameAr, isAr);
  const [text, setText] = useState(initialPatient ? nameOf(initialPatient) : "");
  const [isOpen, setOpen] = useState(false);
  const { hits, isSearching, hasFailed } = usePatientSearch(isOpen ? text : "");
  const tellApart = useTellApart(hits);
  const [markedId, mark] = useState<string>();
  // The first hit is marked until the person marks another. That one stays marked when the list is read again.
  const marked = hits.findIndex(({ id }) => id === markedId);
  const active = marked === NONE && !isSearching ? 0 : marked;
  const field = useRef<HTMLInputElement>(null);
  const isListShown = isOpen && text.trim() !== "";

  // biome-ignore lint/correctness/useExhaustiveDependencies: only another patient fills the field again
  useLayoutEffect(() => {
    if (!initialPatient) return;
    setText(nameOf(initialPatient));
    // Somebody may be about to type another name. It replaces the one that has just arrived.
    const isAboutToType = text === "" && document.activeElement === field.current;
    if (isAboutToType) queueMicrotask(() => field.current?.select());
  }, [initialPatient?.id]);

  function close(shown: string): void {
    setText(shown);
    setOpen(false);
    mark(undefined);
  }

  function pick(patient: Patient): void {
    close(nameOf(patient));
    onPick(patient);
  }

  function onKeyDown(event: KeyboardEvent): void {
    const hit = hits[active];
    if (event.key === "ArrowDown") {
      setOpen(true);
      mark(hits[Math.min(active + 1, hits.length - 1)]?.id);
    } else if (event.key === "ArrowUp") {
      mark(hits[Math.max(active - 1, 0)]?.id);
    } else if (event.key === "Enter" && isListShown && !event.nativeEvent.isComposing) {
      // Before the hits are there it does nothing. The form would be sent without the patient.
      if (hit) pick(hit);
    } else return;
    event.preventDefault();
  }

  const optionId = (index: number) => `${listboxId}-${index}`;
  return (
    <label className={styles.picker} style={props.wrapperStyle}>
      {showLabel && (
        <span className={styles.label} style={props.labelStyle}>
          {label}
        </span>
      )}
      <span className={styles.box}>
        <span className={styles.glass} aria-hidden="true">
          <Icon name="search" />
        </span>
        <input
          ref={field}
          {...{ [props.inputAttr]: "" }}
          data-field=""
          role="combobox"
          aria-label={label}
          aria-expanded={isListShown}
          aria-autocomplete="list"
          aria-controls={listboxId}
          aria-activedescendant={isListShown && hits[active] ? optionId(active) : undefined}
          autoComplete="off"
          placeholder={placeholder}
          value={text}
          onChange={(event) => {
            setText(event.target.value);
            setOpen(true);
            mark(undefined);
            if (value) onClear();
          }}
          onFocus={() => setOpen(text.trim() !== "" && !value)}
          onKeyDown={onKeyDown}
          {...AUTO_DIR}
        />
        {(text || value) && (
          <button
            type="button"
            {...{ [props.clearAttr]: "" }}
            className={styles.clear}
            aria-label={COPY[lang].clear}
            onMouseDown={(event) => event.preventDefault()}
            onClick={(event) => {
              event.preventDefault();
              close("");
              onClear();
            }}
          >
            <Icon name="cross" />
          </button>
        )}
      </span>
      {isListShown && (
        <Layer
          kind="popover"
          role="listbox"
          id={listboxId}
          aria-label={label}
          anchor={field}
          takesFocus={false}
          onClose={() => setOpen(false)}
          className={styles.list}
        >
          {hits.map((patient, index) => (
            <button
              key={patient.id}
              type="button"
              role="option"
              tabIndex={-1}
              id={optionId(index)}
              {...{ [props.optionAttr]: patient.id }}
              {...props.optionMarks}
              aria-selected={index === active}
              className={styles.hit}
              // Keeps the focus in the field.
              onMouseDown={(event) => event.preventDefault()}
              // Not `onMouseEnter`: it also fires when the list opens under a pointer that does not move.
              onMouseMove={() => mark(patient.id)}
              onClick={() => pick(patient)}
            >
              <span>
                <bdi>{nameOf(patient)}</bdi>
              </span>
              <PhoneAndMark phone={patient.mobilePhone} mark={tellApart(patient)} />
            </button>
          ))}
          {hits.length === 0 && !isSearching && <p>{t.noResults}</p>}
          {hasFailed && <p role="status">{COPY[lang].failed}</p>}
        </Layer>
      )}
    </label>
  );
}
