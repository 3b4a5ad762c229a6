// Says why a file can't be shown, and what to do about it.
import { Icon } from "../../../kit/Icon.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { backToList, useShellRouter } from "../../../shell/routes/router.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { FileFailure } from "./chart-file.ts";
import styles from "./FileUnavailable.module.css";
import { useHeadingFocus } from "./use-heading-focus.ts";

/**
 * Shown for the failure "unsent" when no `savedName` is given, so on a device that can't name the
 * patient.
 */
const UNSENT = {
  en: "This patient was added offline, and the file isn’t on this device. It will be in the list once the app is open and online on the device it was added on.",
  ar: "أُضيف هذا المريض دون اتصال، وملفه ليس على هذا الجهاز. سيظهر في القائمة عندما يُفتح التطبيق مع اتصال على الجهاز الذي أُضيف منه.",
};

/** Somebody has just added the patient here, and must not think that their work is lost. */
const SAVED = {
  en: {
    // A function, because the name stands at a different place in the sentence in each language.
    title: (name: string) => `${name} is saved on this device`,
    body: "The file goes to the clinic, and can be opened, when the connection returns and the app is open.",
  },
  ar: {
    title: (name: string) => `ملف ${name} محفوظ على هذا الجهاز`,
    body: "يُرسَل إلى العيادة ويمكن فتحه عند عودة الاتصال والتطبيق مفتوح.",
  },
};

/**
 * The two are independent: `failure` decides which buttons there are, and `savedName`, when given,
 * replaces the icon, the title and the text.
 */
type FileUnavailableProps = {
  failure: FileFailure;
  retry: () => void;
  /** Of a patient whose file is on this device and only can't be shown yet. */
  savedName?: string;
};

/**
 * `savedName` is asked first wherever the words or the icon are chosen, so a patient saved here
 * gets a tick even if `failure` is "failed".
 */
export function FileUnavailable({ failure, retry, savedName }: FileUnavailableProps) {
  const { t, lang } = useStaff();
  const router = useShellRouter();
  // Goes to the heading as its ref. The heading has `tabIndex={-1}`, so a script can focus it
  // though the Tab key passes it by.
  const heading = useHeadingFocus();
  const hasFailed = failure === "failed";
  // A missing patient is a final answer, so only the way back is offered and it becomes the solid
  // button. "failed" and "unsent" may end differently next time.
  const canRetry = failure !== "missing";
  const text = hasFailed ? t.pvLoadFailBody : failure === "unsent" ? UNSENT[lang] : t.pvNotFoundBody;
  // "unsent" shares its title with a missing patient and differs only in the text below it.
  const title = hasFailed ? t.pvLoadFailTitle : t.pvNotFoundTitle;
  return (
    <section
      role="alert"
      className={styles.card}
      data-role={savedName ? "profile-saved" : hasFailed ? "profile-error" : "profile-notfound"}
    >
      <Icon name={savedName ? "tick" : hasFailed ? "warning" : "search"} />
      <h2 ref={heading} tabIndex={-1}>
        {savedName ? SAVED[lang].title(savedName) : title}
      </h2>
      <p>{savedName ? SAVED[lang].body : text}</p>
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
