// Bookings from the web site that somebody has to deal with: first those ahead, families together, then, folded, those
// whose time has passed. The lane itself can be folded too, and often is at first, so that the day's patients are near.

import { type ReactNode, useEffect, useId, useLayoutEffect, useMemo, useRef, useState } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Id } from "../../../data/records/session.ts";
import { isDayOver } from "../../../data/tables/cancel-news.ts";
import { formatPhoneDisplay } from "../../../data/tables/phones.ts";
import { ShowMore } from "../../../kit/capped-list/ShowMore.tsx";
import { useCappedList } from "../../../kit/capped-list/use-capped-list.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { keepPlace } from "../../../kit/keep-place.ts";
import { watchFocusAgain } from "../../../kit/layers/focus-again.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { byStart } from "../../staff-kit/board/days.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { type BookingEntry, groupFamilyBookings } from "../book-lists.ts";
import styles from "./Lane.module.css";
import { useTakenAway } from "./use-taken-away.ts";

/** How many entries a phone shows at first. */
const CAP = 3;

export type LaneProps = {
  /** All bookings that were read. */
  rows: Reservation[];
  /** Separates what is ahead from what is past due. */
  now: number;
  /** The booking that is marked for a moment. */
  revealedId: Id | null;
  /** To be called when it is on the screen. */
  onRevealed: () => void;
};

/** Where a card stands in the lane. `seat`: the person's number in a family. */
export type CardPlace = { seat?: number; isPastDue: boolean; isRevealed: boolean };

type LaneFrameProps = Omit<LaneProps, "rows" | "onRevealed"> & {
  /** Of this lane, in any order. */
  bookings: Reservation[];
  /** The lane is found by the first, and its families by names that begin with the second. */
  role: "res-requests" | "res-pending";
  entryRole: "res-request" | "res-pending";
  /** Patients wait for an answer. */
  isAwaited?: boolean;
  title: string;
  lede: string;
  pastDueLede: string;
  /** Instead of it, when no patient would hear any more that their booking is canceled. */
  daysOverLede: string;
  card: (booking: Reservation, place: CardPlace) => ReactNode;
  /** At the head of a family. */
  forFamily?: (members: Reservation[]) => ReactNode;
};

export function Lane(props: LaneFrameProps) {
  const { bookings, now, revealedId, role, isAwaited = false, title, lede, card } = props;
  const titleId = useId();
  const { zone } = useBoard();
  const { ahead, past } = useMemo(() => {
    const sorted = byStart(bookings);
    const isAhead = ({ slotStart }: Reservation) => Date.parse(slotStart) >= now;
    return {
      ahead: groupFamilyBookings(sorted.filter(isAhead)),
      past: sorted.filter((booking) => !isAhead(booking)),
    };
  }, [bookings, now]);
  const heading = useRef<HTMLHeadingElement>(null);
  const lostFocus = useLostFocus(heading);
  const takenAway = useTakenAway(bookings);

  const { isWide } = usePhoneTier();
  /** What somebody has chosen, also when they come back to the screen. */
  const [chosen, choose] = useDraft<boolean | null>("isOpen", null);
  const isOpen = chosen ?? (isWide && isAwaited);
  const holdsRevealed = bookings.some(({ id }) => id === revealedId);
  useEffect(() => {
    if (holdsRevealed) choose(true);
  }, [holdsRevealed, choose]);

  const section = useRef<HTMLElement>(null);
  const isShown = bookings.length > 0;
  const wasHere = useRef(false);
  useLayoutEffect(() => {
    if (wasHere.current && isShown && section.current) comeLate(section.current);
    wasHere.current = true;
  }, [isShown]);
  // Whoever accepts by keyboard, and reads why that can't be, may have to press the same button again.
  useEffect(() => (isShown && section.current ? watchFocusAgain(section.current) : undefined), [isShown]);

  if (!isShown) return null;
  return (
    <section
      ref={section}
      className={styles.lane}
      data-role={role}
      data-awaited={isAwaited || undefined}
      aria-labelledby={titleId}
      {...lostFocus}
      {...takenAway}
    >
      <header className={styles.head}>
        <h3 id={titleId} ref={heading} tabIndex={-1}>
          <Toggle isOpen={isOpen} onToggle={choose} role={role} count={bookings.length}>
            {title}
          </Toggle>
        </h3>
      </header>
      {isOpen && ahead.length > 0 && (
        <>
          <p className={styles.lede} data-role={`${role}-lede`}>
            {lede}
          </p>
          <Entries {...props} entries={ahead} />
        </>
      )}
      {isOpen && past.length > 0 && (
        <PastDue
          role={role}
          lede={
            past.every((booking) => isDayOver(booking, zone, now)) ? props.daysOverLede : props.pastDueLede
          }
          count={past.length}
          holdsRevealed={past.some(({ id }) => id === revealedId)}
        >
          {past.map((booking) => card(booking, { isPastDue: true, isRevealed: booking.id === revealedId }))}
        </PastDue>
      )}
    </section>
  );
}

