// Says above the rows of a list that reading them again failed.
import type { Marks } from "../../kit/marks.ts";
import type { AnyRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./NotRead.module.css";

const COPY = {
  en: { notRead: "Could not load the list", retry: "Retry" },
  ar: { notRead: "تعذّر تحميل القائمة", retry: "إعادة المحاولة" },
};

/**
 * Meant for a list that still has rows from an earlier read. Further marks from the caller end up
 * on the paragraph.
 */
export function NotRead({ read, ...marks }: Marks & { read: AnyRead }) {
  const copy = COPY[useStaff().lang];
  // Both conditions count: a first read that failed has no value and shows nothing here, while an
  // empty list is a value and does get the message.
  if (!read.failure || read.value === undefined) return null;
  return (
    <p className={styles.failure} role="alert" {...marks}>
      {copy.notRead}
      <button type="button" data-btn="back" onClick={read.retry} data-inv-retry="">
        {copy.retry}
      </button>
    </p>
  );
}
