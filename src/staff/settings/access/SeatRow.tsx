// One person's place at the clinic, and what the owner can change about it.
import type { ReactNode } from "react";
import type { OwnSignIn, Seat } from "../../../data/records/administration.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { Icon } from "../../../kit/Icon.tsx";
import type { Marks } from "../../../kit/marks.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { DeleteQuestion } from "../../staff-kit/sections/DeleteQuestion.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import { useAccessTexts, useSeatName } from "./access-texts.ts";
import { OwnReset } from "./OwnReset.tsx";
import { RevokeQuestion } from "./RevokeQuestion.tsx";
import styles from "./SeatRow.module.css";
import { otherRole, type Panel, type SeatWrites } from "./use-seat-writes.ts";

type SeatRowProps = {
  seat: Seat;
  writes: SeatWrites;
  /** The person at this device. Missing for an operator in the owner's seat, whom the platform gives no passwords. */
  own?: OwnSignIn;
  /**
   * Held by the card, not in `writes`, because the invite form isn't one of the panels.
   */
  isInvited: boolean;
  onInvite: () => void;
  /** The form that invites them. */
  children: ReactNode;
};

/**
 * Holds no state of its own. Which question is open comes from `writes`, whether the invite form
 * is open comes from the card, and the rest is worked out from the seat on each render. So a
 * change to the roster is enough to change the buttons, the badge and the open question together.
 */
export function SeatRow({ seat, writes, own, isInvited, onInvite, children }: SeatRowProps) {
  const { isAr } = useStaff();
  const texts = useSettingsTexts();
  const copy = useAccessTexts();
  const { panel, openPanel, busy } = writes;
  // Compares ids, not objects: the panel keeps the seat as it was when opened, while the roster
  // gets a new object with each change.
  const isOpen = panel?.seat.id === seat.id;
  // Once the role has changed, a yes would change it back.
  const isAnswered = panel?.kind === "role" && panel.seat.role !== seat.role;
  // The kind of this row's open panel, or null. If the role question was opened on a "clinician"
  // and the seat now has the other role, this is null and the question disappears, though the
  // shared panel may still be set.
  const open = isOpen && !isAnswered ? panel.kind : null;
  // Only an explicit false means no sign-in; a missing value counts as having one. The card's
  // notice uses the same test, so badge and notice agree, save for owners, whom the notice leaves
  // out.
  const hasSignIn = seat.linked !== false;
  const toggle = (kind: Panel["kind"]) => ({
    isOpen: open === kind,
    // Pressing the button of the open question closes it. Any other press replaces the shared
    // panel, and with it a question that is open in this row or another.
    onPress: () => openPanel(open === kind ? null : { seat, kind }),
  });
  // `busy` is shared by all rows, so it takes the open panel as well to know that the reset is
  // this row's.
  const isResetting = busy && open === "reset";
  // `own` counts twice here. Without it there is no reset button, and where it matches the seat,
  // the reset asks for the current password first. An owner's seat gets neither the role nor the
  // revoke button. The invite form needs a seat without a sign-in, so it goes away as soon as the
  // roster says linked, even if the card still has it open.
  return (
    <li className={styles.row} data-seat-row={seat.id} data-seat-linked={hasSignIn ? "yes" : "no"}>
      <div className={styles.who}>
        <strong dir="auto">{inLanguage(seat.fullName, seat.fullNameAr, isAr)}</strong>
        <span className={styles.label}>
          {labelOf(seat, copy)}
          {!hasSignIn && (
            <span className={styles.badge} data-seat-nosignin="">
              {copy.noSignIn}
            </span>
          )}
        </span>
        {seat.email && (
          <bdi className={styles.email} dir="ltr" data-seat-email="">
            {seat.email}
          </bdi>
        )}
      </div>
      <div className={styles.buttons}>
        {hasSignIn && own && (
          <PanelButton {...toggle("reset")} disabled={isResetting} data-seat-reset-credential="">
            {isResetting ? copy.running : copy.resetPassword}
          </PanelButton>
        )}
        {!hasSignIn && (
          <PanelButton isOpen={isInvited} onPress={onInvite} data-seat-invite-open="">
            {copy.giveAccess}
          </PanelButton>
        )}
        {!seat.isOwner && (
          <>
            <PanelButton {...toggle("role")} label={texts.acRoleChangeAria} data-seat-reassign="">
              {texts.acRoleChange}
            </PanelButton>
            <PanelButton {...toggle("revoke")} label={texts.acRevokeAria} isDanger data-seat-revoke="">
              {texts.acRevoke}
            </PanelButton>
          </>
        )}
      </div>
      {!hasSignIn && isInvited && children}
      {open === "role" && !seat.isOwner && <RoleQuestion seat={seat} writes={writes} />}
      {open === "reset" &&
        (seat.id === own?.id ? (
          <OwnReset seat={seat} email={own.email} writes={writes} />
        ) : (
          <ResetQuestion seat={seat} writes={writes} />
        ))}
      {open === "revoke" && <RevokeQuestion seat={seat} writes={writes} />}
    </li>
  );
}

