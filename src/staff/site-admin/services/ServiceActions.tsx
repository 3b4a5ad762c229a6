// The buttons on the card of a service. On a phone they are signs, and the rarer ones stand in a panel.

import { type MouseEvent, type RefObject, useId } from "react";
import type { SiteService } from "../../../data/records/site.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { MoveButtons } from "../../staff-kit/order/MoveButtons.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import styles from "./ServiceActions.module.css";
import type { ServiceList } from "./use-service-list.ts";

export type ServiceActionsProps = {
  service: SiteService;
  /**
   * The one list that ServicesEditor makes and hands to each card, so `busy` here also tells of a
   * write that another card began.
   */
  list: ServiceList;
  /** The services that aren't archived, in their order. */
  active: SiteService[];
  /**
   * A move is under way. The arrows stay usable then, while any other write makes them rest.
   */
  isMoving: boolean;
  onMove: (service: SiteService, neighbour: SiteService, by: 1 | -1) => unknown;
  /** Its pictures show. */
  hasGallery: boolean;
  onGallery: () => void;
  onArchive: () => void;
  /** The panel of the phone is open. */
  hasPanel: boolean;
  onPanel: () => void;
  /**
   * Made by ServiceCard, which gives the same ref to the closer of the form. It points at
   * whichever of the two is on the page.
   */
  editButton: RefObject<HTMLButtonElement | null>;
};

export function ServiceActions(props: ServiceActionsProps) {
  const { service, list, active, isMoving, onMove, hasGallery, onGallery, onArchive } = props;
  const { hasPanel, onPanel, editButton } = props;
  const { t: words } = useStaff();
  const t = useSiteTexts();
  const { isPhone } = usePhoneTier();
  const panelId = useId();
  // Closing the panel takes away the button that was pressed in it, so the focus goes back to the
  // button that opened it.
  const moreButton = useFocusBack(hasPanel);
  const { id, siteVisible } = service;
  const { busy } = list;

  // Built once and placed in one of two spots: in the row of buttons on a wide screen, in the
  // panel on a phone. `isResting` leaves moves out, so a second press of an arrow can follow
  // before the first move is stored.
  const arrows = (
    <MoveButtons
      item={service}
      among={active}
      isResting={busy && !isMoving}
      onMove={(by, neighbour) => onMove(service, neighbour, by)}
      look={isPhone ? "words" : "square"}
      upMarks={{ "data-ws-move-up": id }}
      downMarks={{ "data-ws-move-down": id }}
    />
  );
  // `disabled` buttons would lose the focus while their write runs.
  const visible = {
    type: "button",
    "aria-disabled": busy,
    // The value sent is the opposite of the one last rendered. If the second press of a double
    // click counted, it could come after the first write and turn the service back.
    onClick: (event: MouseEvent) =>
      isSecondPress(event) || void list.write(service, { siteVisible: !siteVisible }),
    "data-ws-visible": id,
  } as const;
  // Names what a press will do, not the present state: a visible service gets the text for hiding.
  const visibleText = siteVisible ? t.wsHideAction : t.wsShowAction;
  // Not tied to `busy`, because showing pictures writes nothing.
  const gallery = {
    type: "button",
    "aria-expanded": hasGallery,
    // `onGallery` toggles, so both presses of a double click would open the pictures and close
    // them at once.
    onClick: (event: MouseEvent) => isSecondPress(event) || onGallery(),
    "data-ws-gallery": id,
  } as const;
  const edit = (
    <button
      ref={editButton}
      type="button"
      data-btn="back"
      onClick={() => list.toggle(service)}
      data-ws-edit={id}
    >
      {t.webEdit}
    </button>
  );
  // `aria-disabled` only announces the state and doesn't stop a click, so the handler checks
  // `busy` itself. `onArchive` may ask about unsaved captions before anything is written.
  const archive = (
    <button
      type="button"
      data-btn="danger"
      aria-disabled={busy}
      onClick={(event) => busy || isSecondPress(event) || onArchive()}
      data-ws-archive={id}
    >
      {t.wsArchive}
    </button>
  );

  if (!isPhone) {
    return (
      <div className={form.buttons} data-ws-actions="">
        {arrows}
        <button {...visible} data-btn="back">
          {visibleText}
        </button>
        <button {...gallery} data-btn="back">
          {t.wsGallery}
        </button>
        {edit}
        {archive}
      </div>
    );
  }
  // The panel is on the page only while it is open, so `aria-controls` is set only then; otherwise
  // it would name an id that doesn't exist. Moving a service leaves the panel open, for several
  // steps in a row.
  return (
    <>
      <div className={form.buttons} data-ws-actions="">
        <button
          {...visible}
          className={styles.sign}
          aria-pressed={siteVisible}
          aria-label={visibleText}
          title={visibleText}
        >
          <Icon name={siteVisible ? "eye" : "hidden"} size={22} />
        </button>
        <button {...gallery} className={styles.sign} aria-label={t.wsGallery} title={t.wsGallery}>
          <Icon name="picture" size={22} />
        </button>
        {edit}
        <button
          ref={moreButton}
          type="button"
          className={styles.more}
          aria-label={t.wsMore}
          title={t.wsMore}
          aria-expanded={hasPanel}
          aria-controls={hasPanel ? panelId : undefined}
          onClick={(event) => isSecondPress(event) || onPanel()}
          data-ws-more={id}
        >
          <Icon name="more" size={22} />
        </button>
      </div>
      {hasPanel && (
        <div id={panelId} className={styles.panel} data-ws-more-panel={id}>
          {arrows}
          {archive}
          <button type="button" data-btn="back" onClick={onPanel} data-ws-more-close={id}>
            {words.cancel}
          </button>
        </div>
      )}
    </>
  );
}
