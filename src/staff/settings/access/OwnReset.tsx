// Owners reset their own password. That needs the present one: their page may have been left open.
import { type FormEvent, useId, useState } from "react";
import { Link } from "wouter";
import type { Seat } from "../../../data/records/administration.ts";
import { Field } from "../../../kit/fields/Field.tsx";
import { openedIntoView } from "../../../kit/into-view.ts";
import { hintReset } from "../../../shell/auth/reset-hint.ts";
import parts from "../../staff-kit/sections/card-parts.module.css";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import { useAccessTexts } from "./access-texts.ts";
import styles from "./SeatRow.module.css";
import type { SeatWrites } from "./use-seat-writes.ts";

/**
 * The keys under `refused` are error codes, not labels: they go to `resetPassword` along with the
 * proof. Renaming one would cut its text off from the refusal it explains. Both languages need the
 * same keys.
 */
const COPY = {
  en: {
    title: "Reset your own password?",
    what: "Your current password stops working at once, and your other devices are signed out. The new one is shown here a single time.",
    password: "Current password",
    unknown: "Do you sign in with Google or a mailed link, and don’t know your password?",
    forgot: "Forgot password",
    refused: {
      password_incorrect: "That password is not correct",
      unavailable: "Too many wrong passwords. Wait ten minutes, or choose “Forgot password”.",
    },
  },
  ar: {
    title: "إعادة تعيين كلمة مرورك؟",
    what: "تتوقف كلمة مرورك الحالية عن العمل فوراً، ويُسجَّل خروجك من أجهزتك الأخرى. تظهر الكلمة الجديدة هنا مرة واحدة فقط.",
    password: "كلمة المرور الحالية",
    unknown: "هل تدخل بحساب Google أو برابط من بريدك، ولا تعرف كلمة مرورك؟",
    forgot: "نسيت كلمة المرور",
    refused: {
      password_incorrect: "كلمة المرور غير صحيحة",
      unavailable: "محاولات خاطئة كثيرة. انتظر عشر دقائق، أو اختر «نسيت كلمة المرور».",
    },
  },
};

/**
 * Takes the place of the plain yes-or-no question when the seat is that of the person at this
 * device. It uses the same `writes` as the rows, so the open panel and the busy state are shared
 * with them, and the new password is shown by the card, not in here.
 */
export function OwnReset({ seat, email, writes }: { seat: Seat; email: string; writes: SeatWrites }) {
  const { lang, t } = useStaff();
  const texts = useSettingsTexts();
  const { running } = useAccessTexts();
  const copy = COPY[lang];
  // Lives only as long as the panel. Closing and opening it again starts with an empty field, and
  // the current password isn't kept anywhere in the shared state.
  const [typed, setTyped] = useState("");
  const titleId = useId();
  const { busy, openPanel, resetPassword } = writes;

  function submit(event: FormEvent) {
    event.preventDefault();
    // Sent exactly as typed, with no trim, because spaces can belong to a password. An empty field
    // does nothing, whichever way the form is submitted.
    if (typed) void resetPassword(seat, typed, copy.refused);
  }

  // The hidden username field tells password managers whose password is asked for. While busy, the
  // password field is read-only and not disabled: a disabled field could not keep the focus, and
  // after a lost answer the owner can press Enter again right there.
  return (
    <form
      ref={openedIntoView}
      className={parts.form}
      aria-labelledby={titleId}
      onSubmit={submit}
      data-seat-confirm-panel={seat.id}
      data-seat-confirm-kind="reset"
    >
      <h4 id={titleId} data-seat-confirm-who="">
        {copy.title}
      </h4>
      <p data-seat-confirm-what="">{copy.what}</p>
      <input hidden readOnly autoComplete="username" value={email} />
      <Field
        label={copy.password}
        type="password"
        dir="ltr"
        autoComplete="current-password"
        autoFocus
        value={typed}
        onChange={setTyped}
        readOnly={busy}
        data-seat-confirm-password=""
      />
      <p>
        {copy.unknown}{" "}
        <Link href="/login" className={styles.forgot} onClick={hintReset} data-seat-forgot="">
          {copy.forgot}
        </Link>
      </p>
      <div className={parts.buttons}>
        <button type="submit" data-btn="solid" disabled={busy || !typed} data-seat-confirm-go="">
          {busy ? running : texts.acResetPwConfirm}
        </button>
        <button
          type="button"
          data-btn="back"
          disabled={busy}
          onClick={() => openPanel(null)}
          data-seat-confirm-cancel=""
        >
          {t.cancel}
        </button>
      </div>
    </form>
  );
}
