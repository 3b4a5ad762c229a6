// The fields of the pages before the sign-in. Usernames and phone numbers are written left to right in both languages. Both
// together open a patient's file, so on a shared tablet the browser must not offer them to the next patient.
import { type ComponentProps, useId } from "react";
import { USE_HTTPS } from "../../shell/auth/use-https.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppInput, ppLabel } from "../look/style-tokens.ts";
import { MAY_HAVE_ARRIVED } from "../look/unclear-copy.ts";
import { usePortal } from "../portal-context.ts";
import { NOTICE_COPY } from "../provider/notice-copy.ts";
import styles from "./sign-in.module.css";

/**
 * `ProblemName` takes its names from `en`, but `Problem` looks them up in the current language, so
 * both languages need the same keys.
 */
const COPY = {
  en: {
    full: "The clinic’s server is full. Please call the clinic.",
    broken: "The clinic’s server has a problem. Please call the clinic.",
    unclear: MAY_HAVE_ARRIVED.en,
    silent: NOTICE_COPY.en.troubleBody,
    useHttps: USE_HTTPS.en,
  },
  ar: {
    full: "ذاكرة نظام العيادة ممتلئة. يُرجى الاتصال بالعيادة.",
    broken: "هناك خلل في نظام العيادة. يُرجى الاتصال بالعيادة.",
    unclear: MAY_HAVE_ARRIVED.ar,
    silent: NOTICE_COPY.ar.troubleBody,
    useHttps: USE_HTTPS.ar,
  },
};

/**
 * Callers get the text itself instead of the event, so a state setter fits as `onChange`.
 */
type SignInFieldProps = Omit<ComponentProps<"input">, "onChange"> & {
  label: string;
  onChange: (text: string) => void;
};

/**
 * The order of the attributes decides who wins. Those before `{...input}` are defaults that a
 * caller may replace, such as `autoComplete`. Those after it are fixed: another `id` would cut the
 * label off from its field.
 */
export function SignInField({ label, onChange, ...input }: SignInFieldProps) {
  const id = useId();
  return (
    <div>
      <label htmlFor={id} style={ppLabel}>
        {label}
      </label>
      <input
        dir="ltr"
        autoCapitalize="none"
        autoCorrect="off"
        spellCheck={false}
        autoComplete="off"
        required
        {...input}
        id={id}
        style={ppInput()}
        onChange={(event) => onChange(event.target.value)}
      />
    </div>
  );
}

export type PhoneProps = { phone: string; onPhone: (phone: string) => void };

/**
 * The type "tel" brings up the phone keypad but checks no format, so Arabic digits such as "٠٧٠٠"
 * pass through as they were typed.
 */
export function PhoneField({ phone, onPhone, autoFocus }: PhoneProps & { autoFocus?: boolean }) {
  const { t } = usePortal();
  return (
    <SignInField
      label={t.mobile}
      name="phone"
      type="tel"
      inputMode="tel"
      placeholder={t.managePhonePh}
      value={phone}
      onChange={onPhone}
      autoFocus={autoFocus}
    />
  );
}

export type ProblemName = keyof PortalTexts | keyof typeof COPY.en;

/**
 * With null there is no alert element at all. The forms set null before each try, so a second
 * failure with the same text mounts a new alert, which a screen reader can announce again. If a
 * name were in both sets of texts, the one from `COPY` would win.
 */
export function Problem({ name }: { name: ProblemName | null }) {
  const { t, lang } = usePortal();
  return (
    name && (
      <p role="alert" className={styles.problem}>
        {{ ...t, ...COPY[lang] }[name]}
      </p>
    )
  );
}
