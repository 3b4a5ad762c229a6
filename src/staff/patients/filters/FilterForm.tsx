// The form for a new or a saved filter: name, section and keywords.
import { type FormEvent, type KeyboardEvent, useEffect, useId, useRef, useState } from "react";
import { isSame } from "../../../data/is-same.ts";
import { FILTER_TEXTS, type FilterSection, type PatientFilter } from "../../../data/records/patients.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { isWritten, useWarnWhileOpen } from "../../workspace/drafts.tsx";
import { type FormReference, useFormReference, whyNotSaved } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./FilterForm.module.css";
import { sectionName } from "./group-filters.ts";
import { KeywordChip } from "./KeywordChip.tsx";
import { NotSaved, useProblem } from "./NotSaved.tsx";

const DELETED = {
  en: "This filter was deleted while you were editing it, so it can’t be saved.",
  ar: "حُذف هذا الفلتر أثناء تعديله، فلا يمكن حفظه.",
};

type FilterFormProps = {
  sections: FilterSection[];
  /**
   * When false, the section can't be changed here but is still saved as it came: that of the
   * filter, or null for a new one.
   */
  showSectionPicker: boolean;
  /** Absent for a new filter. */
  filter?: PatientFilter;
  /** A colleague has deleted the filter meanwhile. */
  isDeleted?: boolean;
  /**
   * Comes from outside, since the form keeps no state of its own about a running save.
   */
  busy: boolean;
  /** Fails when the filter may not have been saved. */
  save: (fields: Omit<PatientFilter, "id" | "sortOrder">, reference: FormReference) => Promise<void>;
  onCancel: () => void;
};

/**
 * Case doesn't count: "Crown" and "crown" are one keyword.
 */
const sameWord = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

/**
 * Holds the fields as typed and hands them to `save`. After a success it does nothing more, so
 * closing it is left to whoever renders it; after a failure it stays as it was, with the reason
 * shown.
 */
