// Says why a file can't be shown, and what to do about it.
import { Icon } from "../../../kit/Icon.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { backToList, useShellRouter } from "../../../shell/routes/router.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { FileFailure } from "./chart-file.ts";
import styles from "./FileUnavailable.module.css";
import { useHeadingFocus } from "./use-heading-focus.ts";

const UNSENT = {
  en: "This patient was added offline, and the file isn’t on this device. It will be in the list once the device it was added on is back online.",
  ar: "أُضيف هذا المريض دون اتصال، وملفه ليس على هذا الجهاز. سيظهر في القائمة عندما يتصل الجهاز الذي أُضيف منه.",
};

export function FileUnavailable({ failure, retry }: { failure: FileFailure; retry: () => void }) {
  const { t, lang } = useStaff();
  const router = useShellRouter();
  const heading = useHeadingFocus();
  const hasFailed = failure === "failed";
  const canRetry = failure !== "missing";
  const text = hasFailed ? t.pvLoadFailBody : failure === "unsent" ? UNSENT[lang] : t.pvNotFoundBody;
  return (
    <section
      role="alert"
      className={styles.card}
      data-role={hasFailed ? "profile-error" : "profile-notfound"}
    >
      <Icon name={hasFailed ? "warning" : "search"} />
      <h2 ref={heading} tabIndex={-1}>
        {hasFailed ? t.pvLoadFailTitle : t.pvNotFoundTitle}
      </h2>
      <p>{text}</p>
      <div className={styles.buttons}>
        {canRetry && (
          <button type="button" data-btn="solid" data-role="profile-retry" onClick={retry}>
            {t.pvRetry}
          </button>
        )}
        <button
          type="button"
          data-btn={canRetry ? "back" : "solid"}
          data-role="profile-back"
          onClick={(event) => isSecondPress(event) || backToList(() => router.push("/app/profiles"))}
        >
          {t.pvBackToProfiles}
        </button>
      </div>
    </section>
  );
}
