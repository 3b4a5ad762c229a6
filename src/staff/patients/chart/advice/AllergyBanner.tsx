// What the patient is allergic to, above everything else on the chart while it scrolls.

import { useEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { onBackOnline } from "../../../../data/offline/back-online.ts";
import { type AllergyState, isPenicillinAllergy } from "../../../../data/tables/allergies.ts";
import { Icon, type IconName } from "../../../../kit/Icon.tsx";
import { useKeyboardOpen } from "../../../../kit/keyboard/use-keyboard-open.ts";
import { scrollerOf } from "../../../../kit/keyboard/use-reveal-focused.ts";
import { useFocusBack } from "../../../../kit/use-focus-back.ts";
import { AUTO_DIR } from "../../../../shell/boot/language.ts";
import { ClampedText } from "../../../staff-kit/history/ClampedText.tsx";
import { useAllergyWatch } from "../../../staff-kit/present-allergies.ts";
import { InlineText } from "../../../staff-kit/sections/InlineEdit.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import styles from "./AllergyBanner.module.css";
import { useAllergyBanner } from "./use-allergy-banner.ts";

const COPY = {
  en: {
    unknown: "Unknown: the history sheet couldn’t be read. Ask before you prescribe.",
    oldShort: "Copy:",
  },
  ar: {
    unknown: "غير معروفة: تعذّرت قراءة السجل. اسأل المريض قبل وصف أي دواء.",
    oldShort: "نسخة:",
  },
};

/**
 * The name under which the chart's editor knows this text. The history sheet edits the same field,
 * so whether it is open and whether it is unsaved are shared with this banner.
 */
const FIELD = "drugAllergy";
/** Of a long text, until somebody wants to see all of it. A phone needs room for the chart, and more so for its keyboard. */
const LINES = 3;
const LINES_OVER_KEYBOARD = 1;
/** Above and below the banner. */
const AROUND_PX = 12;

/**
 * Chooses between four looks. Without a reading it leaves the place to UnreadAllergies. Hidden in
 * mode "removable", as with "NKDA", it renders nothing; hidden in another mode, as with "Ibuprofen
 * — GI upset", it shrinks to a chip that still says the text. Otherwise it is open. The hooks
 * stand above the first return because React needs them in the same order at each render.
 */
export function AllergyBanner() {
  const { t, lang } = useStaff();
  const { patientId, editor, records } = useChart();
  const banner = useAllergyBanner();
  useAllergyWatch(patientId);
  // Kept here and not in OpenBanner, which is unmounted while the chip is shown and would forget
  // it.
  const [isWhole, setWhole] = useState(false);
  const isEdited = editor.editing(FIELD);
  const { reload } = records.baseline;
  // A colleague may have recorded an allergy since this page was read.
  useEffect(() => {
    // Runs when editing begins, also when it begins in the history sheet, and not when it ends.
    if (isEdited) void reload();
  }, [isEdited, reload]);
  // What onBackOnline returns becomes the effect's cleanup, so the listener goes when the banner
  // does.
  useEffect(() => onBackOnline(() => void reload()), [reload]);
  if (!banner) return <UnreadAllergies />;
  const { text, state, mode, isOld, isOff, setOff } = banner;
  if (isOff && mode === "removable") return null;
  return (
    <div
      ref={keepAbove}
      className={state === "danger" ? styles.danger : styles.place}
      data-role="allergy-banner-fixed"
    >
      {isOff ? (
        <button
          type="button"
          className={styles.chip}
          data-role="allergy-chip"
          data-allergy-state={state}
          data-tap44=""
          aria-label={`${t.allergyChipAria}: ${text}`}
          title={text}
          onClick={() => {
            // Whoever opens the chip gets the whole text at once, with no second press on "Show
            // more".
            setOff(false);
            setWhole(true);
          }}
        >
          <Icon name="warning" />
          {isOld && <span>{COPY[lang].oldShort}</span>}
          <span {...AUTO_DIR}>{text}</span>
        </button>
      ) : (
        <OpenBanner {...{ text, state, isOld, isWhole }} toggleWhole={() => setWhole(!isWhole)} />
      )}
    </div>
  );
}

/** What gets the focus, or is scrolled to, stops below the banner, however high that is. */
function keepAbove(place: HTMLElement | null) {
  // A ref callback that returns a cleanup, which React runs when the element goes. It is declared
  // outside the components so that it stays the same function between renders; a new one each time
  // would take the observer down and set it up again.
  if (!place) return;
  const { style } = document.documentElement;
  // An observer also reports once when it starts, so the first height needs no line of its own. A
  // banner 88 px high gives "100px". It has to be measured again because the height changes with
  // the text, the editor and the width.
  const sizes = new ResizeObserver(() =>
    style.setProperty("--kept-above", `${place.offsetHeight + AROUND_PX}px`),
  );
  sizes.observe(place);
  // Without a banner no room may be kept for it, so the property goes too.
  return () => {
    sizes.disconnect();
    style.removeProperty("--kept-above");
  };
}

type OpenBannerProps = {
  text: string;
  state: AllergyState;
  isOld: boolean;
  isWhole: boolean;
  toggleWhole: () => void;
};

/**
 * Shows the words, and beside them either the edit button or the editor. Only a "danger" text
 * stays while it is edited; the sentences for "nkda" and "unrecorded" give way to the editor.
 */
function OpenBanner({ text, state, isOld, isWhole, toggleWhole }: OpenBannerProps) {
  const { t } = useStaff();
  const { editor } = useChart();
  // Whoever types in the history sheet needs no second editor here, unless their text isn't saved.
  const [isBegunHere, beginHere] = useState(false);
  const isOpen = editor.editing(FIELD);
  // Begun in the history sheet, the field is open but not begun here, so the button stays. If that
  // text is then among the unsaved ones, the editor appears here as well.
  const isEdited = isOpen && (isBegunHere || editor.unsaved.includes(FIELD));
  useEffect(() => {
    // Otherwise an edit begun here once would make a later one from the history sheet open here
    // too.
    if (!isOpen) beginHere(false);
  }, [isOpen]);
  // Goes on the edit button, which is unmounted during editing and gets the focus back afterwards.
  const opener = useFocusBack(isEdited);
  const isTyping = useKeyboardOpen();
  const box = useRef<HTMLElement>(null);

  /** The history sheet may show the same editor further down, which would take the focus and scroll there. */
  function edit(): void {
    // The position has to be read before the editors are rendered, since rendering them may
    // already scroll.
    const scroller = box.current && scrollerOf(box.current);
    const top = scroller?.scrollTop;
    // Renders at once, so that the textarea exists on the next line. With an ordinary update the
    // query would find nothing to focus.
    flushSync(() => {
      beginHere(true);
      editor.startEdit(FIELD);
    });
    // Searches only inside this banner, so the history sheet's textarea isn't taken by mistake.
    box.current?.querySelector("textarea")?.focus();
    // Puts the chart back where it was, without an animation even where smooth scrolling is set.
    scroller?.scrollTo({ top, behavior: "instant" });
  }

  return (
    <section
      ref={box}
      className={styles.banner}
      aria-label={t.allergyTitle}
      data-role="allergy-banner"
      data-allergy-state={state}
      data-row=""
    >
      <div className={styles.words}>
        <Title sign={state === "nkda" ? "tick" : "warning"} />
        {/* Also while it is edited: a text that is half typed may leave out what the patient is allergic to. */}
        {state === "danger" && (
          <div className={styles.text} data-role="allergy-text">
            <ClampedText
              name="allergy-banner"
              text={text}
              lines={isTyping ? LINES_OVER_KEYBOARD : LINES}
              isExpanded={isWhole}
              onExpand={toggleWhole}
            />
          </div>
        )}
        {!isEdited && state === "nkda" && <span data-role="allergy-nkda-text">{t.allergyNkda}</span>}
        {!isEdited && state === "unrecorded" && (
          <span data-role="allergy-unrecorded-text">{t.allergyUnrecorded}</span>
        )}
        {isOld && <span data-role="allergy-old">{t.allergyOld}</span>}
        {isPenicillinAllergy(text) && <p data-role="allergy-penicillin">{t.allergyPenicillin}</p>}
      </div>
      {isEdited ? (
        <div className={styles.editor} data-role="allergy-editor">
          <InlineText
            {...editor.field(FIELD)}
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
        <button
          ref={opener}
          type="button"
          className={styles.action}
          data-role="allergy-edit-btn"
          data-tap44=""
          aria-label={t.allergyEditBtn}
          title={t.allergyEditBtn}
          onClick={edit}
        >
          <Icon name="pencil" /> {t.advEdit}
        </button>
      )}
    </section>
  );
}

const Title = ({ sign }: { sign: IconName }) => (
  <span className={styles.title}>
    <Icon name={sign} /> {useStaff().t.allergyTitle}
  </span>
);

/** Until the history sheet is read. An empty place would look like "no allergies". */
function UnreadAllergies() {
  const { t, lang } = useStaff();
  const { baseline } = useChart().records;
  // No failure yet means that the reading is still under way. Once a reading has succeeded, a
  // later failure doesn't lead here: the banner stays up with its text marked as a copy.
  if (!baseline.failure) {
    return (
      <div ref={keepAbove} className={styles.place}>
        <div className={styles.banner}>
          <div className={styles.words}>
            <Title sign="more" />
            <span>{t.skLoading}</span>
          </div>
        </div>
      </div>
    );
  }
  // Marked as an alert so that screen readers announce it, and with a button because the reader
  // can ask again at once.
  return (
    <div ref={keepAbove} className={styles.place}>
      <div className={styles.banner} role="alert" data-allergy-state="unrecorded">
        <div className={styles.words}>
          <Title sign="warning" />
          <span>{COPY[lang].unknown}</span>
        </div>
        <button type="button" className={styles.action} data-tap44="" onClick={baseline.retry}>
          {t.staffRetry}
        </button>
      </div>
    </div>
  );
}
