// A new colleague gets a seat, and an account with a first password from the owner.
import { type ChangeEvent, type FormEvent, useState } from "react";
import type { NewSeat } from "../../../data/api/clinic/administration.ts";
import type { FormerColleague, Seat } from "../../../data/records/administration.ts";
import { ROLES } from "../../../data/records/session.ts";
import { codeOf } from "../../../data/requests/request-errors.ts";
import { ChoiceButtons } from "../../../kit/fields/ChoiceButtons.tsx";
import { PasswordVisibilityToggle, passwordToggleLabels } from "../../../kit/PasswordVisibilityToggle.tsx";
import { useMinWidth } from "../../../kit/use-min-width.ts";
import { isWritten, useWarnWhileOpen } from "../../workspace/drafts.tsx";
import { useFormReference, whyNotSaved } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { SettingsBlock } from "../parts/SettingsBlock.tsx";
import { useAccessTexts } from "./access-texts.ts";
import { FormerQuestion } from "./FormerQuestion.tsx";
import styles from "./NewSeatForm.module.css";

/** In narrower windows the form waits behind a button. */
const WIDE_PX = 768;

/**
 * Shared as the starting value and never changed in place: each edit makes a new object. Role has
 * a default, so it says nothing about whether somebody has begun to write.
 */
const EMPTY: NewSeat = { fullName: "", email: "", password: "", role: "clinician" };

type NewSeatFormProps = {
  /** `password` is the one that works; null when nobody knows it. */
  onCreated: (seat: Seat, password: string | null) => void;
};

/**
 * Creating can take two rounds. The first sends "ask"; if the clinic answers that former
 * colleagues match, the submit button gives way to their question, and its answer sends the same
 * form again with "none" or an id. Only a saved seat reaches `onCreated`.
 */
