// The buttons at the end of a section's header: the card's own, "Add panel", and the star that pins the section.

import type { CSSProperties, MouseEvent, ReactNode } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import "./section-actions.css";
import "./tap44.css";

type SectionActionsProps = {
  /** Its title. */
  section: string;
  pinned: boolean;
  onTogglePin: () => void;
  onAddField?: () => void;
  /** While the form for it is open. */
  isAddingField?: boolean;
  style?: CSSProperties;
  /** More buttons, each with `data-sec-act`. */
  children?: ReactNode;
};

export function SectionActions(props: SectionActionsProps) {
  const { section, pinned, onTogglePin, onAddField, isAddingField = false, style, children } = props;
  const { t } = useStaff();
  const addButton = useFocusBack(isAddingField);
  const pinLabel = pinned ? t.unpinSection : t.pinSection;
  return (
    <div className="sec-actions" style={style} data-role="sec-actions">
      {children}
      {onAddField && (
        <button
          ref={addButton}
          type="button"
          data-sec-act=""
          data-sp-add-field=""
          aria-label={`${t.spAddField}: ${section}`}
          title={t.spAddField}
          onClick={withoutFolding(onAddField)}
        >
          <Icon name="plus" /> <span className="sec-act-text">{t.spAddField}</span>
        </button>
      )}
      <button
        type="button"
        data-sec-act=""
        data-pin-toggle=""
        aria-pressed={pinned}
        aria-label={`${pinLabel}: ${section}`}
        title={pinLabel}
        onClick={withoutFolding(onTogglePin)}
      >
        <Icon name="star" isFilled={pinned} />
      </button>
    </div>
  );
}

/** A press on the header itself folds the section. */
const withoutFolding = (act: () => void) => (event: MouseEvent) => {
  event.stopPropagation();
  act();
};

type PinToggleProps = { section: string; pinned: boolean; onToggle: () => void };

export const PinToggle = ({ section, pinned, onToggle }: PinToggleProps) => (
  <SectionActions section={section} pinned={pinned} onTogglePin={onToggle} />
);
