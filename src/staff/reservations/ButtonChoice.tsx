// A question with a few short answers, each a button.
import styles from "./ButtonChoice.module.css";

type ButtonChoiceProps<Name extends string> = {
  label: string;
  /** By name, the words on the buttons. */
  words: Record<Name, string>;
  value: Name;
  onChange: (name: Name) => void;
  /** The attribute that carries a button's name. */
  mark: `data-${string}`;
};

export function ButtonChoice<Name extends string>(props: ButtonChoiceProps<Name>) {
  const { label, words, value, onChange, mark } = props;
  return (
    <fieldset className={styles.field}>
      <legend>{label}</legend>
      <div className={styles.choices}>
        {(Object.keys(words) as Name[]).map((name) => (
          <button
            key={name}
            type="button"
            aria-pressed={name === value}
            {...{ [mark]: name }}
            onClick={() => onChange(name)}
          >
            {words[name]}
          </button>
        ))}
      </div>
    </fieldset>
  );
}
