// The treatments or the drugs of one visit.

import { useEffect, useRef, useState } from "react";
import type { MxByVisit } from "../../../data/api/clinic/chart.ts";
import type { MxItem } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";
import { UNTITLED_ITEM } from "../../../data/tables/invoice-words.ts";
import { fmtExactMoney, inDinars } from "../../../data/tables/money.ts";
import { readPrice } from "../../../data/tables/typed-number.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { PressTwice } from "../../../kit/PressTwice.tsx";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { PenicillinWarning } from "../PenicillinWarning.tsx";
import { useWithEdited } from "../sections/use-with-edited.ts";
import { LineEditor } from "./LineEditor.tsx";
import { linesOf, totalIqdOf } from "./ledger-lines.ts";
import styles from "./MxLines.module.css";
import { type MxEditor, newLineAt } from "./use-mx-editor.ts";

const COPY = { en: { unsaved: "Not saved" }, ar: { unsaved: "لم يُحفظ" } };

type MxLinesProps = { ed: MxEditor; visitId: Id; kind: MxItem["kind"]; mx: MxByVisit };

/**
 * Merges three sources into one list: the stored lines, new lines that were left before they were
 * stored, and the new line being typed. Only the line whose id is `ed.mxEditId` becomes the
 * editor, and the others are shown as `Line`.
 */
export function MxLines({ ed, visitId, kind, mx }: MxLinesProps) {
  const { t } = useStaff();
  const add = useRef<HTMLButtonElement>(null);
  const lostFocus = useLostFocus(add);
  const stored = useWithEdited(linesOf(mx, visitId, kind), ed.mxEditId ?? undefined);
  // The key of a new line begins with its visit and kind, so the prefix tells which list it
  // belongs to. It also decides whether a press goes on with an add or opens a stored line for
  // editing.
  const isNewHere = (key: string) => key.startsWith(newLineAt(visitId, kind));
  // False while a stored line is being edited, so the add button goes away only when a new line is
  // open in this very list.
  const isAdding = ed.mxEditMode && ed.mxEditId !== null && isNewHere(ed.mxEditId);
  // `ed.leftLines` is keyed by id and can hold stored lines too. Those are in `stored` already and
  // would appear twice without this filter.
  const leftHere = Object.keys(ed.leftLines).filter(isNewHere);
  // Holds a place only: the typed text comes from `ed.leftLines` or `ed.line`. The cost of 0
  // matters for `othersIqd`: with 5,000 dinars on the visit, a new line has 5,000 beside it, while
  // a stored line of 2.5 has 2,500.
  const blank = (id: string): MxItem => ({ id, visitId, kind, name: "", cost: 0 });
  const lines = [...stored, ...leftHere.map(blank), ...(isAdding ? [blank(ed.mxEditId as string)] : [])];
  // Outside edit mode an empty list has no heading either. A new line that was left still counts,
  // so it stays in sight after editing ends.
  if (!ed.mxEditMode && lines.length === 0) return null;
  const texts = {
    procedure: { heading: t.mxProcedures, placeholder: t.mxProcPh, add: t.mxAddProc },
    drug: { heading: t.mxDrugs, placeholder: t.mxDrugPh, add: t.mxAddDrug },
  }[kind];
  return (
    <div className={styles.lines} data-kind={kind} {...lostFocus}>
      <h5>{texts.heading}</h5>
      <ul>
        {lines.map((item) =>
          ed.line && ed.mxEditMode && item.id === ed.mxEditId ? (
            // The same editor, when a new line is saved while somebody types on.
            <li key={`editor ${ed.line.startedAs}`}>
              <LineEditor
                ed={ed}
                line={ed.line}
                kind={kind}
                placeholder={texts.placeholder}
                othersIqd={totalIqdOf(mx, visitId) - inDinars(item.cost)}
              />
            </li>
          ) : (
            <Line
              key={item.id}
              ed={ed}
              item={item}
              onOpen={() =>
                isNewHere(item.id) ? ed.startMxAdd(visitId, kind, item.id) : ed.startMxEdit(item)
              }
            />
          ),
        )}
      </ul>
      {ed.mxEditMode && !isAdding && (
        <button
          ref={add}
          type="button"
          className={styles.add}
          data-tap44=""
          onClick={() => ed.startMxAdd(visitId, kind)}
        >
          + {texts.add}
        </button>
      )}
    </div>
  );
}

/** A line that was left shows what was typed, until the clinic has it. */
function Line({ ed, item, onOpen }: { ed: MxEditor; item: MxItem; onOpen: () => void }) {
  const { t, lang } = useStaff();
  const left = ed.leftLines[item.id];
  // What was typed goes before what is stored. Its cost is still text, so it is read as a price
  // here, while a stored cost is a number already.
  const { name, cost } = left ? { ...left.fields, cost: readPrice(left.fields.cost) } : item;
  // A left line without an attempt is shown as busy, and one with an attempt as not saved. The
  // latter stays a button outside edit mode too, so that it can be opened again.
  const isUnsaved = left !== undefined && left.attempts.length > 0;
  const { line, isAsking, ask } = useQuestion();
  const shown = name ? <bdi {...AUTO_DIR}>{name}</bdi> : <i>{UNTITLED_ITEM[lang]}</i>;
  return (
    <li ref={line} className={styles.line} aria-busy={left && !isUnsaved}>
      {ed.mxEditMode || isUnsaved ? (
        <button type="button" className={styles.name} onClick={onOpen}>
          {shown} {isUnsaved && <strong className={styles.unsaved}>{COPY[lang].unsaved}</strong>}
        </button>
      ) : (
        <span className={styles.name}>{shown}</span>
      )}
      <span className={styles.cost} data-covered={isAsking || undefined}>
        {fmtExactMoney(lang, cost)}
      </span>
      {ed.mxEditMode && !left && (
        <PressTwice
          className={styles.remove}
          isArmed={isAsking}
          onArm={() => ask(true)}
          onConfirm={() => {
            // `aria-disabled` doesn't stop a press, so it is checked here as well. Returning
            // before `ask(false)` keeps the question open for another try.
            if (ed.busy) return;
            ask(false);
            ed.deleteMx(item.id);
          }}
          question={t.yesDelete}
          label={`${t.delete}: ${item.name || UNTITLED_ITEM[lang]}`}
          aria-disabled={ed.busy || undefined}
        >
          <Icon name="cross" />
        </PressTwice>
      )}
      {item.kind === "drug" && <PenicillinWarning history={ed.history} medicine={name} />}
    </li>
  );
}

/** Whoever goes on elsewhere pressed by mistake, and sees the price again. So one line asks at a time. */
function useQuestion() {
  // Covers the whole line, so the second press on the remove button counts as inside and doesn't
  // take the question back.
  const line = useRef<HTMLLIElement>(null);
  const [isAsking, ask] = useState(false);
  useEffect(() => {
    // The document is listened to only while this line asks, and the cleanup below ends that when
    // the answer comes or the line goes away.
    if (!isAsking) return;
    // `contains` gives true for a target inside the line, and then `ask(false)` is not reached.
    // Two events are needed: `pointerdown` for a press on something that takes no focus, `focusin`
    // for moving on with the keyboard.
    const leave = ({ target }: Event) => line.current?.contains(target as Node) || ask(false);
    document.addEventListener("pointerdown", leave);
    document.addEventListener("focusin", leave);
    return () => {
      document.removeEventListener("pointerdown", leave);
      document.removeEventListener("focusin", leave);
    };
  }, [isAsking]);
  return { line, isAsking, ask };
}
