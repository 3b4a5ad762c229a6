// The dental chart of one patient: a drawing of the arches in which every tooth can carry a mark. On a phone it is for
// reading until somebody presses "Edit", so that a thumb that scrolls changes nothing.
import { type CSSProperties, useState } from "react";
import type { ToothRecord } from "../../../../data/records/chart.ts";
import { DENTITIONS, type Dentition, TOOTH_STATUSES } from "../../../../data/tables/chart-constants.ts";
import { dentitionForAge, permanentCounterpart, toothLabel } from "../../../../data/tables/teeth.ts";
import { openedIntoView } from "../../../../kit/into-view.ts";
import { isSecondPress } from "../../../../kit/second-press.ts";
import { usePhoneTier } from "../../../../kit/use-phone-tier.ts";
import { WhenRead } from "../../../staff-kit/sections/SectionCard.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import { ageOf } from "../stored-texts.ts";
import { BulkBar } from "./BulkBar.tsx";
import { EarlierNotes } from "./EarlierNotes.tsx";
import { StatusSign } from "./StatusSign.tsx";
import styles from "./ToothChart.module.css";
import { ToothDrawing } from "./ToothDrawing.tsx";
import { ToothPanel } from "./ToothPanel.tsx";
import { type ChosenTeeth, otherInSlot, type ToothMarks, undrawnMarks } from "./tooth-rows.ts";
import { useToothDescription } from "./use-charted-words.ts";
import { useToothWrites } from "./use-tooth-writes.ts";

const COPY = {
  en: { dentition: "Dentition", done: "Done", undrawn: "Other charted teeth:" },
  ar: { dentition: "نوع الأسنان", done: "تم", undrawn: "أسنان أخرى مسجّلة:" },
};
const NUMBERINGS = { fdi: "FDI", universal: "Universal", palmer: "Palmer" };

/**
 * Until the marks are read there is nothing to press: a tooth would be written over without having been seen. The clinic's
 * numbering has to be known too, because 16 is another tooth in another system. Where it can't be read, FDI is right.
 */
export function ToothChart() {
  const { teeth, toothNumbering } = useChart().records;
  return (
    <WhenRead reads={toothNumbering.failure ? [teeth] : [teeth, toothNumbering]}>
      <OpenToothChart />
    </WhenRead>
  );
}

function OpenToothChart() {
  const { records, file, isWriter } = useChart();
  const { t, lang } = useStaff();
  const { isPhone } = usePhoneTier();
  const numbering = records.toothNumbering.last ?? "fdi";
  const nameOf = (tooth: string) => toothLabel(tooth, numbering);
  const writes = useToothWrites(nameOf);
  const { marks } = writes;
  // Old copies of a patient's file may hold the age as it was typed, such as "٦".
  const [dentition, setDentition] = useDentition(ageOf(`${file.patient?.age ?? ""}`));
  const [chosen, setChosen] = useState<ChosenTeeth>({});
  const [open, setOpen] = useState<string | null>(null);
  const [isPhoneEditing, setPhoneEditing] = useState(false);
  /** Null while teeth are not being selected. */
  const [selected, setSelected] = useState<readonly string[] | null>(null);
  const isEditing = isWriter && (!isPhone || isPhoneEditing);
  const selection = isEditing ? selected : null;

  /** So that nobody writes over what a colleague has charted since this chart was opened. */
  const readAgain = () => void records.teeth.reload();

  function show(tooth: string | null): void {
    if (open) writes.finishNote(open);
    writes.forgetSaved();
    setOpen(tooth);
    if (tooth) readAgain();
  }

  function press(tooth: string): void {
    if (!selection) show(tooth);
    else if (selection.includes(tooth)) setSelected(selection.filter((other) => other !== tooth));
    else setSelected([...selection, tooth]);
  }

  function chooseDentition(next: Dentition): void {
    show(null);
    setSelected(selected && []);
    setDentition(next);
  }

  function toggleEditing(): void {
    show(null);
    setSelected(null);
    setPhoneEditing(!isPhoneEditing);
  }

  function toggleSelecting(): void {
    show(null);
    setSelected(selection ? null : []);
    readAgain();
  }

  function showOther(tooth: string, other: string): void {
    const slot = permanentCounterpart(tooth) ?? tooth;
    setChosen({ ...chosen, [slot]: slot === tooth ? "primary" : "permanent" });
    show(other);
  }

  function showUnsaved(tooth: string): void {
    setSelected(null);
    setPhoneEditing(true);
    show(tooth);
  }

  const hints = {
    permanent: t.toothPermanentHint,
    mixed: t.toothMixedHint,
    primary: t.toothPrimaryHint,
  };
  const names = {
    permanent: t.toothDentitionPermanent,
    mixed: t.toothDentitionMixed,
    primary: t.toothDentitionPrimary,
  };
  const dentitionHint = hints[dentition].replace("{numbering}", NUMBERINGS[numbering]);
  const hint = isWriter && !isEditing ? t.toothViewOnly : selection ? t.toothMultiOn : dentitionHint;
  const elsewhere = writes.unsaved.filter((tooth) => tooth !== open);
  const other = open && dentition === "mixed" ? otherInSlot(open) : null;
  const undrawn = undrawnMarks(dentition, marks, chosen);

  return (
    <div className={styles.chart} data-role="tooth-chart" data-tooth-editing={isEditing ? "1" : "0"}>
      <div className={styles.head}>
        <fieldset
          className={styles.dentitions}
          aria-label={COPY[lang].dentition}
          data-tooth-dentition={dentition}
        >
          {DENTITIONS.map((id) => (
            <button
              key={id}
              type="button"
              aria-pressed={id === dentition}
              data-tooth-dentition-opt={id}
              onClick={() => chooseDentition(id)}
            >
              {names[id]}
            </button>
          ))}
        </fieldset>
        {isWriter && isPhone && (
          <button
            type="button"
            className={styles.tool}
            data-main={isEditing ? undefined : ""}
            data-tooth-edit-toggle=""
            onClick={(event) => isSecondPress(event) || toggleEditing()}
          >
            {isEditing ? COPY[lang].done : t.toothEdit}
          </button>
        )}
        {isEditing && (
          <button
            type="button"
            className={styles.tool}
            aria-pressed={selection !== null}
            data-tooth-multi-toggle=""
            onClick={(event) => isSecondPress(event) || toggleSelecting()}
          >
            {t.toothMulti}
          </button>
        )}
        {/* In the hint's place, so that no tooth moves away from a thumb. */}
        {elsewhere.length === 0 ? (
          <p className={styles.hint} data-tooth-hint="">
            {hint}
          </p>
        ) : (
          <div className={styles.unsaved}>
            {elsewhere.map((tooth) => (
              <p key={tooth} role="alert" data-tooth-refusal="">
                <button type="button" data-tap44="" onClick={() => showUnsaved(tooth)}>
                  {t.toothAria} <bdi>{nameOf(tooth)}</bdi>
                </button>
                : {writes.whyRefused(tooth) ?? t.toothPickFirst}
              </p>
            ))}
          </div>
        )}
      </div>
      <ToothDrawing
        dentition={dentition}
        marks={marks}
        chosen={chosen}
        nameOf={nameOf}
        open={open}
        selected={selection}
        onPress={press}
      />
      <Legend marks={marks} />
      {open && (
        <ToothPanel
          key={open}
          tooth={open}
          name={nameOf(open)}
          writes={writes}
          isEditing={isEditing}
          onOther={other ? () => showOther(open, other) : undefined}
          onClose={() => show(null)}
        />
      )}
      {/* Below the panel, which stays where it is when a tooth comes or goes here. */}
      {undrawn.length > 0 && (
        <div className={styles.undrawn} data-tooth-undrawn="">
          {COPY[lang].undrawn}
          {undrawn.map((mark) => (
            <UndrawnTooth
              key={mark.tooth}
              mark={mark}
              name={nameOf(mark.tooth)}
              isSelected={selection?.includes(mark.tooth)}
              onPress={press}
            />
          ))}
        </div>
      )}
      {/* Below all teeth that can be selected, so that none moves away from a thumb. */}
      {selection && (
        <div ref={keepRoom} className={styles.room}>
          {selection.length > 0 && (
            <BulkBar selected={selection} onSelect={setSelected} nameOf={nameOf} writes={writes} />
          )}
        </div>
      )}
      <EarlierNotes />
    </div>
  );
}

