// Asks which value of a material counts, when a colleague has changed it while somebody typed another one.
import type { StockItemFields } from "../../../data/api/clinic/rooms-and-stock.ts";
import { readQuantity } from "../../../data/tables/typed-number.ts";
import question from "../../staff-kit/sections/DeleteQuestion.module.css";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { TypedField } from "./stock-texts.ts";

type Value = StockItemFields[TypedField];

/** In its own direction, whatever the sentence around it has. */
const alone = (text: Value) => `\u2068${text}\u2069`;

const COPY = {
  en: {
    quantity: (now: Value, before?: Value) =>
      `Meanwhile it became ${now}${before === undefined ? "" : `, and was ${before}`}. How many are there now?`,
    text: (now: Value) =>
      now ? `A colleague has written “${alone(now)}” meanwhile.` : "A colleague has emptied this meanwhile.",
    save: (typed: string) => `Save “${alone(typed)}”`,
    keep: (now: Value) => (now ? `Leave “${alone(now)}”` : "Leave it empty"),
    keepQuantity: (now: Value) => `Leave ${now}`,
  },
  ar: {
    quantity: (now: Value, before?: Value) =>
      `أصبح العدد ${now}${before === undefined ? "" : ` بعد أن كان ${before}`}. كم الموجود الآن؟`,
    text: (now: Value) =>
      now ? `كتب أحد زملائك «${alone(now)}» في هذه الأثناء.` : "أفرغ أحد زملائك هذا الحقل في هذه الأثناء.",
    save: (typed: string) => `حفظ «${alone(typed)}»`,
    keep: (now: Value) => (now ? `إبقاء «${alone(now)}»` : "إبقاؤه فارغاً"),
    keepQuantity: (now: Value) => `إبقاء ${now}`,
  },
};

type ChangedMeanwhileProps = {
  label: string;
  /** What the clinic has. */
  present: Value;
  /** What it had when the person began to type, if that is certain. */
  before: Value | undefined;
  typed: string;
  onSave: (text: string) => void;
  onKeep: () => void;
};

export function ChangedMeanwhile({ label, present, before, typed, onSave, onKeep }: ChangedMeanwhileProps) {
  const copy = COPY[useStaff().lang];
  const isQuantity = typeof present === "number";
  const sum = isQuantity && typeof before === "number" ? addUp(present, before, typed) : null;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset has a look of its own
    <div
      className={`${question.question} ${question.harmless}`}
      style={{ gridColumn: "1 / -1" }}
      role="group"
      aria-label={label}
      data-inv-changed=""
    >
      <p role="alert">
        <strong>{label}</strong>: {isQuantity ? copy.quantity(present, before) : copy.text(present)}
      </p>
      <div className={question.buttons}>
        {sum && (
          <button type="button" data-btn="solid" onClick={() => onSave(String(sum.total))}>
            <bdi dir="ltr">{sum.words}</bdi>
          </button>
        )}
        <button type="button" data-btn={sum ? "back" : "solid"} onClick={() => onSave(typed)}>
          {isQuantity ? typed : copy.save(typed)}
        </button>
        <button type="button" data-btn="back" onClick={onKeep}>
          {(isQuantity ? copy.keepQuantity : copy.keep)(present)}
        </button>
      </div>
    </div>
  );
}

/** Whoever has added ten to the old number, or taken two away, means to do so with the new one. */
function addUp(present: number, before: number, typed: string): { total: number; words: string } | null {
  const change = Number(((readQuantity(typed) ?? before) - before).toFixed(6));
  const total = Number((present + change).toFixed(6));
  if (total < 0) return null;
  return { total, words: `${present} ${change < 0 ? "−" : "+"} ${Math.abs(change)} = ${total}` };
}
