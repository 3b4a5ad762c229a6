// Chooses which examinations the open chart shows.

import { useRef, useState } from "react";
import {
  hasFindings,
  type SectionInstance,
  sectionInstances,
} from "../../../../data/tables/section-instances.ts";
import { SPECIALTY_SECTIONS } from "../../../../data/tables/specialty-sections.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { Layer } from "../../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../../kit/layers/LayerFrame.tsx";
import { isSecondPress } from "../../../../kit/second-press.ts";
import { WhenRead } from "../../../staff-kit/sections/SectionCard.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import type { useHiddenSections } from "./hidden-sections.ts";
import styles from "./SectionPicker.module.css";
import { useSectionChanges } from "./use-section-changes.ts";

/**
 * Opens a popover with a button for each specialty section, and shows or hides the one that is
 * pressed. `Options` draws the buttons and asks first when a section has findings; then `toggle`
 * decides between the list of hidden sections and a change through `useSectionChanges`. Whether a
 * section counts as shown is read from `instances` alone, so a button changes only when the caller
 * passes new ones.
 */
const COPY = { en: { hide: "Hide" }, ar: { hide: "إخفاء" } };

type SectionPickerProps = {
  /** Those that the chart shows now. */
  instances: SectionInstance[];
  hidden: ReturnType<typeof useHiddenSections>;
  /**
   * Gets the key with its prefix: for the section "perio", `toggle` passes "sp:perio".
   */
  onReveal: (key: string) => void;
};

export function SectionPicker({ instances, hidden, onReveal }: SectionPickerProps) {
  const { t } = useStaff();
  const { patient, baseline, sectionLabels, teeth } = useChart().records;
  const [isOpen, setOpen] = useState(false);
  const trigger = useRef<HTMLButtonElement>(null);
  // The hook gets `onReveal` too. `toggle` calls it directly only where unhiding is enough.
  const changes = useSectionChanges(onReveal);
  const close = () => setOpen(false);

  // Undefined means that the chart doesn't show the section now. The match is on `instId`, so it
  // finds the instance whose id is that of the section itself.
  const find = (section: string) => instances.find(({ instId }) => instId === section);

  /** Whether hiding it would put something recorded out of sight. */
  function isFilled(section: string): boolean {
    // A section that isn't shown counts as not filled, even if something is recorded in it:
    // pressing it brings it up, so there is nothing to ask.
    const shown = find(section);
    if (!shown) return false;
    // What is recorded in a section of this kind stands in the teeth, not in the baseline, so a
    // single tooth record is enough to count as filled.
    if (shown.def.kind === "chart") return Boolean(teeth.last?.length);
    return hasFindings(shown.def, baseline.last?.specialty?.[section]);
  }

  /** Whether the chart would show it if nothing were hidden. */
  function isDue(section: string): boolean {
    const labels = sectionLabels.last ?? [];
    // Works the instances out afresh with an empty `hidden`. The `instances` from the props can't
    // answer this, as they leave out what is hidden.
    const all = sectionInstances({ patient: patient.last, baseline: baseline.last, labels, hidden: [] });
    return all.some(({ instId }) => instId === section);
  }

  // There are four outcomes. A section out of sight that is due is unhidden and revealed; one that
  // isn't due is unhidden and switched on. A shown one that is `manual` is removed, and any other
  // is only hidden.
  async function toggle(section: string): Promise<void> {
    // Comes before any waiting, so the popover, and a question open in it, are gone while a change
    // is being saved.
    close();
    const shown = find(section);
    if (!shown) {
      // Needed in both cases below: `isDue` answers as if nothing were hidden, so its yes holds
      // for the chart only once the section has been unhidden.
      hidden.unhide(section);
      if (isDue(section)) onReveal(`sp:${section}`);
      else await changes.switchOn(section);
    } else if (shown.manual) await changes.remove(section);
    else hidden.hide(section);
  }

  return (
    <div className={styles.place}>
      <button
        ref={trigger}
        type="button"
        className={styles.trigger}
        data-role="sp-picker-trigger"
        data-dock-add=""
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        aria-busy={changes.busy}
        onClick={() => setOpen(!isOpen)}
      >
        <Icon name="plus" /> {t.spManage}
      </button>
      {isOpen && (
        <Layer
          kind="popover"
          anchor={trigger}
          onClose={close}
          className={styles.picker}
          data-role="sp-picker"
        >
          <LayerFrame title={t.spManage} lede={t.spManageHint} close={{ "aria-label": t.cancel }}>
            <WhenRead reads={[patient, baseline, sectionLabels, teeth]}>
              <Options
                isShown={(section) => find(section) !== undefined}
                isFilled={isFilled}
                busy={changes.busy}
                onToggle={(section) => void toggle(section)}
              />
            </WhenRead>
          </LayerFrame>
        </Layer>
      )}
    </div>
  );
}

type OptionsProps = {
  isShown: (section: string) => boolean;
  isFilled: (section: string) => boolean;
  busy: boolean;
  onToggle: (section: string) => void;
};

/**
 * A press on a filled section only sets `asked`; `onToggle` follows when the question is
 * confirmed. Other sections toggle at once. `asked` lives in this component, which goes when
 * `toggle` closes the popover, so the next opening starts without a question.
 */
function Options({ isShown, isFilled, busy, onToggle }: OptionsProps) {
  const { t, lang, isAr } = useStaff();
  /** The section with findings that somebody wants to hide. */
  const [asked, ask] = useState<string | null>(null);
  const grid = useRef<HTMLDivElement>(null);
  // Looks the button up when called, not while rendering, because `grid.current` is null until the
  // grid is on the page.
  const ofAsked = () => grid.current?.querySelector<HTMLElement>(`[data-sp-pick="${asked}"]`);

  return (
    <div className={styles.options}>
      {asked !== null && (
        <div
          className={styles.question}
          role="alertdialog"
          aria-label={t.spHideConfirm}
          data-confirm="danger"
        >
          <p>{t.spHideConfirm}</p>
          <button
            type="button"
            data-btn="danger"
            data-sp-hide-confirm=""
            onClick={(event) => !isSecondPress(event) && onToggle(asked)}
          >
            {COPY[lang].hide}
          </button>
          <button
            type="button"
            data-btn="back"
            // biome-ignore lint/a11y/noAutofocus: the question comes up where somebody has just pressed
            autoFocus
            onClick={() => {
              // Focus moves back to the section's button before the question goes. The cancel
              // button has the focus at this point, and removing it first would leave the focus
              // nowhere in the popover.
              ofAsked()?.focus();
              ask(null);
            }}
          >
            {t.cancel}
          </button>
        </div>
      )}
      <div ref={grid} className={styles.grid} data-role="sp-picker-grid">
        {SPECIALTY_SECTIONS.map((section, place) => {
          const { id, labelAr, labelEn } = section;
          return (
            <button
              key={id}
              type="button"
              className={styles.option}
              data-role="sp-picker-option"
              data-sp-pick={id}
              data-sp-enabled={isShown(id)}
              data-first-focus={place === 0 || undefined}
              aria-pressed={isShown(id)}
              disabled={busy}
              onClick={() => (isFilled(id) ? ask(id) : onToggle(id))}
            >
              <Icon name={isShown(id) ? "tick" : "plus"} />
              {isAr ? labelAr : labelEn}
            </button>
          );
        })}
      </div>
    </div>
  );
}