function labelOf({ isOwner, role, seatOrder }: Seat, copy: ReturnType<typeof useAccessTexts>): string {
  if (isOwner) return copy.owner;
  // The role picks a function that puts the number into the label. Without a number it gets an
  // empty text, and the trim removes a space left at the edge.
  return (role === "clinician" ? copy.dentist : copy.reception)(seatOrder ?? "").trim();
}

/**
 * The marks are the data attributes of the button; whatever isn't named here is passed on to it.
 */
type PanelButtonProps = Marks & {
  isOpen: boolean;
  onPress: () => void;
  label?: string;
  isDanger?: boolean;
  disabled?: boolean;
  children: string;
};

/** Opens something below it. When that closes, the button gets the focus back. */
function PanelButton({ isOpen, onPress, label, isDanger, disabled, children, ...marks }: PanelButtonProps) {
  // Follows `isOpen`, not the press, so it also notices when the panel is closed by its own cancel
  // button or by a finished write.
  const button = useFocusBack(isOpen);
  return (
    <button
      ref={button}
      type="button"
      className={isDanger ? `${styles.button} ${styles.danger}` : styles.button}
      aria-label={label}
      aria-expanded={isOpen}
      disabled={disabled}
      // Otherwise a double click would open it and close it again.
      onClick={(event) => isSecondPress(event) || onPress()}
      {...marks}
    >
      {children}
    </button>
  );
}

type PanelProps = { seat: Seat; writes: SeatWrites };

/**
 * For the seat of somebody else. It passes no current password and no texts for refusals, unlike
 * the form for the owner's own seat.
 */
function ResetQuestion({ seat, writes }: PanelProps) {
  const texts = useSettingsTexts();
  const copy = useAccessTexts();
  const name = useSeatName()(seat);
  const { busy, openPanel, resetPassword } = writes;
  return (
    <DeleteQuestion
      question={texts.acResetPwTitle(name)}
      more={texts.acResetPwWhat}
      yes={busy ? copy.running : texts.acResetPwConfirm}
      isHarmless
      busy={busy}
      onYes={() => void resetPassword(seat)}
      onNo={() => openPanel(null)}
      data-seat-confirm-panel={seat.id}
      data-seat-confirm-kind="reset"
      questionMarks={{ "data-seat-confirm-who": "" }}
      moreMarks={{ "data-seat-confirm-what": "" }}
      yesMarks={{ "data-seat-confirm-go": "" }}
      noMarks={{ "data-seat-confirm-cancel": "" }}
    />
  );
}

/**
 * Shows the present role and the next one side by side. Only the seat goes to `changeRole`, not
 * the role that was shown, so both have to follow from the same seat.
 */
function RoleQuestion({ seat, writes }: PanelProps) {
  const { t } = useStaff();
  const texts = useSettingsTexts();
  const copy = useAccessTexts();
  const name = useSeatName()(seat);
  const { busy, openPanel, changeRole } = writes;
  const titleOf = (role: Seat["role"]) => (role === "clinician" ? t.roleDentist : t.roleReceptionist);
  // Worked out from the seat as it is now. Once the roster has the new role, this would name the
  // old one, which is why the row stops showing the question at that moment.
  const next = titleOf(otherRole(seat));
  return (
    <DeleteQuestion
      question={name}
      more={
        <>
          <span className={styles.roles}>
            <span data-seat-role-now="">{`${texts.acRoleCurrent}: ${titleOf(seat.role)}`}</span>
            <Icon name="go" />
            <span data-seat-role-next="">{`${texts.acRoleNext}: ${next}`}</span>
          </span>
          {texts.acRoleWhat} {otherRole(seat) === "clinician" && copy.bookable}
        </>
      }
      yes={busy ? copy.running : texts.acRoleConfirmTo(next)}
      isHarmless
      busy={busy}
      onYes={() => void changeRole(seat)}
      onNo={() => openPanel(null)}
      data-seat-role-panel={seat.id}
      questionMarks={{ "data-seat-role-who": "" }}
      yesMarks={{ "data-seat-role-confirm": "" }}
      noMarks={{ "data-seat-role-cancel": "" }}
    />
  );
}
