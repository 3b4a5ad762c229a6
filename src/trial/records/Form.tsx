// A form of this page: it sends what was typed, shows a failure, and is empty again after a success.
import { type FormEvent, type ReactNode, useId, useState } from "react";
import { AUTO_DIR, type Lang } from "../../shell/boot/language.ts";
import { type FormReference, useFormReference, whyNotSaved } from "../../staff/workspace/form-reference.ts";
import { useRecordsPage } from "./page-context.ts";
import styles from "./records.module.css";

/**
 * Given to whyNotSaved together with the error. The error's own message is printed after whatever
 * text that returns.
 */
const FAILED = { en: "This didn’t work. The answer was:", ar: "لم ينجح الأمر. كان الرد:" };

/** Runs one write at a time, and shows why the last one failed. */
export function useWrite() {
  const { lang, readAgain } = useRecordsPage();
  const [isBusy, setIsBusy] = useState(false);
  const [failure, setFailure] = useState<unknown>(null);

  // Never rejects because of run: a failure is kept for display and reported as false, so callers
  // can branch on the result without a catch of their own.
  async function write(run: () => Promise<unknown>): Promise<boolean> {
    // Callers disable their buttons on this flag, and that is what keeps them to one write at a
    // time. The old failure is cleared with it, so a retry doesn't run under the last alert.
    setIsBusy(true);
    setFailure(null);
    try {
      await run();
      return true;
    } catch (error) {
      setFailure(error);
      return false;
    } finally {
      setIsBusy(false);
      // Runs after a failure too, since the records on screen may be out of date just then. It
      // changes the page's round, on which SyncPanel lists its entries again.
      readAgain();
    }
  }
  return { write, isBusy, problem: failure ? <Failure error={failure} lang={lang} /> : null };
}

/**
 * Anything can be thrown, so a value that is no Error is shown as a string.
 */
const Failure = ({ error, lang }: { error: unknown; lang: Lang }) => (
  <p role="alert" className={styles.failure}>
    {whyNotSaved(error, lang, FAILED[lang])}{" "}
    <bdi>{error instanceof Error ? error.message : String(error)}</bdi>
  </p>
);

type FormProps = {
  /** The button's text. */
  action: string;
  /** Gets the fields by their names, without blanks around them. A new record is saved through the reference. */
  send: (fields: Record<string, string>, reference: FormReference) => Promise<unknown>;
  /** For forms that show a record: the fields keep what was sent. */
  keeps?: boolean;
  children: ReactNode;
};

/**
 * The fields are not controlled by React: whatever the children render with a name attribute is
 * collected from the DOM on submit. A new field needs only a name, by which send then finds it.
 */
export function Form({ action, send, keeps = false, children }: FormProps) {
  const { write, isBusy, problem } = useWrite();
  const [isEmpty, setEmpty] = useState(true);
  const reference = useFormReference(isEmpty);

  async function submit(event: FormEvent<HTMLFormElement>) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Must be read before the await, because currentTarget is cleared once the event has been
    // dispatched, and the form is still needed for the reset.
    const form = event.currentTarget;
    // Blanks around a value are cut, so " 0770 " arrives as "0770". If two fields share a name,
    // the last one wins.
    const fields = Object.fromEntries(
      [...new FormData(form)].map(([name, value]) => [name, String(value).trim()]),
    );
    // The form is cleared only after a success, so a failed write leaves the text in place for
    // another try.
    if ((await write(() => send(fields, reference))) && !keeps) form.reset();
  }
  return (
    <form
      className={styles.form}
      onSubmit={submit}
      onInput={({ currentTarget }) => setEmpty(isUntouched(currentTarget))}
    >
      {children}
      <div className={styles.row}>
        <button type="submit" data-btn="solid" disabled={isBusy}>
          {action}
        </button>
      </div>
      {problem}
    </form>
  );
}

/**
 * Compares with each field's default and not with an empty string, so a field that starts with a
 * proposed value still counts as untouched.
 */
const isUntouched = (form: HTMLFormElement) =>
  [...form.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>("input, textarea")].every(
    ({ value, defaultValue }) => value === defaultValue,
  );

/**
 * The generated id ties the label to its textarea and stays unique when several forms are on the
 * page at once.
 */
export function TextField({ label, name }: { label: string; name: string }) {
  const id = useId();
  return (
    <div className={styles.field}>
      <label htmlFor={id}>{label}</label>
      <textarea {...AUTO_DIR} id={id} name={name} rows={2} required />
    </div>
  );
}

type ChoiceProps = {
  label: string;
  name: string;
  options: readonly (readonly [value: string, label: string])[];
};

/**
 * With no selected option given, the browser starts at the first one and goes back to it when the
 * form is reset. The order of the options therefore decides the default.
 */
export function Choice({ label, name, options }: ChoiceProps) {
  const id = useId();
  return (
    <div className={styles.field}>
      <label htmlFor={id}>{label}</label>
      <select id={id} name={name}>
        {options.map(([key, text]) => (
          <option key={key} value={key}>
            {text}
          </option>
        ))}
      </select>
    </div>
  );
}
