// One text of a material, edited where it stands and saved when somebody leaves the field. What is typed belongs to this
// field alone, so that saving one never touches the next. It stays until the clinic has it.
import { type ComponentProps, useEffect, useRef, useState } from "react";
import type { StockItemFields } from "../../../data/api/clinic/rooms-and-stock.ts";
import type { InventoryItem } from "../../../data/records/stock.ts";
import { bothQuantities } from "../../../data/tables/typed-number.ts";
import { useIsHere } from "../../../kit/use-is-here.ts";
import { onEnterOrEscape } from "../../staff-kit/sections/InlineEdit.tsx";
import { useDraft } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { whileSignedIn } from "../../workspace/while-signed-in.ts";
import { whyNoNumber } from "../typed-quantity.ts";
import { ChangedMeanwhile } from "./ChangedMeanwhile.tsx";
import styles from "./StockField.module.css";
import { CHANGED, NO_NAME, NO_QUANTITY, nameOf, readTyped, type TypedField } from "./stock-texts.ts";
import type { SaveField } from "./use-stock.ts";

const COPY = {
  en: { again: "Not saved — save again" },
  ar: { again: "لم يُحفظ — أعد الحفظ" },
};

type Value = StockItemFields[TypedField];

type Typed = {
  text: string;
  /** What the field held when somebody began to type, and what was sent since without success. */
  seen: Value[];
  /** What is being saved. */
  sent?: string;
};

const DRAFT = "stock: ";

const isUnsaved = (typed: Typed | null): typed is Typed => typed !== null && typed.text !== typed.sent;

/** The ids of the materials with a text that isn't saved, to be seen although nobody edits the list any more. */
export const unsavedItems = (drafts: Readonly<Record<string, unknown>>): string =>
  Object.entries(drafts)
    .filter(([name, typed]) => name.startsWith(DRAFT) && isUnsaved(typed as Typed | null))
    .map(([name]) => name.split(" ")[1])
    .join(" ");

type StockFieldProps = Omit<ComponentProps<"input">, "value" | "name"> & {
  item: InventoryItem;
  name: TypedField;
  label: string;
  onSave: SaveField;
  [data: `data-${string}`]: string;
};

export function StockField({ item, name, label, onSave, className, ...input }: StockFieldProps) {
  const { lang, isAr, showFailure, closeFailure } = useStaff();
  const [typed, setTyped, readDraft] = useDraft<Typed | null>(`${DRAFT}${item.id} ${name}`, null, isUnsaved);
  const [isFocused, setFocused] = useState(false);
  const isHere = useIsHere();
  const present = item[name];
  const stored = String(present ?? "");

  async function save(typed = readDraft()): Promise<void> {
    if (!isUnsaved(typed)) return;
    closeFailure();
    const { text, seen } = typed;
    const isUntouched = seen.length === 1 && text === String(seen[0] ?? "");
    if (isUntouched || text === stored) return setTyped(null);
    const value = readTyped(name, text);
    if (value === null) {
      showFailure(name === "name" ? NO_NAME[lang] : whyNoNumber(text, lang, NO_QUANTITY[lang]));
      // A number that can be read as two stays, to be put right.
      return bothQuantities(text) ? undefined : setTyped(null);
    }
    setTyped({ text, seen, sent: text });
    const outcome = await whileSignedIn(onSave(item.id, name, value, seen));
    // Here the field asks.
    if (outcome === "changed" && !isHere.current) showFailure(CHANGED[lang](nameOf(item, isAr)));
    setTyped((now) => {
      if (!now || (outcome === "saved" && now.text === text)) return null;
      // Without an answer the clinic may have it.
      const known = outcome === "changed" ? now.seen : [...now.seen, value];
      return { text: now.text, seen: known, sent: now.sent === text ? undefined : now.sent };
    });
  }

  // The browser's Back takes the field away before anybody has left it.
  const latest = useRef(() => {});
  latest.current = () => void (isFocused && save());
  useEffect(() => () => latest.current(), []);

  const isLeft = isUnsaved(typed) && !isFocused;
  const isChanged = isLeft && !typed.seen.some((value) => String(value ?? "") === stored);
  return (
    <>
      <span className={`${styles.field} ${className}`}>
        <input
          dir="auto"
          autoComplete="off"
          {...input}
          data-field=""
          aria-label={label}
          aria-invalid={isLeft || undefined}
          value={typed?.text ?? stored}
          onChange={({ target }) => setTyped((now) => ({ seen: [present], ...now, text: target.value }))}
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
        {isLeft && !isChanged && (
          <button type="button" className={styles.again} onClick={() => void save()}>
            {COPY[lang].again}
          </button>
        )}
      </span>
      {isChanged && (
        <ChangedMeanwhile
          label={label}
          present={present}
          typed={typed.text}
          // After a lost answer nobody knows what was counted on.
          before={typed.seen.length === 1 ? typed.seen[0] : undefined}
          onSave={(text) => void save({ text, seen: [present] })}
          onKeep={() => setTyped(null)}
        />
      )}
    </>
  );
}
