// The fields of the pages before the sign-in. Usernames and phone numbers are written left to right in both languages.
import { type ComponentProps, useId } from "react";
import { ppInput, ppLabel } from "../look/style-tokens.ts";
import { usePortal } from "../portal-context.ts";
import styles from "./sign-in.module.css";

type SignInFieldProps = Omit<ComponentProps<"input">, "onChange"> & {
  label: string;
  onChange: (text: string) => void;
};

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

export function PhoneField({ phone, onPhone, autoFocus }: PhoneProps & { autoFocus?: boolean }) {
  const { t } = usePortal();
  return (
    <SignInField
      label={t.mobile}
      name="phone"
      type="tel"
      inputMode="tel"
      autoComplete="tel"
      placeholder={t.managePhonePh}
      value={phone}
      onChange={onPhone}
      autoFocus={autoFocus}
    />
  );
}

export const Problem = ({ text }: { text: string | null }) =>
  text && (
    <p role="alert" className={styles.problem}>
      {text}
    </p>
  );
