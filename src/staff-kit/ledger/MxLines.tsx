// The treatments or the drugs of one visit.
import { useRef } from "react";
import type { MxByVisit } from "../../data/api/clinic/chart.ts";
import type { MxItem } from "../../data/records/billing.ts";
import type { Id } from "../../data/records/session.ts";
import { UNTITLED_ITEM } from "../../data/tables/invoice-words.ts";
import { fmtExactMoney } from "../../data/tables/money.ts";
import { isSecondPress } from "../../kit/second-press.ts";
import { useLostFocus } from "../../kit/use-lost-focus.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { LineEditor } from "./LineEditor.tsx";
import { linesOf } from "./ledger-lines.ts";
import styles from "./MxLines.module.css";
import { type MxEditor, newLineId } from "./use-mx-editor.ts";

type MxLinesProps = { ed: MxEditor; visitId: Id; kind: MxItem["kind"]; mx: MxByVisit };

/**
 * Draws stored lines with `Line`, and puts `LineEditor` in place of the one whose id is open in
 * `ed`. The typed text is kept in `ed`, not here.
 */
export function MxLines({ ed, visitId, kind, mx }: MxLinesProps) {
  const { t } = useStaff();
  const add = useRef<HTMLButtonElement>(null);
  // The add button is there only in edit mode while no new line is open in this list; otherwise
  // `add.current` is null.
  const lostFocus = useLostFocus(add);
  const lines = linesOf(mx, visitId, kind);
  // In edit mode an empty list stays, because its add button is the way to the first line.
  if (!ed.mxEditMode && lines.length === 0) return null;
  const texts = {
    procedure: { heading: t.mxProcedures, placeholder: t.mxProcPh, add: t.mxAddProc },
    drug: { heading: t.mxDrugs, placeholder: t.mxDrugPh, add: t.mxAddDrug },
  }[kind];
  // The key holds visit and kind: "new:v1:drug" opens an editor under the drugs of visit "v1", not
  // under its procedures.
  const isAdding = ed.mxEditMode && ed.mxEditId === newLineId(visitId, kind);
  // Null stands for the line without an id. It comes last, where `withLine` also puts a saved one:
  // [a, b] becomes [a, b, null].
  const shown = isAdding ? [...lines, null] : lines;
  return (
    <div className={styles.lines} data-kind={kind} {...lostFocus}>
      <h5>{texts.heading}</h5>
      <ul>
        {shown.map((item) =>
          ed.line && (item === null || (ed.mxEditMode && item.id === ed.mxEditId)) ? (
            // The same editor, when a new line is saved while somebody types on.
            <li key={`editor ${ed.line.startedAs}`}>
              <LineEditor ed={ed} line={ed.line} placeholder={texts.placeholder} />
            </li>
          ) : (
            item && <Line key={item.id} ed={ed} item={item} />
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

/**
 * In edit mode a press on the name opens the line through `startMxEdit`. `aria-disabled` doesn't
 * stop a press, so the remove handler has to check `ed.busy` itself.
 */
function Line({ ed, item }: { ed: MxEditor; item: MxItem }) {
  const { t, lang } = useStaff();
  // The name can be empty, since `saveMx` accepts a line with only a price, such as 25.
  const name = item.name ? <bdi {...AUTO_DIR}>{item.name}</bdi> : <i>{UNTITLED_ITEM[lang]}</i>;
  return (
    <li className={styles.line}>
      {ed.mxEditMode ? (
        <button type="button" className={styles.name} onClick={() => ed.startMxEdit(item)}>
          {name}
        </button>
      ) : (
        <span className={styles.name}>{name}</span>
      )}
      <span className={styles.cost}>{fmtExactMoney(lang, item.cost)}</span>
      {ed.mxEditMode && (
        <button
          type="button"
          className={styles.remove}
          aria-label={`${t.delete}: ${item.name || UNTITLED_ITEM[lang]}`}
          title={t.delete}
          // A `disabled` button would lose the focus.
          aria-disabled={ed.busy || undefined}
          onClick={(event) => ed.busy || isSecondPress(event) || ed.deleteMx(item.id)}
        >
          ✕
        </button>
      )}
    </li>
  );
}
