// Whether bookings from the web site hold their time at once or wait for the clinic's approval, and the switch for it.
import { type ReactNode, useId, useState } from "react";
import { readBookingMode, writeBookingMode } from "../../../data/api/booking-mode.ts";
import { ApiNetworkError } from "../../../data/requests/api-fetch.ts";
import { BOOKING_MODES, type WebsiteBookingMode } from "../../../data/tables/reservation-status.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { useRead } from "../../workspace/reads/use-read.ts";
import { useViewer } from "../../workspace/screens/use-viewer.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { UNDO } from "../../workspace/undo.ts";
import { WHY_REFUSED } from "../../workspace/why-refused.ts";
import styles from "./BookingMode.module.css";

/** A network error, so that the mode is read again as soon as the network is back. */
async function readMode(): Promise<WebsiteBookingMode> {
  const mode = await readBookingMode();
  if (!mode) throw new ApiNetworkError("/api/staff/booking-mode", false, null);
  return mode;
}

/** `children`: what else concerns these bookings. */
export function BookingMode({ children }: { children?: ReactNode }) {
  const { lang, t, showToast, showFailure } = useStaff();
  const { value: mode, failure, isLoading, retry, reload, change } = useRead("bookingMode", readMode);
  const [saving, setSaving] = useState<WebsiteBookingMode | null>(null);
  const { run } = useOneWrite();
  const id = useId();
  const { isSiteEditor: canWrite } = useViewer();
  const names = { instant: t.resModeInstant, request: t.resModeRequest };

  function choose(next: WebsiteBookingMode): void {
    if (!canWrite) showFailure(WHY_REFUSED[lang].forbidden);
    else if (!isLoading && next !== mode) void write(next);
  }

  /** The choices lie where people scroll, and hold for everybody: the message offers the mode from before. */
  const write = (next: WebsiteBookingMode, isUndo = false) =>
    run(async () => {
      setSaving(next);
      // A colleague may have changed it since it was read for this page.
      const before = isUndo ? undefined : ((await readBookingMode()) ?? mode);
      const answer = await writeBookingMode(next);
      // Only the answer may have been lost.
      const isSet = answer.ok || (answer.status !== 403 && (await readBookingMode()) === next);
      setSaving(null);
      if (isSet) {
        change(() => next);
        const isOther = before && before !== next;
        const undo = isOther ? { label: UNDO[lang], run: () => void write(before, true) } : undefined;
        return showToast(t.resModeSet.replace("{mode}", names[next]), undo);
      }
      showFailure(answer.status === 403 ? WHY_REFUSED[lang].forbidden : t.resModeFailed);
      void reload();
    });

  const isLocked = isLoading || saving !== null;
  const hints = { instant: t.resModeInstantHint, request: t.resModeRequestHint };
  const known = mode ? hints[mode] : failure ? t.resModeUnknown : "…";
  return (
    <section
      className={styles.mode}
      aria-labelledby={id}
      data-role="res-mode"
      data-mode={mode ?? (isLoading ? "loading" : "unknown")}
      data-mode-saving={saving ?? undefined}
      data-mode-writable={canWrite ? "1" : "0"}
    >
      <h3 id={id}>{t.resModeLabel}</h3>
      <div className={styles.hint}>
        <p role="status">{saving ? t.resModeSaving : known}</p>
        {!mode && failure !== undefined && (
          <button type="button" data-btn="back" onClick={retry} data-mode-retry="">
            {t.staffRetry}
          </button>
        )}
      </div>
      <div
        role="radiogroup"
        aria-labelledby={id}
        aria-readonly={!canWrite}
        className={styles.choices}
        data-kept-clear=""
      >
        {BOOKING_MODES.map((each) => (
          <label key={each} className={isLocked ? styles.locked : undefined}>
            <input
              className="drawn-radio"
              type="radio"
              name={id}
              checked={each === mode}
              // A disabled input would lose the focus, and keyboard users their place.
              aria-disabled={isLocked}
              onChange={() => choose(each)}
              data-res-mode={each}
              data-active={each === mode ? "1" : "0"}
            />
            {names[each]}
            {each === saving && " …"}
          </label>
        ))}
      </div>
      {children && <div className={styles.more}>{children}</div>}
    </section>
  );
}
