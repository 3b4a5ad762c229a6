// The frame of a small form that changes one thing of a booking, in the place where the booking stands.
import type { ReactNode } from "react";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./ChangeForm.module.css";

export const BACK = { en: "Back", ar: "رجوع" };

export type ChangeFormProps<Value> = {
  /** Begins the names by which the parts are found. */
  scope: "res" | "res-edit";
  value: Value;
  onChange: (value: Value) => void;
  busy?: boolean;
  onBack: () => void;
};

type FrameProps = Pick<ChangeFormProps<unknown>, "scope" | "busy" | "onBack"> & {
  change: "reschedule" | "reassign" | "contact";
  /** Everything is filled in. */
  isReady: boolean;
  onSubmit: () => void;
  children: ReactNode;
};

export function ChangeForm(props: FrameProps) {
  const { scope, change, busy, onBack, isReady, onSubmit, children } = props;
  const { lang, t } = useStaff();
  return (
    <form
      className={styles.form}
      data-role={`${scope}-${change}-panel`}
      onSubmit={(event) => {
        event.preventDefault();
        if (isReady && !busy) onSubmit();
      }}
    >
      {children}
      <div className={styles.buttons}>
        <button
          type="submit"
          data-btn="solid"
          disabled={!isReady || busy}
          // The second click of a double click doesn't answer a warning that the first one has brought.
          onClick={(event) => isSecondPress(event) && event.preventDefault()}
          {...{ [`data-${scope}-${change}-confirm`]: "" }}
        >
          {t.resApply}
        </button>
        <button type="button" data-btn="back" onClick={onBack} {...{ [`data-${scope}-panel-back`]: "" }}>
          {BACK[lang]}
        </button>
      </div>
    </form>
  );
}
