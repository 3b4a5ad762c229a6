// One tooth: its status, its note, and on demand condition, procedure and surfaces. On a phone it is a sheet, elsewhere it
// stands below the drawing. Every press saves; closing it saves the note that was typed, once the tooth has a status.

import {
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { flushSync } from "react-dom";
import type { ToothChanges } from "../../../../data/api/clinic/chart.ts";
import type { ToothRecord } from "../../../../data/records/chart.ts";
import {
  conditionNeedsSurfaces,
  permanentCounterpart,
  SURFACE_COMBOS,
  sortSurfaces,
  TOOTH_CONDITIONS,
  TOOTH_NOTE_MAX_LEN,
  TOOTH_PROCEDURE_STATUSES,
  TOOTH_SURFACES,
  toothConditionLabel,
  toothProcedureLabel,
  toothSurfaceLabel,
} from "../../../../data/tables/teeth.ts";
import { AutoGrowTextarea } from "../../../../kit/AutoGrowTextarea.tsx";
import { Icon } from "../../../../kit/Icon.tsx";
import { intoView } from "../../../../kit/into-view.ts";
import { joinParts } from "../../../../kit/join-parts.tsx";
import { Layer } from "../../../../kit/layers/Layer.tsx";
import { PressTwice } from "../../../../kit/PressTwice.tsx";
import { isSecondPress } from "../../../../kit/second-press.ts";
import { usePhoneTier } from "../../../../kit/use-phone-tier.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import { StatusButtons } from "./StatusButtons.tsx";
import styles from "./ToothPanel.module.css";
import { useChartedWords } from "./use-charted-words.ts";
import type { ToothWrites } from "./use-tooth-writes.ts";

const CLEAR_ALL = { en: "Delete the mark and its timeline?", ar: "إزالة العلامة وسجلها الزمني؟" };

type ToothPanelProps = {
  tooth: string;
  /** What people call it. */
  name: string;
  /**
   * Belongs to the chart, so a typed note and a refusal outlive this panel, which is mounted anew
   * for every tooth.
   */
  writes: ToothWrites;
  isEditing: boolean;
  /** Shows the other tooth of this place; undefined where there is none. */
  onOther: (() => void) | undefined;
  /**
   * The chart finishes the typed note when this is called, so nothing in here has to save first.
   */
  onClose: () => void;
};

export function ToothPanel(props: ToothPanelProps) {
  const { tooth, name, writes, isEditing, onClose } = props;
  const { t } = useStaff();
  // Tells apart the two reasons for not editing: a writer on a phone is told that this is the view
  // for reading, anybody else that they can't write.
  const { isWriter } = useChart();
  // Both are defined outside: made in here, they would be new types at every render, and React
  // would mount the panel again each time. A change of tier does swap them, and the Editor's own
  // state starts over; the typed note stays, because writes holds it.
  const Around = usePhoneTier().isPhone ? Sheet : Below;
  const mark = writes.marks.get(tooth);
  return (
    <Around label={`${t.toothAria} ${name}`} onClose={onClose}>
      <header className={styles.head}>
        <h4>
          {t.toothAria} <bdi>{name}</bdi>
        </h4>
        <span className={styles.saved} role="status">
          <SaveState tooth={tooth} writes={writes} />
        </span>
        <button
          type="button"
          className={styles.close}
          aria-label={t.alertClose}
          data-tooth-close=""
          onClick={onClose}
        >
          <Icon name="cross" />
        </button>
      </header>
      {isEditing ? (
        <Editor {...props} mark={mark} />
      ) : (
        <div className={styles.reading} data-tooth-readonly="">
          <Summary mark={mark} />
          <p className={styles.hint}>{isWriter ? t.toothViewOnly : t.toothReadOnly}</p>
        </div>
      )}
    </Around>
  );
}

/**
 * The order matters: a running save hides the two other messages, and a note that waits for a
 * status hides the tick of an earlier save. With none of them it returns false, which draws
 * nothing.
 */
function SaveState({ tooth, writes }: Pick<ToothPanelProps, "tooth" | "writes">) {
  const { t } = useStaff();
  if (writes.isSaving(tooth)) return t.pfSaving;
  if (writes.needsStatus(tooth)) return <span data-tooth-needs-status="">{t.toothPickFirst}</span>;
  return (
    writes.saved === tooth && (
      <span data-tooth-saved="">
        <Icon name="tick" /> {t.toothSaved}
      </span>
    )
  );
}

type AroundProps = { label: string; onClose: () => void; children: ReactNode };

/**
 * Focus and Escape get no code here, unlike in Below; the Layer is given onClose and the label.
 */
const Sheet = ({ label, onClose, children }: AroundProps) => (
  <Layer kind="dialog" className={styles.sheet} aria-label={label} onClose={onClose} data-tooth-popover="">
    {children}
  </Layer>
);

/**
 * Not modal: the drawing stays usable beside it, so focus may leave the panel while it is open.
 */
function Below({ label, onClose, children }: AroundProps) {
  const panel = useRef<HTMLDivElement>(null);
  // The listener below is added once, but onClose is a new function at each render of the chart.
  // Without this ref, Escape would call the first one, which still sees the writes of the render
  // in which the panel opened.
  const close = useRef(onClose);
  close.current = onClose;

  // A layout effect, because its cleanup runs while the panel is still in the page. Later the
  // focused button would be gone and the focus on the body, so nobody could tell that it had been
  // in here. The opener has to be read before the panel takes the focus.
  useLayoutEffect(() => {
    const opener = document.activeElement;
    const element = panel.current;
    element?.focus({ preventScroll: true });
    // Not the whole panel: the drawing should stay in view for the next tooth.
    element?.firstElementChild?.scrollIntoView({ block: "nearest" });
    // Focus goes back to the opener, as a rule the pressed tooth, if it is still in the panel.
    // Whoever has pressed something else in the meantime keeps their place.
    return () => {
      if (element?.contains(document.activeElement)) (opener as SVGElement | null)?.focus();
    };
  }, []);

  // On the window, so that Escape works wherever the focus is, and so that handlers further in run
  // first and can claim the key with preventDefault. During composition Escape belongs to the
  // input method.
  useEffect(() => {
    function onKeyDown(event: globalThis.KeyboardEvent): void {
      // What lies above the page has handled its own Escape already.
      if (event.key === "Escape" && !event.defaultPrevented && !event.isComposing) close.current();
    }
    window.addEventListener("keydown", onKeyDown);
    return () => window.removeEventListener("keydown", onKeyDown);
  }, []);

  return (
    <div
      ref={panel}
      role="dialog"
      tabIndex={-1}
      aria-label={label}
      className={styles.below}
      data-tooth-popover=""
    >
      {children}
    </div>
  );
}

function Summary({ mark }: { mark: ToothRecord | undefined }) {
  const { t } = useStaff();
  // Called before the early return, since hooks have to run in the same order whether or not there
  // is a mark.
  const words = useChartedWords(mark);
  if (!mark) return <p>{t.toothUnmarked}</p>;
  return <p>{joinParts([...words, mark.note], "—")}</p>;
}

function Editor({ tooth, writes, mark, onOther }: ToothPanelProps & { mark: ToothRecord | undefined }) {
  const { t, lang } = useStaff();
  const editor = useRef<HTMLDivElement>(null);
  const [isClearing, setClearing] = useState(false);
  // Read once, when the editor is mounted: a tooth with a condition or procedure opens with its
  // details, one with just a status opens folded. After that the button alone decides.
  const [isDetailed, setDetailed] = useState(Boolean(mark?.condition || mark?.procedureStatus));
  const busy = writes.isSaving(tooth);

  function toggleDetails(): void {
    // Without flushSync the details would not be in the page yet when the next line looks for
    // them. After folding there is nothing to find.
    flushSync(() => setDetailed(!isDetailed));
    intoView(editor.current?.querySelector("[data-tooth-details]"));
  }

  /** Whoever goes from the note to a status has not finished: the status takes the note along. */
  function onBlur({ currentTarget, relatedTarget }: FocusEvent): void {
    // React's blur bubbles, so this hears the status buttons as well as the note. If the whole
    // window loses focus, relatedTarget is null, which no element contains, and the note is
    // finished too.
    if (!currentTarget.contains(relatedTarget)) writes.finishNote(tooth);
  }

  // Enter saves and Shift+Enter makes a new line. An Enter that confirms a composed word must do
  // neither.
  function onKeyDown(event: KeyboardEvent): void {
    if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    writes.finishNote(tooth, true);
  }

  // A stored note longer than the limit raises the limit to its own length, so it can be edited
  // without being cut. The toggle for the other tooth counts as pressed when this one has a
  // permanent counterpart, that is, when it is the primary tooth. Details and the clear button
  // need a mark, so an unmarked tooth has to get a status first.
  return (
    <div ref={editor} className={styles.editor}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only follows the focus of what is in it */}
      <div className={styles.main} onBlur={onBlur}>
        <StatusButtons
          pressed={mark?.status}
          busy={busy}
          markOf={(status) => ({ "data-tooth-chip": status })}
          onPress={(status) => writes.change(tooth, { status })}
        />
        <AutoGrowTextarea
          data-field=""
          data-tooth-note=""
          dir="auto"
          minRows={2}
          maxLength={Math.max(TOOTH_NOTE_MAX_LEN, mark?.note.length ?? 0)}
          aria-label={t.toothNote}
          placeholder={t.toothNotePh}
          value={writes.noteOf(tooth)}
          onChange={(event) => writes.type(tooth, event.target.value)}
          onKeyDown={onKeyDown}
        />
      </div>
      {onOther && (
        <button
          type="button"
          className={styles.chip}
          aria-pressed={permanentCounterpart(tooth) !== null}
          data-tooth-primary-toggle=""
          onClick={onOther}
        >
          {t.toothIsPrimary}
        </button>
      )}
      <button
        type="button"
        className={styles.more}
        aria-expanded={isDetailed && mark !== undefined}
        disabled={!mark}
        data-tooth-details-toggle=""
        onClick={toggleDetails}
      >
        {t.toothDetails} <Icon name="fold" />
      </button>
      {isDetailed && mark && <Details mark={mark} writes={writes} busy={busy} />}
      {writes.whyRefused(tooth) && (
        <p className={styles.refusal} role="alert" data-tooth-refusal="">
          {writes.whyRefused(tooth)}
        </p>
      )}
      {mark && (
        <PressTwice
          className={styles.clear}
          isArmed={isClearing}
          onArm={() => setClearing(true)}
          onConfirm={() => {
            // This state lives in the editor, which stays when the mark goes. Left armed, the
            // button would come back with the next mark already asking its question.
            setClearing(false);
            // Before the clearing, while the focus can still be moved: on the body it would count
            // as outside the panel, and Below would not return it to the tooth on closing.
            editor.current?.querySelector("button")?.focus(); // this button goes with the mark
            writes.clear(tooth);
          }}
          question={CLEAR_ALL[lang]}
          busy={busy}
          data-tooth-clear=""
        >
          {t.toothClear}
        </PressTwice>
      )}
    </div>
  );
}

