// A new password, shown once to the owner, who hands it over. It is in no other place than on this screen.
import { copyText } from "../../../kit/copy-text.ts";
import parts from "../../staff-kit/sections/card-parts.module.css";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useAccessTexts, useSeatName } from "./access-texts.ts";
import styles from "./PasswordOnce.module.css";
import type { Revealed } from "./use-seat-writes.ts";

export function PasswordOnce({ revealed, onDone }: { revealed: Revealed; onDone: () => void }) {
  const { showToast, showFailure } = useStaff();
  const copy = useAccessTexts();
  const { who, password } = revealed;
  const nameOf = useSeatName();
  const onCopy = async () =>
    (await copyText(password)) ? showToast(copy.copied) : showFailure(copy.notCopied);
  return (
    <div className={styles.password} role="alert" data-seat-credential-reveal="">
      <h4>{copy.passwordOf(nameOf(who))}</h4>
      <code dir="ltr" translate="no" data-seat-credential-value="">
        {password}
      </code>
      <p>{copy.shownOnce}</p>
      <div className={parts.buttons}>
        <button
          type="button"
          data-btn="solid"
          // biome-ignore lint/a11y/noAutofocus: the password may stand outside the part of the page that is in view
          autoFocus
          onClick={() => void onCopy()}
          data-seat-credential-copy=""
        >
          {copy.copy}
        </button>
        <button type="button" data-btn="back" onClick={onDone} data-seat-credential-dismiss="">
          {copy.done}
        </button>
      </div>
    </div>
  );
}
