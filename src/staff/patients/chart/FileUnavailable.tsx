// Says why a file can't be shown, and what to do about it.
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

const MAGNIFIER = "M10.5 4a6.5 6.5 0 1 0 0 13a6.5 6.5 0 1 0 0-13M15.5 15.5 20 20";
const WARNING = "M12 4 21 19.5H3ZM12 10v4.5M12 17h.01";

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
      <svg viewBox="0 0 24 24" aria-hidden="true">
        <path d={hasFailed ? WARNING : MAGNIFIER} />
      </svg>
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