type DetailsProps = { mark: ToothRecord; writes: ToothWrites; busy: boolean };

/**
 * Holds no state of its own: what is pressed comes from the mark, so a chip changes when the mark
 * does. While busy the chips are aria-disabled rather than disabled, which lets the pressed one
 * keep the focus.
 */
function Details({ mark, writes, busy }: DetailsProps) {
  const { t, isAr } = useStaff();
  const { tooth, condition, procedureStatus, surfaces, history } = mark;
  // Called while rendering, with the value that a press would send, and returns the handler. The
  // second press of a double press is dropped; otherwise a chip would set a condition and the next
  // press could take it away again.
  const change = (change: ToothChanges) => (event: MouseEvent) =>
    isSecondPress(event) || writes.change(tooth, change);
  // Pressing the chosen condition or procedure sends null, which takes it back. A combo replaces
  // the whole list of surfaces, and shows as pressed when the stored list equals its sorted one,
  // so the order of the stored surfaces counts.
  return (
    <div className={styles.details} data-tooth-details="">
      <Choices title={t.toothCondition}>
        {TOOTH_CONDITIONS.map(({ id }) => (
          <button
            key={id}
            type="button"
            className={styles.chip}
            aria-pressed={condition === id}
            aria-disabled={busy}
            data-tooth-condition-chip={id}
            onClick={change({ condition: condition === id ? null : id })}
          >
            {toothConditionLabel(id, isAr)}
          </button>
        ))}
      </Choices>
      {conditionNeedsSurfaces(condition) && (
        <Choices title={t.toothSurfaces} data-tooth-surface-block="">
          {SURFACE_COMBOS.map((combo) => (
            <button
              key={combo.id}
              type="button"
              className={styles.chip}
              aria-pressed={surfaces.join() === sortSurfaces(combo.surfaces).join()}
              aria-disabled={busy}
              data-tooth-surface-combo={combo.id}
              onClick={change({ surfaces: [...combo.surfaces] })}
            >
              {combo.label}
            </button>
          ))}
          <span className={styles.break} />
          {TOOTH_SURFACES.map(({ id }) => {
            // Adding appends the surface and sorts, because the combos above compare in that
            // order. Taking one out leaves the others in their order, so it needs no sorting.
            const isIn = surfaces.includes(id);
            return (
              <button
                key={id}
                type="button"
                className={styles.chip}
                aria-label={toothSurfaceLabel(id, isAr)}
                title={toothSurfaceLabel(id, isAr)}
                aria-pressed={isIn}
                aria-disabled={busy}
                data-tooth-surface={id}
                onClick={change({
                  surfaces: isIn ? surfaces.filter((other) => other !== id) : sortSurfaces([...surfaces, id]),
                })}
              >
                {id}
              </button>
            );
          })}
        </Choices>
      )}
      <Choices title={t.toothProcedure}>
        {TOOTH_PROCEDURE_STATUSES.map(({ id }) => (
          <button
            key={id}
            type="button"
            className={styles.chip}
            aria-pressed={procedureStatus === id}
            aria-disabled={busy}
            data-tooth-proc-chip={id}
            onClick={change({ procedureStatus: procedureStatus === id ? null : id })}
          >
            {toothProcedureLabel(id, isAr)}
          </button>
        ))}
      </Choices>
      <p className={styles.hint} data-tooth-history="">
        {history.length > 0 ? `${t.toothHistory}: ${history.length}` : t.toothHistoryEmpty}
      </p>
    </div>
  );
}

/**
 * The index signature admits data attributes and nothing else. They go on to the fieldset, while
 * title is taken out first: spread along with them, it would become a tooltip.
 */
type ChoicesProps = { title: string; children: ReactNode; [mark: `data-${string}`]: string };

const Choices = ({ title, children, ...marks }: ChoicesProps) => (
  <fieldset className={styles.choices} {...marks}>
    <legend>{title}</legend>
    <div>{children}</div>
  </fieldset>
);
