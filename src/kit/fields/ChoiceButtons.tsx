// Two or more buttons of which one is chosen, drawn as one.
import styles from "./ChoiceButtons.module.css";

type ChoiceButtonsProps<Id extends string> = {
  /** For screen readers. */
  label: string;
  choices: readonly { id: Id; label: string; lang?: string; disabled?: boolean }[];
  /** Null when nothing is chosen yet. */
  chosen: Id | null;
  /** The app has chosen, and the person may confirm it by a press. */
  isProposed?: boolean;
  /** Not called for the one that the person has chosen already. */
  onChoose: (id: Id) => void;
  disabled?: boolean;
  /** The attribute by which the buttons are found. Its value is the id, after `markPrefix`. */
  mark: `data-${string}`;
  markPrefix?: string;
};

export function ChoiceButtons<Id extends string>(props: ChoiceButtonsProps<Id>) {
  const { label, choices, chosen, isProposed, onChoose, disabled, mark, markPrefix = "" } = props;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset has a look of its own
    <div className={styles.choices} role="group" aria-label={label}>
      {choices.map(({ id, label, lang, disabled: isOut }) => (
        <button
          key={id}
          type="button"
          lang={lang}
          aria-pressed={id === chosen}
          disabled={disabled || isOut}
          data-seg="1"
          onClick={() => (id !== chosen || isProposed) && onChoose(id)}
          {...{ [mark]: `${markPrefix}${id}` }}
        >
          {label}
        </button>
      ))}
    </div>
  );
}