/** On a phone the day's patients stand below the lanes, and somebody may be about to press there. */
function comeLate(lane: HTMLElement): void {
  const lanes = lane.parentElement;
  const day = lanes?.nextElementSibling;
  const { top, height } = lane.getBoundingClientRect();
  if (!lanes || !day || day.getBoundingClientRect().top < top + height) return;
  const gap = lanes.childElementCount > 1 ? Number.parseFloat(getComputedStyle(lanes).rowGap) : 0;
  keepPlace(lane, height + gap);
}

type ToggleProps = {
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
  role: string;
  count: number;
  children: string;
};

function Toggle({ isOpen, onToggle, role, count, children }: ToggleProps) {
  return (
    <button
      type="button"
      className={styles.toggle}
      data-btn="disclosure"
      aria-expanded={isOpen}
      data-role={`${role}-toggle`}
      onClick={() => onToggle(!isOpen)}
    >
      {children}{" "}
      <span className={styles.count} data-role={`${role}-count`}>
        {count}
      </span>
      <Icon name="fold" />
    </button>
  );
}

const membersOf = (entry: BookingEntry): Reservation[] =>
  entry.kind === "group" ? entry.members : [entry.item];

function Entries({ entries, revealedId, card, ...props }: LaneFrameProps & { entries: BookingEntry[] }) {
  const { isAr } = useStaff();
  const { rows, hidden, expand } = useCappedList(entries, CAP);
  const isLeftOut = entries
    .slice(rows.length)
    .some((entry) => membersOf(entry).some(({ id }) => id === revealedId));
  useEffect(() => {
    if (isLeftOut) expand();
  }, [isLeftOut, expand]);
  const place = ({ id }: Reservation) => ({ isPastDue: false, isRevealed: id === revealedId });
  return (
    <>
      <div className={styles.cards}>
        {rows.map((entry) =>
          entry.kind === "single" ? (
            card(entry.item, place(entry.item))
          ) : (
            <Family key={entry.groupId} {...entry} {...props}>
              {entry.members.map((member, index) =>
                card(member, { ...place(member), seat: member.groupSeq ?? index + 1 }),
              )}
            </Family>
          ),
        )}
      </div>
      <ShowMore hidden={hidden} onClick={expand} isAr={isAr} />
    </>
  );
}

type FamilyProps = Pick<LaneFrameProps, "entryRole" | "forFamily"> & {
  groupId: Id;
  members: Reservation[];
  children: ReactNode;
};

function Family({ groupId, members, entryRole, forFamily, children }: FamilyProps) {
  const { t } = useStaff();
  const role = `${entryRole}-group`;
  const phone = members[0]?.mobilePhone;
  return (
    <section className={styles.family} data-role={role} data-group-id={groupId} data-row="">
      <header>
        <div>
          <h4>
            {t.resFamily}{" "}
            <span className={styles.count} data-role={`${role}-count`}>
              {members.length}
            </span>
          </h4>
          {phone && (
            <bdi dir="ltr" data-role={`${role}-phone`}>
              {formatPhoneDisplay(phone)}
            </bdi>
          )}
        </div>
        {forFamily?.(members)}
      </header>
      <div className={styles.cards}>{children}</div>
    </section>
  );
}

type PastDueProps = Pick<LaneFrameProps, "role" | "lede"> & {
  count: number;
  /** Somebody is led to one of these bookings. */
  holdsRevealed: boolean;
  children: ReactNode;
};

function PastDue({ role, lede, count, holdsRevealed, children }: PastDueProps) {
  const { t } = useStaff();
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    if (holdsRevealed) setOpen(true);
  }, [holdsRevealed]);
  return (
    <div className={styles.past} data-role={`${role}-pastdue`} data-open={isOpen ? "1" : "0"}>
      <Toggle isOpen={isOpen} onToggle={setOpen} role={`${role}-pastdue`} count={count}>
        {t.resPastDue}
      </Toggle>
      {isOpen && (
        <>
          <p className={styles.lede}>{lede}</p>
          <div className={styles.cards}>{children}</div>
        </>
      )}
    </div>
  );
}
