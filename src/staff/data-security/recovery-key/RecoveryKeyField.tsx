// The field for a recovery key. It notices a typo while the owner still has the paper at hand.
import { useId } from "react";
import { countKeySymbols, KEY_SYMBOLS, type ParsedKey } from "../../../data/tables/recovery-key.ts";
import { type DataSecurityTexts, useDataSecurityTexts } from "../use-data-security-texts.ts";
import styles from "./RecoveryKeyField.module.css";

/**
 * `value` and `state` must belong to the same text: the counter is taken from the one, the message
 * and the invalid mark from the other.
 */
type KeyFieldProps = {
  value: string;
  onChange: (text: string) => void;
  disabled: boolean;
  /** What `parseRecoveryKey` says about the value. */
  state: ParsedKey;
};

export function RecoveryKeyField({ value, onChange, disabled, state }: KeyFieldProps) {
  const texts = useDataSecurityTexts();
  // Ties the label and the description to this textarea, also when the page has more than one such
  // field.
  const id = useId();
  // An incomplete key isn't bad, so nobody gets an alert while still typing.
  const isBad = state.state === "bad";
  // Undefined for an empty field, which then shows the counter alone, without the dash.
  const message = messageOf(state, texts);
  return (
    <div className={styles.field} data-state={state.state}>
      <label htmlFor={id}>{texts.dsRkLabel}</label>
      <textarea
        id={id}
        data-field=""
        dir="ltr"
        rows={3}
        spellCheck={false}
        autoComplete="off"
        autoCorrect="off"
        autoCapitalize="off"
        placeholder={texts.dsRkPlaceholder}
        value={value}
        disabled={disabled}
        aria-invalid={isBad}
        aria-describedby={`${id}-state`}
        onChange={(event) => onChange(event.target.value)}
      />
      <p id={`${id}-state`} className={styles.state}>
        <bdi dir="ltr">
          {countKeySymbols(value)} / {KEY_SYMBOLS}
        </bdi>
        {message && " — "}
        {message && <span role={isBad ? "alert" : undefined}>{message}</span>}
      </p>
      <p>{texts.dsRkHint}</p>
    </div>
  );
}

/**
 * Chooses the words for each state. A bad key is looked up by its reason, so a new reason in
 * `ParsedKey` needs its own text here.
 */
function messageOf(parsed: ParsedKey, texts: DataSecurityTexts): string | undefined {
  switch (parsed.state) {
    case "empty":
      return undefined;
    case "incomplete":
      return texts.dsRkCounting;
    case "ok":
      return texts.dsRkValid;
    case "bad":
      return {
        "u-misread": texts.dsRkBadU,
        length: texts.dsRkBadLength,
        padding: texts.dsRkBadPadding,
        check: texts.dsRkBadCheck,
      }[parsed.reason];
  }
}