export function FilterForm(props: FilterFormProps) {
  const { sections, showSectionPicker, filter, isDeleted, busy, ...on } = props;
  const { t, lang } = useStaff();
  // Taken once, at the first render. If the filter changes later, that neither overwrites what
  // somebody is typing nor moves the starting point against which changes are measured.
  const [first] = useState({ label: "", keywords: [], sectionKey: null, ...filter });
  const [label, setLabel] = useState(first.label);
  const [keywords, setKeywords] = useState(first.keywords);
  // The word still in the text field. It belongs to the filter only once it is added, so the
  // warning about unsaved text has to look at it separately.
  const [keyword, setKeyword] = useState("");
  const [sectionKey, setSectionKey] = useState(first.sectionKey);
  // The section is soon chosen again.
  useWarnWhileOpen(isWritten(keyword) || !isSame({ ...first, label, keywords }, first));
  const { problem, tell } = useProblem();
  // The deletion outranks an earlier failure, because trying again can't help any more.
  const message = isDeleted ? DELETED[lang] : problem;
  // The argument is true while label and keywords are both empty. The reference goes to `save`
  // together with the fields.
  const reference = useFormReference(!label && keywords.length === 0);
  const form = useRef<HTMLFormElement>(null);
  const keywordField = useRef<HTMLInputElement>(null);
  const keywordBox = useRef<HTMLDivElement>(null);
  const id = useId();

  // The autofocus scrolls only the first field into view.
  useEffect(() => {
    // "nearest" scrolls no further than needed, and not at all if the form is already in view.
    form.current?.scrollIntoView({ block: "nearest" });
  }, []);

  // A label of spaces isn't enough, and neither is a keyword that was typed but not added.
  const canSubmit = label.trim() !== "" && keywords.length > 0;
  const submit = async (event: FormEvent) => {
    event.preventDefault();
    // While busy, the button is only marked with `aria-disabled`, which stops neither a click nor
    // Enter. This check keeps a second save from starting.
    if (!canSubmit || busy) return;
    // The reason for the last failure would otherwise stand beside the new attempt.
    tell(null);
    try {
      await on.save({ label: label.trim(), keywords, sectionKey }, reference);
    } catch (error) {
      tell(whyNotSaved(error, lang, t.staffSaveFailed));
    }
  };

  const addKeyword = () => {
    const word = keyword.trim();
    // With "Crown" in the list, " crown " is trimmed, found to be the same and not added. The
    // words also serve as React keys and `removeKeyword` finds them by their text, so no word may
    // be there twice.
    if (word && !keywords.some((known) => sameWord(known, word))) setKeywords([...keywords, word]);
    // The field is emptied even if the word was known already.
    setKeyword("");
    // Emptying the field disables the add button, which would lose the focus if it was just
    // clicked. In the field, the next word can follow at once.
    keywordField.current?.focus();
  };
  const removeKeyword = (word: string) => {
    // An exact comparison is enough here, since the word comes from the list itself.
    setKeywords(keywords.filter((known) => known !== word));
    // The focused button is gone. Focusing the text field instead would open a phone's keyboard.
    keywordBox.current?.focus();
  };
  const addOnEnter = (event: KeyboardEvent) => {
    // During composition, Enter confirms what an input method proposes and doesn't yet end the
    // word.
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    // Enter in a text field would otherwise submit the form, and the filter would be saved without
    // this word.
    event.preventDefault();
    addKeyword();
  };

  return (
    <form ref={form} className={styles.form} onSubmit={submit} data-role="pf-form">
      <label className={styles.field}>
        {t.pfLabelField}
        <input
          data-field=""
          {...AUTO_DIR}
          // biome-ignore lint/a11y/noAutofocus: the person has just asked to write
          autoFocus
          autoComplete="off"
          maxLength={FILTER_TEXTS.label}
          placeholder={t.pfLabelPh}
          value={label}
          onChange={(event) => setLabel(event.target.value)}
          data-pf-label-input=""
        />
      </label>
      {showSectionPicker && (
        <SectionPicker sections={sections} sectionKey={sectionKey} onChoose={setSectionKey} />
      )}
      <div ref={keywordBox} tabIndex={-1} className={styles.field}>
        <label htmlFor={id}>{t.pfKeywordsField}</label>
        <div className={styles.adding}>
          <input
            ref={keywordField}
            id={id}
            data-field=""
            {...AUTO_DIR}
            autoComplete="off"
            autoCapitalize="off"
            enterKeyHint="done"
            maxLength={FILTER_TEXTS.keyword}
            placeholder={t.pfKeywordPh}
            value={keyword}
            onChange={(event) => setKeyword(event.target.value)}
            onKeyDown={addOnEnter}
            data-pf-keyword-input=""
          />
          <button
            type="button"
            data-btn="back"
            disabled={!keyword.trim()}
            onClick={addKeyword}
            data-pf-keyword-add=""
          >
            {t.pfKeywordAdd}
          </button>
        </div>
        {keywords.length > 0 ? (
          <ul className={styles.keywords} data-role="pf-keyword-list">
            {keywords.map((word) => (
              <KeywordChip key={word} word={word} onRemove={() => removeKeyword(word)} />
            ))}
          </ul>
        ) : (
          <p className={styles.hint}>{t.pfKeywordsEmptyHint}</p>
        )}
      </div>
      <div className={styles.foot}>
        {message && <NotSaved text={message} />}
        <button
          type="button"
          data-btn="back"
          disabled={busy}
          // The second click of a double click on "New filter" may land here.
          onClick={(event) => isSecondPress(event) || on.onCancel()}
          data-pf-form-cancel=""
        >
          {t.cancel}
        </button>
        <button
          type="submit"
          data-btn="solid"
          disabled={!canSubmit}
          // A `disabled` button would lose the focus.
          aria-disabled={busy || undefined}
          data-pf-form-submit=""
        >
          {busy ? t.pfSaving : t.save}
        </button>
      </div>
    </form>
  );
}

type SectionPickerProps = {
  sections: FilterSection[];
  sectionKey: string | null;
  onChoose: (key: string | null) => void;
};

/**
 * A select knows only strings, so no section is "" in the field and null everywhere else. Both
 * directions are converted here.
 */
function SectionPicker({ sections, sectionKey, onChoose }: SectionPickerProps) {
  const { t, isAr } = useStaff();
  const hintId = useId();
  // A filter may name a section that isn't in the list. It then gets an option of its own,
  // labelled with the bare key. Without one, the select would appear to say that there is no
  // section, although the stored key would still be saved.
  const isKnown = sectionKey === null || sections.some(({ key }) => key === sectionKey);
  return (
    <div className={styles.field}>
      <label className={styles.field}>
        {t.pfSectionField}
        <select
          data-field=""
          aria-describedby={hintId}
          value={sectionKey ?? ""}
          onChange={(event) => onChoose(event.target.value || null)}
          data-pf-section-select=""
        >
          <option value="">{t.pfSectionNone}</option>
          {sections.map((section) => (
            <option key={section.key} value={section.key}>
              {sectionName(section, isAr)}
            </option>
          ))}
          {!isKnown && <option value={sectionKey}>{sectionKey}</option>}
        </select>
      </label>
      <p id={hintId} className={styles.hint}>
        {t.pfSectionHint}
      </p>
    </div>
  );
}
