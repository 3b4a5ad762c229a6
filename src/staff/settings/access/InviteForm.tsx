// Gives a seat a sign-in: its person gets a mail with a link for choosing their password.
import { type FormEvent, useState } from "react";
import type { Seat } from "../../../data/records/administration.ts";
import { onAuthLoss } from "../../../data/requests/auth-lost.ts";
import { codeOf } from "../../../data/requests/request-errors.ts";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { useAccessTexts, useSeatName } from "./access-texts.ts";
import styles from "./SeatRow.module.css";

type InviteFormProps = {
  seat: Seat;
  /**
   * Gets the trimmed address, which the card then shows in the row.
   */
  onInvited: (email: string) => void;
  onFailed: () => void;
};

const TOLD_MS = 2600;

/** The operator's visit ended with the seat of the last owner, so the page leaves, but not before they have read that. */
function leaveAfter(ms: number): void {
  // The clock starts here, not when the sign-in is found to be lost. If that happens after 1000
  // ms, 1600 of the 2600 are left; after 3000 ms there is nothing to wait for.
  const isRead = new Promise((done) => setTimeout(done, ms));
  onAuthLoss(() => isRead);
}

export function InviteForm({ seat, onInvited, onFailed }: InviteFormProps) {
  const { db, lang, showToast } = useStaff();
  const copy = useAccessTexts();
  const nameOf = useSeatName();
  const { busy, save } = useGuardedWrite();
  const [typed, setTyped] = useState("");
  const email = typed.trim();
  // Handing over an owner's seat has a text of its own; other seats are named in theirs.
  const invited = seat.isOwner ? copy.successorInvited : copy.invited(nameOf(seat));

  async function send(event: FormEvent): Promise<void> {
    event.preventDefault();
    // An address of spaces alone is empty after the trim, and nothing is sent.
    if (!email) return;
    let told = "";
    const isLinked = await save(
      async () => {
        // An invite that was saved but not mailed is still a success: the seat counts as linked,
        // and only the toast differs. A rejected request never gets as far as setting `told`.
        told = (await db.inviteToSeat(seat.id, email)).invite === "sent" ? invited : copy.notMailed;
      },
      (error) => {
        // Refusals that the owner can act on have their own words. The rest go to the general
        // explanation, with the invite's text as its fallback.
        const code = codeOf(error);
        if (code === "email_in_use") return copy.emailInUse;
        if (code === "already_linked") return copy.alreadyLinked;
        if (code === "invalid_email") return copy.invalidEmail;
        return whyNotSaved(error, lang, copy.inviteFailed);
      },
    );
    // The card reads the roster again, since a refusal such as "already_linked" means that the row
    // on screen is out of date.
    if (!isLinked) return onFailed();
    showToast(told);
    // Comes after the toast, whose reading time it protects, and before `onInvited`, which makes
    // the card take this form away.
    if (seat.isOwner) leaveAfter(TOLD_MS);
    onInvited(email);
  }

  return (
    <form className={styles.form} onSubmit={(event) => void send(event)} data-seat-invite-form={seat.id}>
      <p>{seat.isOwner ? copy.successorWhat : copy.inviteWhat}</p>
      {!seat.isOwner && seat.role === "clinician" && <p>{copy.bookable}</p>}
      <input
        data-field=""
        dir="ltr"
        inputMode="email"
        autoComplete="off"
        autoCapitalize="none"
        // biome-ignore lint/a11y/noAutofocus: somebody has asked for this field
        autoFocus
        aria-label={copy.inviteEmail}
        placeholder={copy.inviteEmail}
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
        data-seat-invite-email=""
      />
      <button type="submit" data-btn="solid" disabled={busy || !email} data-seat-invite-send="">
        {busy ? copy.inviting : copy.invite}
      </button>
    </form>
  );
}
