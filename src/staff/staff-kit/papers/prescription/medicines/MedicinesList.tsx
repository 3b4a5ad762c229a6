// The numbered medicines on the paper: name, how much and when, what for, and instructions.

import { type CSSProperties, useRef } from "react";
import { flushSync } from "react-dom";
import type { Regimen } from "../../../../../data/records/chart.ts";
import { composeSigLine } from "../../../../../data/tables/regimens-on-paper.ts";
import { Icon } from "../../../../../kit/Icon.tsx";
import { joinParts } from "../../../../../kit/join-parts.tsx";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { PaperText } from "../../frame/PaperText.tsx";
import { unlessBlank } from "../SheetSection.tsx";
import { rxText, rxTypeStyle } from "../type-scale.ts";
import styles from "./MedicinesList.module.css";
import {
  type Detail,
  INDICATION,
  INSTRUCTIONS,
  type MedicineEdit,
  shownField,
  toLines,
} from "./medicine-edits.ts";
import type { Medicines } from "./use-medicines.ts";

const COPY = {
  en: { instructions: "Instructions", print: "Print" },
  ar: { instructions: "التعليمات", print: "طباعة" },
};

/**
 * The number counts only the medicines on the paper, up to and including this one, so the printed
 * list has no gaps. With three medicines and the second left off, the positions are 1, 1 and 2,
 * and the second one isn't shown. Those left off stay in the list on the screen, where they can be
 * ticked again.
 */
export const MedicinesList = ({ medicines, scale }: { medicines: Medicines; scale: number }) => (
  <ol className={styles.list} style={{ "--gap": `${12 * scale}px` } as CSSProperties} data-rx-rxlist="">
    {medicines.active.map((regimen, index) => (
      <Entry
        key={regimen.id}
        position={medicines.active.slice(0, index + 1).filter(medicines.isOnPaper).length}
        isOnPaper={medicines.isOnPaper(regimen)}
        putOnPaper={(isOn) => medicines.putOnPaper(regimen.id, isOn)}
        since={medicines.sinceOf(regimen)}
        regimen={regimen}
        edit={medicines.editOf(regimen.id)}
        type={(typed) => medicines.type(regimen.id, typed)}
        isEdited={medicines.isEdited}
        scale={scale}
      />
    ))}
  </ol>
);

/**
 * What `Entry` passes on unchanged to `Details` and `Instructions`; `regimen` is the medicine as
 * the file has it, `edit` what was typed over it.
 */
type EntryProps = {
  regimen: Regimen;
  edit: MedicineEdit;
  /**
   * Merged into the earlier edit of this medicine, so a caller passes only the field that changed.
   */
  type: (typed: MedicineEdit) => void;
  scale: number;
};

type WholeEntryProps = EntryProps & {
  /** Among those that are printed. */
  position: number;
  /**
   * When false, the entry loses its number and is marked to be hidden in print, but keeps its
   * checkbox and its texts on the screen.
   */
  isOnPaper: boolean;
  putOnPaper: (isOn: boolean) => void;
  /**
   * May be empty, in which case the label of the checkbox leaves it out together with its
   * separator.
   */
  since: string;
  isEdited: boolean;
};

/**
 * Joins the finished text of a medicine, its fields while they are open, and the two texts that
 * can be typed at any time. The props it needs only for itself are taken out first, so that the
 * rest can be spread into the parts.
 */
function Entry({ position, isOnPaper, putOnPaper, since, isEdited, ...entry }: WholeEntryProps) {
  const { t, lang } = useStaff();
  const { regimen, edit, type, scale } = entry;
  // The typed field wins, then the one that has text on the file, then the paper's own language.
  // On an Arabic paper with only an English indication, `indication` is shown and typing changes
  // that one. An emptied field still counts as typed, so the other language doesn't jump in while
  // somebody is rewriting the text.
  const indication = shownField(INDICATION[lang], regimen, edit);
  // With `??` a typed empty string stays empty; `||` would bring the text from the file back.
  const indicationText = edit[indication] ?? regimen[indication] ?? "";
  return (
    <li
      className={styles.entry}
      data-rx-t="drug"
      data-print-whole=""
      data-print-hide={isOnPaper ? undefined : ""}
    >
      <span className={styles.number} {...rxText("num", scale)}>
        {isOnPaper && `${position}.`}
      </span>
      <div className={styles.texts}>
        <label className={styles.choice} data-rx-actions="" data-print-hide="" data-tap44="">
          <input
            type="checkbox"
            checked={isOnPaper}
            onChange={() => putOnPaper(!isOnPaper)}
            aria-label={[`${COPY[lang].print}: ${regimen.drugName}`, since].filter(Boolean).join(" · ")}
            data-rx-on-paper={regimen.id}
          />
          <span>{joinParts([COPY[lang].print, since])}</span>
        </label>
        {isEdited && <Details {...entry} />}
        {/* Also under the fields, where only the browser's own menu would print it. */}
        <div className={isEdited ? styles.onlyPrinted : undefined}>
          <Summary regimen={regimen} scale={scale} />
        </div>
        <div data-rx-ind-row={regimen.id} {...unlessBlank(indicationText)}>
          <PaperText
            className={styles.indication}
            value={indicationText}
            onChange={(text) => type({ [indication]: text })}
            placeholder={t.rxIndication}
            label={`${t.rxIndication}: ${regimen.drugName}`}
            data-rx-edit="1"
            {...rxText("ind", scale)}
          />
        </div>
        <Instructions {...entry} />
      </div>
    </li>
  );
}

