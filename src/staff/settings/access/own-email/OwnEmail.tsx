// The owner changes the e-mail with which they sign in.
import { type FormEvent, useState } from "react";
import type { OwnSignIn, SeatRoster } from "../../../../data/records/administration.ts";
import { codeOf } from "../../../../data/requests/request-errors.ts";
import { fmtDMY } from "../../../../data/tables/dates.ts";
import { Field } from "../../../../kit/fields/Field.tsx";
import { openedIntoView } from "../../../../kit/into-view.ts";
import { useFocusBack } from "../../../../kit/use-focus-back.ts";
import parts from "../../../staff-kit/sections/card-parts.module.css";
import { whyNotSaved } from "../../../workspace/form-reference.ts";
import type { Read } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import notes from "../../parts/notes.module.css";
import { SettingsBlock } from "../../parts/SettingsBlock.tsx";
import { OWN_EMAIL_TEXTS } from "./own-email-texts.ts";

/**
 * The read comes along with own because a save has to correct what was read, and a refusal has to
 * read it again.
 */
type OwnEmailProps = { own: OwnSignIn; read: Read<SeatRoster> };

/**
 * Shows the present address and, once opened, a form for the next one. The address on show comes
 * straight from the props and is never copied into state, so whatever changes the read also
 * changes the line. The form has its own copy in typed, which a new read does not touch: what was
 * typed survives a reload.
 */
export function OwnEmail({ own, read }: OwnEmailProps) {
  const { lang, t, db, showToast, showFailure } = useStaff();
  const texts = OWN_EMAIL_TEXTS[lang];
  /** Null while the editor is closed: the password is never kept for the next time. */
  const [typed, setTyped] = useState<{ email: string; password: string } | null>(null);
  const { busy, save } = useGuardedWrite();
  const opener = useFocusBack(typed !== null);
  // Only the count decides about the lock. The date merely adds the sentence that says when to try
  // again, so a lock without a date still blocks the button.
  const isLocked = own.changesLeft <= 0;
  // Spaces around the address are dropped once, here, and the comparison, the check and the
  // request all use this value. While the editor is closed it is empty, so isReady is false as
  // well.
  const email = typed?.email.trim() ?? "";
  const isReady = email !== "" && typed?.password !== "";

  function toggle() {
    // This is what really stops a click, since aria-disabled only announces the state. While a
    // save is running, closing would also take away the text that is needed if it fails.
    if (isLocked || busy) return;
    setTyped(typed ? null : { email: own.email, password: "" });
    // Here typed is still the value from before setTyped, as state changes only with the next
    // render. The toast is about the address alone: a trailing space or a password by itself does
    // not count as an edit.
    if (typed && email !== own.email) showToast(t.editDiscarded);
  }

  // Hands save two functions, the request and the wording for a thrown error. The server’s code is
  // looked up first, so email_in_use becomes “Email already in use”. A code that is not in the
  // table, or an error without one, goes to whyNotSaved with the general sentence.
  const change = (currentPassword: string) =>
    save(
      async () => {
        const { ok, reason, previousEmail } = await db.changeOwnEmail(own.id, { email, currentPassword });
        // A refusal can also come as a normal answer, which never reaches the wording for errors
        // below and has to be told here. Every reason except unavailable is shown as the limit.
        if (ok === false) {
          showFailure(reason === "unavailable" ? texts.unavailable : texts.limit);
          // Returns before setTyped, so the editor stays open with what was typed. The reload
          // brings the current count and date, and is not waited for.
          return void read.reload();
        }
        setTyped(null);
        showToast(texts.saved(previousEmail));
        // Puts the new address into both places where the roster holds it, own and the seat with
        // the same id, so the page is right even if no further read succeeds. The count of changes
        // left is not touched and stays old until the next read.
        read.change((answer) => ({
          ...answer,
          own: { ...own, email },
          roster: answer.roster.map((seat) => (seat.id === own.id ? { ...seat, email } : seat)),
        }));
      },
      (error) => texts.refused[codeOf(error) ?? ""] ?? whyNotSaved(error, lang, texts.failed),
    );

  function submit(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // The password is passed as an argument because typed may be null, which the compiler can rule
    // out here but not inside change.
    if (typed && isReady) void change(typed.password);
  }

  return (
    <SettingsBlock
      title={texts.title}
      tag={
        <button
          ref={opener}
          type="button"
          aria-expanded={typed !== null}
          // When the editor closes, the focus comes here. `disabled` would lose it.
          aria-disabled={isLocked || busy}
          onClick={toggle}
          data-btn="back"
          data-seat-own-email-open=""
        >
          {texts.change}
        </button>
      }
      data-seat-own-email=""
    >
      <p>
        <bdi dir="ltr" data-seat-own-email-current="">
          {own.email}
        </bdi>
      </p>
      {isLocked && own.nextEditableAt && (
        <p className={notes.fault} data-seat-own-email-locked="">
          {texts.locked(fmtDMY(own.nextEditableAt))}
        </p>
      )}
      {typed && (
        // The server says what is wrong with an e-mail, in the language of the page.
        <form ref={openedIntoView} className={parts.form} noValidate onSubmit={submit}>
          <Field
            label={texts.newEmail}
            type="email"
            dir="ltr"
            value={typed.email}
            onChange={(email) => setTyped({ ...typed, email })}
            readOnly={busy}
            data-seat-own-email-input=""
          />
          <p>{texts.warning}</p>
          {/* Otherwise a password manager takes the new e-mail for the user name, and puts the old one in its place. */}
          <input hidden readOnly autoComplete="username" value={own.email} />
          <Field
            label={texts.password}
            placeholder={texts.password}
            type="password"
            dir="ltr"
            autoComplete="current-password"
            value={typed.password}
            onChange={(password) => setTyped({ ...typed, password })}
            readOnly={busy}
            data-seat-own-email-password=""
          />
          <div className={parts.buttons}>
            <button type="submit" data-btn="solid" disabled={busy || !isReady} data-seat-own-email-save="">
              {busy ? texts.saving : texts.save}
            </button>
            <button
              type="button"
              data-btn="back"
              disabled={busy}
              onClick={() => setTyped(null)}
              data-seat-own-email-cancel=""
            >
              {texts.cancel}
            </button>
          </div>
        </form>
      )}
    </SettingsBlock>
  );
}
