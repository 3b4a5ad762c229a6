// What the patient is allergic to, above everything else on the chart while it scrolls.
import { useEffect, useRef } from "react";
import { type AllergyState, isPenicillinAllergy } from "../../../data/tables/allergies.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { inEditor } from "../../../staff-kit/sections/field-editor.ts";
import { InlineText } from "../../../staff-kit/sections/InlineEdit.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import styles from "./AllergyBanner.module.css";
import { useAllergyBanner } from "./use-allergy-banner.ts";

const COPY = {
  en: { unknown: "Unknown: the history sheet couldn’t be read. Ask before you prescribe." },
  ar: { unknown: "غير معروفة: تعذّرت قراءة السجل. اسأل المريض قبل وصف أي دواء." },
};

/**
 * The same key starts the edit and is asked about in `editing`, so both uses have to stay one
 * string.
 */
const FIELD = "drugAllergy";

/**
 * Picks one of four outcomes: no banner data gives the unread notice, an off banner gives nothing
 * or a chip, and otherwise the banner stands open. Whether it is off comes from
 * `useAllergyBanner`, so nothing is kept here.
 */
export function AllergyBanner() {
  const { t } = useStaff();
  const banner = useAllergyBanner();
  if (!banner) return <UnreadAllergies />;
  const { text, state, mode, isOff, setOff } = banner;
  // Being off hides the allergy completely only in the removable mode. In any other mode the chip
  // below takes over: it still carries the text, and a press on it calls `setOff(false)` to bring
  // the banner back.
  if (isOff && mode === "removable") return null;
  return (
    <div className={styles.place} data-role="allergy-banner-fixed">
      {isOff ? (
        <button
          type="button"
          className={styles.chip}
          data-role="allergy-chip"
          data-allergy-state={state}
          data-tap44=""
          aria-label={`${t.allergyChipAria}: ${text}`}
          title={text}
          onClick={() => setOff(false)}
        >
          <span aria-hidden="true">⚠</span>
          <span {...AUTO_DIR}>{text}</span>
        </button>
      ) : (
        <OpenBanner text={text} state={state} />
      )}
    </div>
  );
}

/**
 * Whether the field is being edited is read from the chart's shared editor, so an edit begun
 * elsewhere for the same field also turns this banner into its editing form.
 */
function OpenBanner({ text, state }: { text: string; state: AllergyState }) {
  const { t } = useStaff();
  const { editor } = useChart();
  const isEdited = editor.editing(FIELD);
  const box = useRef<HTMLDivElement>(null);
  // A ref, because noting the press needs no new render and the note has to last until the effect
  // that follows the next change of `isEdited`.
  const isPressed = useRef(false);

  // The history sheet shows the same editor, and is drawn after this one. Whoever pressed here types here.
  useEffect(() => {
    // The textarea is in the page only after the render with `isEdited` true, so the click handler
    // itself would find nothing to focus.
    if (isEdited && isPressed.current) box.current?.querySelector("textarea")?.focus();
    // A press counts once. Left standing, it would pull the focus up here when a later edit is
    // begun from the history sheet.
    isPressed.current = false;
  }, [isEdited]);

  // `isEdited || undefined` leaves the attribute out when nothing is edited, whereas false would
  // be written as "false" and still match a `[data-edited]` selector. The penicillin line is
  // decided from the text alone, apart from the three states.
  return (
    <div
      ref={box}
      className={styles.banner}
      data-role="allergy-banner"
      data-allergy-state={state}
      data-edited={isEdited || undefined}
    >
      <p className={styles.head}>
        <span aria-hidden="true">{state === "nkda" ? "✓" : "⚠"}</span> {t.allergyTitle}
      </p>
      {isEdited ? (
        <div className={styles.editor} data-role="allergy-editor">
          <InlineText
            {...inEditor(editor)}
            label={t.allergyTitle}
            placeholder={t.allergyEditPh}
            minRows={2}
            glyphId="allergy"
            data-role="allergy-edit-input"
            saveMarks={{ "data-role": "allergy-save" }}
            cancelMarks={{ "data-role": "allergy-cancel" }}
          />
        </div>
      ) : (
        <>
          <div className={styles.text}>
            {state === "danger" && (
              <strong {...AUTO_DIR} data-role="allergy-text">
                {text}
              </strong>
            )}
            {state === "nkda" && <span data-role="allergy-nkda-text">{t.allergyNkda}</span>}
            {state === "unrecorded" && <span data-role="allergy-unrecorded-text">{t.allergyUnrecorded}</span>}
            {isPenicillinAllergy(text) && <p data-role="allergy-penicillin">{t.allergyPenicillin}</p>}
          </div>
          <button
            type="button"
            className={styles.edit}
            data-role="allergy-edit-btn"
            data-tap44=""
            aria-label={t.allergyEditBtn}
            title={t.allergyEditBtn}
            onClick={() => {
              // Set before the edit starts, so that the effect finds it when `isEdited` turns
              // true.
              isPressed.current = true;
              editor.startEdit(FIELD, text);
            }}
          >
            ✎ {t.advEdit}
          </button>
        </>
      )}
    </div>
  );
}

/** An empty place would look as if there was nothing to warn of. */
function UnreadAllergies() {
  const { t, lang } = useStaff();
  // Only a recorded failure brings the alert and the button to read again. Without one the read
  // counts as still under way, and the loading text shows.
  const { baseline } = useChart().records;
  return (
    <div className={styles.place}>
      {baseline.failure ? (
        <div
          className={styles.banner}
          role="alert"
          data-role="allergy-unread"
          data-allergy-state="unrecorded"
        >
          <p className={styles.head}>
            <span aria-hidden="true">⚠</span> {t.allergyTitle}
          </p>
          <p className={styles.text}>{COPY[lang].unknown}</p>
          <button type="button" className={styles.edit} data-tap44="" onClick={baseline.retry}>
            {t.staffRetry}
          </button>
        </div>
      ) : (
        <div className={styles.banner} data-role="allergy-unread">
          <p className={styles.head}>{t.allergyTitle}</p>
          <p className={styles.text}>{t.skLoading}</p>
        </div>
      )}
    </div>
  );
}