/**
 * Made of the medicine on the file alone, without the edits: a new name or dose shows up here only
 * after it was saved. The drug name is isolated as left-to-right, so it keeps its order within an
 * Arabic line.
 */
function Summary({ regimen, scale }: { regimen: Regimen; scale: number }) {
  const { lang } = useStaff();
  const { form, name, sig, route } = composeSigLine(regimen, lang);
  return (
    <>
      <p {...rxText("dname", scale)}>
        {form && (
          <>
            <span {...rxText("ind", scale)} style={{ ...rxTypeStyle("ind", scale), fontStyle: "normal" }}>
              {form}
            </span>{" "}
          </>
        )}
        <bdi dir="ltr">{name}</bdi>
      </p>
      {sig.length > 0 && (
        <p {...rxText("sig", scale)}>
          <strong>Sig:</strong> {joinParts(sig)}
          {route && <span className={styles.route}> ({route})</span>}
        </p>
      )}
    </>
  );
}

function Details({ regimen, edit, type }: EntryProps) {
  const { t } = useStaff();
  // Names and strengths run left to right on an Arabic paper too; for dose and duration the
  // browser decides by what is written.
  const fields: [Detail, string, "ltr" | "auto"][] = [
    ["drugName", t.rxFieldDrug, "ltr"],
    ["strength", t.rxFieldStrength, "ltr"],
    ["doseQty", t.rxFieldDose, "auto"],
    ["duration", t.rxFieldDuration, "auto"],
  ];
  // `MedicinesBar` finds the first of these inputs by `data-rx-med-field` to put the focus there.
  return (
    <div className={styles.details} data-print-hide="">
      {fields.map(([field, label, dir]) => (
        <label key={field}>
          {label}
          <input
            dir={dir}
            value={edit[field] ?? regimen[field] ?? ""}
            onChange={(event) => type({ [field]: event.target.value })}
            data-sheet-input=""
            data-rx-med-field={`${field}:${regimen.id}`}
          />
        </label>
      ))}
    </div>
  );
}

/**
 * The file keeps the instructions as one string, but here they are a list of lines, and each
 * change hands over the whole list. Blank lines may stand while somebody types: `changesIn` leaves
 * them out of the comparison, so an added line that is still empty isn't a change to be saved.
 */
function Instructions({ regimen, edit, type, scale }: EntryProps) {
  const { t, lang } = useStaff();
  // Keeps the searches for a line or button within this medicine, as others on the paper have the
  // same attributes.
  const box = useRef<HTMLDivElement>(null);
  const field = shownField(INSTRUCTIONS[lang], regimen, edit);
  // Without an edit there is at least one line, if only an empty one. Once the last line is
  // removed, the edit is an empty list, and just the button for adding remains.
  const lines = edit[field] ?? toLines(regimen[field]);
  const change = (changed: string[]) => type({ [field]: changed });

  // The new line has to be rendered before it can take the focus, hence the flush. The row with
  // the button is the last child of the box, so the newest line is the second from the end;
  // another element after the lines would break that selector.
  function add(): void {
    flushSync(() => change([...lines, ""]));
    box.current?.querySelector<HTMLElement>("[data-rx-instr-line]:nth-last-child(2) textarea")?.focus();
  }

  // Goes by position and not by text, so of two equal lines only the chosen one goes.
  function remove(index: number): void {
    change(lines.filter((_, at) => at !== index));
    // The button that had the focus is gone.
    box.current?.querySelector<HTMLElement>("[data-rx-line-add]")?.focus();
  }

  return (
    <div ref={box} className={styles.instructions} style={rxTypeStyle("dnote", scale)}>
      {lines.map((text, index) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: the caret stays in its line when the saved ones arrive
          key={index}
          className={styles.line}
          data-rx-instr-line={`${regimen.id}:${index}`}
          {...unlessBlank(text)}
        >
          <span className={styles.marker} aria-hidden="true">
            <Icon name="onward" />
          </span>
          <PaperText
            className={styles.instruction}
            value={text}
            onChange={(typed) => change(lines.map((line, at) => (at === index ? typed : line)))}
            placeholder={COPY[lang].instructions}
            label={`${COPY[lang].instructions}: ${regimen.drugName}`}
            data-rx-edit="1"
            {...rxText("dnote", scale)}
          />
          <button
            type="button"
            className={styles.remove}
            title={t.rxLineRemove}
            aria-label={`${t.rxLineRemove}: ${text.trim() || index + 1}`}
            onClick={() => remove(index)}
            data-rx-actions=""
            data-tap44=""
            data-rx-line-remove={`${regimen.id}:${index}`}
          >
            <Icon name="cross" />
          </button>
        </div>
      ))}
      <div className={styles.adding} data-rx-actions="" data-print-hide="">
        <button
          type="button"
          className={styles.add}
          aria-label={`${t.rxLineAdd}: ${regimen.drugName}`}
          onClick={add}
          data-rx-line-add={regimen.id}
          data-tap44=""
        >
          {t.rxLineAdd}
        </button>
      </div>
    </div>
  );
}
