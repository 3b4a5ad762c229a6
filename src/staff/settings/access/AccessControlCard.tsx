// Who works at the clinic, what they may do, and how they sign in. Only its owner sees this.
import { useRef, useState } from "react";
import type { SeatRoster } from "../../../data/records/administration.ts";
import { statusOf } from "../../../data/requests/request-errors.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { ShowMore } from "../../../kit/capped-list/ShowMore.tsx";
import { useCappedList } from "../../../kit/capped-list/use-capped-list.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { type Read, useClinicRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { NotLoaded } from "../parts/NotLoaded.tsx";
import { SettingsBlock } from "../parts/SettingsBlock.tsx";
import styles from "./AccessControlCard.module.css";
import { useAccessTexts } from "./access-texts.ts";
import { InviteForm } from "./InviteForm.tsx";
import { NewSeatForm } from "./NewSeatForm.tsx";
import { OwnEmail } from "./own-email/OwnEmail.tsx";
import { PasswordOnce } from "./PasswordOnce.tsx";
import { PasswordRequests } from "./password-requests/PasswordRequests.tsx";
import { SeatRow } from "./SeatRow.tsx";
import { useSeatWrites } from "./use-seat-writes.ts";

/** In a narrow window. */
const ROWS_AT_FIRST = 4;

/**
 * Ends in one of three ways: nothing at all, the whole card, or a short block with a retry. The
 * hooks stand above the first return because React needs them in the same order on every render,
 * so the read's hook also runs for somebody who then sees nothing.
 */
export function AccessControlCard() {
  const { isOwnerView } = useStaff();
  const copy = useAccessTexts();
  const read = useClinicRead("getSeats");
  if (!isOwnerView) return null;
  // The roster's answer has its own say about ownership, and both must agree before anything
  // shows. A value is looked at before a failure, so when the read carries both, the card stays
  // up.
  if (read.value) return read.value.isOwner ? <Access read={read} answer={read.value} /> : null;
  // No value and no failure means that the answer is still on its way. A 403 is treated like not
  // being the owner, so it leaves no trace on the page; any other failure offers a retry.
  if (read.failure === undefined || statusOf(read.failure) === 403) return null;
  return (
    <SettingsBlock isCard title={copy.title} data-access-control-card="">
      <NotLoaded text={copy.notLoaded} onRetry={read.retry} />
    </SettingsBlock>
  );
}

/**
 * Mounted only once there is a roster, so the state in here can count on an answer. It is lost
 * when the card above stops rendering this component.
 */
function Access({ read, answer }: { read: Read<SeatRoster>; answer: SeatRoster }) {
  const { isAr } = useStaff();
  const copy = useAccessTexts();
  // One object for all rows: they share its open panel and its busy flag, so opening a panel in
  // one row closes the one in another.
  const writes = useSeatWrites(read);
  // At most one invite form is open, and this id says whose. It is kept apart from the panel in
  // `writes`, so neither closes the other.
  const [invitedId, setInvitedId] = useState<string | null>(null);
  const { roster, unlinked, own } = answer;
  // Only the rows are capped. The notice about missing sign-ins filters the full roster, so it can
  // name somebody whose row is still hidden.
  const { rows, hidden, expand } = useCappedList(roster, ROWS_AT_FIRST);
  const list = useRef<HTMLUListElement>(null);
  const lostFocus = useLostFocus(list);
  // The sign-in of an owner who has left wasn't lost with a backup.
  const withoutSignIn = roster.filter(({ linked, isOwner }) => linked === false && !isOwner);
  return (
    <SettingsBlock
      isCard
      title={copy.title}
      tag={
        unlinked > 0 && (
          <span className={styles.danger} data-seat-count-unlinked="">
            {copy.unlinked(unlinked)}
          </span>
        )
      }
      data-access-control-card=""
    >
      {withoutSignIn.length > 0 && (
        <div className={styles.notice} role="note" data-seat-unlinked-notice="">
          <strong>{copy.notice(withoutSignIn.length)}</strong>
          <p>{copy.noticeWhy}</p>
          <p>
            {withoutSignIn
              .map((seat) => inLanguage(seat.fullName, seat.fullNameAr, isAr))
              .filter(Boolean)
              .join(copy.comma)}
          </p>
        </div>
      )}
      <div className={styles.seats} {...lostFocus}>
        <ul ref={list} tabIndex={-1} aria-label={copy.title}>
          {rows.map((seat) => (
            <SeatRow
              key={seat.id}
              seat={seat}
              writes={writes}
              own={own}
              isInvited={invitedId === seat.id}
              onInvite={() => setInvitedId(invitedId === seat.id ? null : seat.id)}
            >
              <InviteForm
                seat={seat}
                onInvited={(email) => {
                  // The owner may have opened another row's form while this invite was under way.
                  // Looking at the present id closes the form only if it is still this seat's; a
                  // plain null would shut the other one.
                  setInvitedId((now) => (now === seat.id ? null : now));
                  // Changes just this seat, with no new read. Once `linked` is true, its row drops
                  // the badge and the invite button, and the notice drops the name.
                  writes.changeRoster((seats) =>
                    seats.map((other) => (other.id === seat.id ? { ...other, linked: true, email } : other)),
                  );
                }}
                onFailed={() => void read.reload()}
              />
            </SeatRow>
          ))}
        </ul>
        <ShowMore hidden={hidden} onClick={expand} isAr={isAr} />
        {writes.revealed && (
          <PasswordOnce
            key={writes.revealed.password}
            revealed={writes.revealed}
            onDone={() => writes.reveal(null)}
          />
        )}
      </div>
      {own && <OwnEmail own={own} read={read} />}
      <NewSeatForm
        onCreated={(seat, password) => {
          // Null means that nobody knows the password, so there is nothing to reveal and only the
          // row is added.
          if (password) writes.reveal({ who: seat, password });
          // The seat may already be in the roster, for instance after a repeated attempt. Taking
          // out its id first keeps one row for each seat, which the row keys depend on; the new
          // one goes last.
          writes.changeRoster((seats) => [...seats.filter(({ id }) => id !== seat.id), seat]);
        }}
      />
      <PasswordRequests />
    </SettingsBlock>
  );
}