/**
 * No tooth may move while somebody presses one after the other. So the room for the buttons comes into view before there are any,
 * and never gets smaller: at the end of the page, all that is above it would move down.
 */
function keepRoom(room: HTMLElement | null) {
  if (!room) return;
  openedIntoView(room);
  const sizes = new ResizeObserver(() => {
    room.style.minHeight = `${room.offsetHeight}px`;
  });
  sizes.observe(room);
  return () => sizes.disconnect();
}

/** Follows the patient's age; what somebody chose stays until the age says something else. */
function useDentition(age: number | null) {
  const ofAge = dentitionForAge(age);
  const [last, setLast] = useState(ofAge);
  const [dentition, setDentition] = useState<Dentition>(ofAge);
  if (last !== ofAge) {
    setLast(ofAge);
    setDentition(ofAge);
  }
  return [dentition, setDentition] as const;
}

type UndrawnToothProps = {
  mark: ToothRecord;
  name: string;
  /** Undefined while teeth are not being selected. */
  isSelected: boolean | undefined;
  onPress: (tooth: string) => void;
};

function UndrawnTooth({ mark, name, isSelected, onPress }: UndrawnToothProps) {
  const { tooth, status } = mark;
  const color = TOOTH_STATUSES.find(({ id }) => id === status)?.color;
  return (
    <button
      type="button"
      aria-label={useToothDescription(tooth, name, mark)}
      aria-pressed={isSelected}
      style={{ "--tooth": color } as CSSProperties}
      onClick={(event) => isSecondPress(event) || onPress(tooth)}
    >
      <StatusSign status={status} />
      <bdi>{name}</bdi>
    </button>
  );
}

function Legend({ marks }: { marks: ToothMarks }) {
  const { t } = useStaff();
  const statuses = [...marks.values()].map(({ status }) => status);
  return (
    <div className={styles.legend} data-tooth-legend="">
      <h4 data-tooth-legend-title="">{t.toothLegendTitle}</h4>
      <ul>
        {TOOTH_STATUSES.map(({ id, label, color }) => (
          <li key={id} style={{ "--tooth": color } as CSSProperties} data-tooth-legend-item={id}>
            <StatusSign status={id} />
            {t[label]} <b data-tooth-count={id}>{statuses.filter((status) => status === id).length}</b>
          </li>
        ))}
      </ul>
    </div>
  );
}
