// One section of the patient's file, its items, and below it what is hidden from the patient.

import { type ReactNode, useRef } from "react";
import type { PatientView, PatientViewSection } from "../../../../data/records/portal.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { useLostFocus } from "../../../../kit/use-lost-focus.ts";
import parts from "../../../staff-kit/sections/card-parts.module.css";
import { useViewCopy } from "./copy.ts";
import { type Item, keyOf, type Shelf, type ViewChanges } from "./use-view-changes.ts";
import styles from "./ViewSection.module.css";

/**
 * What the parts of the view have in common; they spread it on to ViewSection, and to ViewItem
 * where there are items to hide.
 */
export type ViewPart = { view: PatientView; changes: ViewChanges; isEditing: boolean };

type ViewSectionProps = ViewPart & {
  name: PatientViewSection;
  /**
   * Left out by sections that aren't lists, such as the plan. The heading then has no number.
   */
  count?: number;
  /** The patient sees nothing of it. */
  isEmpty: boolean;
  /** What is shown when it isn't empty. */
  list: ReactNode;
  /**
   * Stands below the list, also when the section is empty: trays, pointers and the upload button
   * must stay within reach.
   */
  children?: ReactNode;
};

export function ViewSection({ view, changes, name, count, isEmpty, list, children }: ViewSectionProps) {
  const copy = useViewCopy();
  // Where focus can go when the focused control disappears, for example when a report's row moves
  // to the tray. `tabIndex` -1 lets a script focus the heading without making it a stop for the
  // Tab key.
  const heading = useRef<HTMLHeadingElement>(null);
  const lostFocus = useLostFocus(heading);
  // An empty list from a section that could not be read doesn't prove that the patient sees
  // nothing. So the text becomes `unread` and the number is dropped, while items that did arrive
  // are still listed.
  const isUnread = view.partialSections.includes(name);
  return (
    <section className={styles.section} data-pv-section={copy[name]} {...lostFocus}>
      <header className={styles.head}>
        <h3 ref={heading} tabIndex={-1}>
          {copy[name]}
          {count !== undefined && !isUnread && <span className={styles.number}> ({count})</span>}
        </h3>
        {changes.isTicked(name) && <Tick data-pv-section-tick="" />}
      </header>
      {isEmpty ? <p className={styles.empty}>{isUnread ? copy.unread : copy.empty}</p> : list}
      {children}
    </section>
  );
}

/**
 * Calls a hook, so it has to be used as an element. Called as a plain function under a condition,
 * it would change the order of the hooks in its caller.
 */
const Tick = (marks: Record<`data-${string}`, string>) => (
  <span role="status" className={styles.tick} data-saved-tick="" {...marks}>
    <Icon name="tick" /> {useViewCopy().saved}
  </span>
);

type OutcomeProps = { changes: ViewChanges; name: string };

/** Whether the last change of this item was saved. */
export function Outcome({ changes, name }: OutcomeProps) {
  // A refusal goes before a tick. A new change forgets the old refusal before it writes, so a
  // success is not covered by an earlier failure.
  const refusal = changes.refusalOf(name);
  if (refusal) {
    return (
      <p role="alert" className={styles.refusal} data-refusal="">
        {refusal}
      </p>
    );
  }
  return changes.isTicked(name) ? <Tick /> : null;
}

/**
 * `Name` ties the item to its shelf, so a report can't be passed with the shelf "gallery".
 */
type ViewItemProps<Name extends Shelf> = Omit<ViewPart, "view"> & {
  shelf: Name;
  item: Item<Name>;
  marks: Record<`data-${string}`, string>;
  /** What else can be done to it. */
  actions?: ReactNode;
  children: ReactNode;
};

export function ViewItem<Name extends Shelf>(props: ViewItemProps<Name>) {
  const { shelf, item, changes, isEditing, marks, actions, children } = props;
  const copy = useViewCopy();
  // The same key under which `setVisible` runs its write, so the busy state, tick and refusal here
  // belong to this item. The item with id 7 in reports has "reports:7".
  const key = keyOf(shelf, item.id);
  // Names what a press will do, not the present state: a visible item offers `hide`, and the press
  // sends false. The word is both the label and the value of `data-pv-action`.
  const word = item.visible ? copy.hide : copy.show;
  return (
    <li className={styles.item} data-hidden={item.visible ? undefined : ""} {...marks}>
      {children}
      {isEditing && (
        <div className={styles.actions}>
          <Outcome changes={changes} name={key} />
          {actions}
          <button
            type="button"
            className={parts.action}
            // Not `disabled`, which would take the focus away.
            aria-disabled={changes.isBusy(key)}
            data-pv-action={word}
            onClick={() => void changes.setVisible(shelf, item, !item.visible)}
          >
            {word}
          </button>
        </div>
      )}
    </li>
  );
}

export const ItemList = ({ children }: { children: ReactNode }) => (
  <ul className={styles.list}>{children}</ul>
);

/** The items that the patient doesn't see, for those who may show them. */
export function HiddenTray({ count, children }: { count: number; children: ReactNode }) {
  // Comes before the early return because it is a hook and has to run also when the tray is empty.
  const copy = useViewCopy();
  if (count === 0) return null;
  return (
    <details className={styles.tray} open data-pv-tray="">
      <summary>
        {copy.hiddenTray} ({count}) <Icon name="fold" />
      </summary>
      <ItemList>{children}</ItemList>
    </details>
  );
}

/** Says where in the app this is changed. */
export const Pointer = ({ children }: { children: ReactNode }) => (
  <p className={styles.pointer}>
    <Icon name="reply" /> {children}
  </p>
);