export function NewSeatForm({ onCreated }: NewSeatFormProps) {
  const { db, lang, isAr, showToast } = useStaff();
  const copy = useAccessTexts();
  const isWide = useMinWidth(WIDE_PX);
  const [isOpened, setOpened] = useState(false);
  // The identity of this object matters, not just its fields. The question about former colleagues
  // shows only while the form is the very object it was asked with, so any edit removes it, even
  // one that is typed and taken back. A finished save likewise clears only the object it sent.
  const [form, setForm] = useState(EMPTY);
  const [isVisible, setVisible] = useState(false);
  /** Whom the clinic has asked about, and with which form. */
  const [asked, setAsked] = useState<{ form: NewSeat; former: FormerColleague[] } | null>(null);
  const { busy, save } = useGuardedWrite();
  const { fullName, email, password, role } = form;
  // Leaves the role out: choosing one without typing anything still counts as an empty form.
  const isEmpty = !fullName && !email && !password;
  const isFilled = fullName && email && password;
  // Only the name and the email count as something to lose; a password alone gives no warning.
  useWarnWhileOpen(isWritten(fullName + email));
  const reference = useFormReference(isEmpty);

  /** `former` answers whether they have worked here before. */
  async function create(former: string): Promise<void> {
    if (!isFilled) return;
    // Filled inside the callback and read after `save`, which itself only tells whether the write
    // went through.
    let seat: Seat | null = null;
    // Starts as the typed password and is replaced only if the second callback below has to ask
    // for a new one. This, not the field, is what the card reveals.
    let working: string | null = password;
    const isSaved = await save(
      async () => {
        seat = await reference.save(
          form,
          ({ clientRef, ...fields }) => {
            // Nobody else must get the seat that an unanswered "yes" has given back.
            const isSomebodyNew = former === "ask" || former === "none";
            // A yes to a former colleague gets a reference of its own. With clientRef "r1" and the
            // answer "s7" it is "r1 s7", while "ask" and "none" both keep "r1".
            const ref = isSomebodyNew ? clientRef : `${clientRef} ${former}`;
            return db.createSeat({ ...fields, former, clientRef: ref });
          },
          async (id, changes) => {
            // Without a change to the password, the typed one still holds, and `working` stays as
            // it was.
            if (!changes.password) return null;
            // An earlier attempt has made the account, perhaps with another password. So the clinic makes a new one.
            working = null;
            // The answer may come without a password. Then `working` is null, and the card lists
            // the seat but reveals nothing.
            working = (await db.resetSeatPassword(id)).password ?? null;
            return null;
          },
        );
      },
      (error) => {
        const code = codeOf(error);
        if (code === "former_colleague") {
          // Keeps the form that was sent, not what is in the fields by now, so the question never
          // shows under details it wasn't asked about. The names come in the error's cause, and
          // null takes the place of a failure text because the question is the reply.
          setAsked({ form, ...((error as Error).cause as { former: FormerColleague[] }) });
          return null;
        }
        if (code === "only_owner") return copy.onlyOwner;
        if (code === "email_in_use") return copy.emailInUse;
        if (code === "invalid_email") return copy.invalidEmail;
        if (code === "weak_password") return copy.weakPassword;
        return whyNotSaved(error, lang, copy.createFailed);
      },
    );
    if (!isSaved || !seat) return;
    showToast(copy.created);
    // What was typed meanwhile is for the next colleague.
    setForm((now) => (now === form ? { ...EMPTY, role } : now));
    // Hands over the password that works along with the seat, since the card can't learn it from
    // the roster.
    onCreated(seat, working);
  }

  // A submit always asks first. Only the buttons of the question can answer for a former
  // colleague.
  function submit(event: FormEvent): void {
    event.preventDefault();
    void create("ask");
  }

  // Stands after all hooks, as React requires. Text keeps the form open when a window gets
  // narrower, and once opened by the button it stays open, also after a colleague has been saved
  // and the fields are empty.
  if (!isWide && !isOpened && isEmpty) {
    return (
      <button type="button" data-btn="back" onClick={() => setOpened(true)} data-seat-add-open="">
        <span aria-hidden="true">+</span> {copy.add}
      </button>
    );
  }
  // Meant to be spread before an input's own props, so that those win: the password field replaces
  // "off" with "new-password" this way.
  const field = (name: "fullName" | "email" | "password", label: string) => ({
    "data-field": "",
    autoComplete: "off",
    "aria-label": label,
    placeholder: label,
    value: form[name],
    onChange: ({ target }: ChangeEvent<HTMLInputElement>) => setForm({ ...form, [name]: target.value }),
  });
  const toggleLabels = passwordToggleLabels(isAr);
  return (
    <SettingsBlock title={copy.add}>
      <form className={styles.form} onSubmit={submit}>
        <input
          {...field("fullName", copy.fullName)}
          dir="auto"
          // biome-ignore lint/a11y/noAutofocus: only after a press on the button that opens the form
          autoFocus={isOpened}
          data-seat-new-name=""
        />
        <input
          {...field("email", copy.email)}
          dir="ltr"
          inputMode="email"
          autoCapitalize="none"
          data-seat-new-email=""
        />
        <div className={styles.password}>
          <input
            {...field("password", copy.password)}
            type={isVisible ? "text" : "password"}
            dir="ltr"
            autoComplete="new-password"
            autoCapitalize="none"
            spellCheck={false}
            data-seat-new-password=""
          />
          <PasswordVisibilityToggle
            visible={isVisible}
            onToggle={() => setVisible(!isVisible)}
            labelShow={toggleLabels.show}
            labelHide={toggleLabels.hide}
          />
        </div>
        <ChoiceButtons
          label={copy.role}
          choices={ROLES.map((id) => ({ id, label: copy[id] }))}
          chosen={role}
          onChoose={(role) => setForm({ ...form, role })}
          mark="data-seat-new-role"
        />
        {role === "clinician" && <p>{copy.bookable}</p>}
        {asked?.form === form ? (
          <FormerQuestion former={asked.former} busy={busy} onAnswer={(former) => void create(former)} />
        ) : (
          <button type="submit" data-btn="solid" disabled={busy || !isFilled} data-seat-provision-btn="">
            {busy ? copy.creating : copy.create}
          </button>
        )}
      </form>
    </SettingsBlock>
  );
}
