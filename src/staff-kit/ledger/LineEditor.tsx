// The name and the price of one line, with ✓ and ✕. Enter saves and Escape cancels. The price is typed in thousands, so
// the whole sum stands below: somebody who types 150000 sees that this is 150 million.
import { fmtIqd, inDinars } from "../../data/tables/money.ts";
import { readPrice } from "../../data/tables/typed-number.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { onEnterOrEscape, SaveCancel } from "../sections/InlineEdit.tsx";
import styles from "./LineEditor.module.css";
import type { MxEditor, TypedLine } from "./use-mx-editor.ts";

const COPY = { en: { cost: "Price" }, ar: { cost: "السعر" } };

type LineEditorProps = { ed: MxEditor; line: TypedLine; placeholder: string };

export function LineEditor({ ed, line, placeholder }: LineEditorProps) {
  const { lang, isAr } = useStaff();
  const { name, cost } = line.fields;
  const price = readPrice(cost);
  const onKeyDown = onEnterOrEscape(ed.saveMx, ed.cancelMx);
  return (
    <div className={styles.editor}>
      <input
        className={styles.name}
        dir="auto"
        data-field=""
        // biome-ignore lint/a11y/noAutofocus: the person has just pressed the line that they want to write
        autoFocus
        aria-label={placeholder.replace("…", "")}
        placeholder={placeholder}
        value={name}
        onChange={(event) => ed.setDraftName(event.target.value)}
        onKeyDown={onKeyDown}
      />
      <span className={styles.rest}>
        <label className={styles.cost} dir="ltr">
          <input
            data-field=""
            inputMode="decimal"
            placeholder="0"
            aria-label={COPY[lang].cost}
            value={cost}
            onChange={(event) => ed.setDraftCost(event.target.value)}
            onKeyDown={onKeyDown}
          />
          K IQD
        </label>
        <SaveCancel busy={ed.busy} onSave={ed.saveMx} onCancel={ed.cancelMx} />
      </span>
      <small className={styles.whole} data-mx-whole-price="">
        {price ? fmtIqd(inDinars(price), isAr) : ""}
      </small>
    </div>
  );
}
