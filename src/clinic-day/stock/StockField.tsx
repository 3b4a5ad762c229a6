// One text of a material, edited where it stands and saved when somebody leaves the field. What is typed belongs to this
// field alone, so that saving one never touches the next. It stays until the clinic has it.
import { type ComponentProps, useState } from "react";
import type { InventoryItem } from "../../data/records/stock.ts";
import { onEnterOrEscape } from "../../staff-kit/sections/InlineEdit.tsx";
import { useDraft } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { whileSignedIn } from "../../workspace/while-signed-in.ts";
import styles from "./StockField.module.css";
import { NO_NAME, NO_QUANTITY, readTyped, type TypedField } from "./stock-texts.ts";
import type { SaveField } from "./use-stock.ts";

const COPY = {
  en: { again: "Not saved — save again" },
  ar: { again: "لم يُحفظ — أعد الحفظ" },
};

type StockFieldProps = Omit<ComponentProps<"input">, "value" | "name"> & {
  item: InventoryItem;
  name: TypedField;
  label: string;
  onSave: SaveField;
  [data: `data-${string}`]: string;
};

export function StockField({ item, name, label, onSave, className, ...input }: StockFieldProps) {
  const { lang, showFailure } = useStaff();
  const [typed, setTyped] = useDraft<string | null>(`${item.id} ${name}`, null);
  // A draft too: the row may be closed and opened again before the answer comes.
  const [sent, setSent] = useDraft<string | null>(`${item.id} ${name}: sent`, null);
  const [isFocused, setFocused] = useState(false);
  const stored = String(item[name] ?? "");

  async function save(): Promise<void> {
    if (typed === null || typed === sent) return;
    if (typed === stored) return setTyped(null);
    const value = readTyped(name, typed);
    if (value === null) {
      showFailure((name === "name" ? NO_NAME : NO_QUANTITY)[lang]);
      return setTyped(null);
    }
    setSent(typed);
    const isSaved = await whileSignedIn(onSave(item.id, name, value));
    setSent((now) => (now === typed ? null : now));
    if (isSaved) setTyped((now) => (now === typed ? null : now));
  }

  const isUnsaved = typed !== null && typed !== sent && !isFocused;
  return (
    <span className={`${styles.field} ${className}`}>
      <input
        dir="auto"
        autoComplete="off"
        {...input}
        data-field=""
        aria-label={label}
        aria-invalid={isUnsaved || undefined}
        value={typed ?? stored}
        onChange={(event) => setTyped(event.target.value)}
        onFocus={() => setFocused(true)}
        onBlur={() => {
          setFocused(false);
          void save();
        }}
        onKeyDown={onEnterOrEscape(
          () => void save(),
          () => setTyped(null),
        )}
      />
      {isUnsaved && (
        <button type="button" className={styles.again} onClick={() => void save()}>
          {COPY[lang].again}
        </button>
      )}
    </span>
  );
}
