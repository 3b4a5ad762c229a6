// For a patient who is here, and whose booking has no file yet: one press takes the likeliest one with their phone number, and
// another opens the choice.
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { openedIntoView } from "../../../kit/into-view.ts";
import { rest } from "../../../kit/moved-rows.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { useIsOnline } from "../../workspace/reads/use-sync-status.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { FileOf } from "../board/OtherFile.tsx";
import styles from "./FileOffer.module.css";
import { likeliestFirst } from "./likeliest-first.ts";
import { useFilesWithPhone } from "./use-files-with-phone.ts";

const COPY = {
  en: { age: (years: number) => `Age ${years}`, other: "Another" },
  ar: { age: (years: number) => `العمر ${years}`, other: "ملف آخر" },
};

type FileOfferProps = {
  booking: Reservation;
  /** The clinic may still find the file by itself. */
  isArriving?: boolean;
  /** Links the file. The offer is away until that has ended. */
  onPick: (file: Patient, button: HTMLElement) => Promise<unknown>;
  onOther: () => void;
};

/** The file of somebody else may have stood there a moment before. */
const restNew = (buttons: Element | null) => void (buttons && rest(buttons));

export function FileOffer({ booking, isArriving = false, onPick, onOther }: FileOfferProps) {
  const { lang, isAr, t } = useStaff();
  const copy = COPY[lang];
  const isOnline = useIsOnline();
  const { busy, run } = useOneWrite();
  const { files, hasFailed } = useFilesWithPhone(booking.mobilePhone);
  if (!isOnline || busy) return null;
  const [likeliest] = likeliestFirst(booking, files ?? []);
  const isKnown = !isArriving && (files !== null || hasFailed);
  return (
    <div ref={openedIntoView} className={styles.offer} data-role="file-offer" data-kept-clear="">
      {!isKnown && <p>{t.skLoading}</p>}
      {isKnown && (
        <div key={likeliest?.id} ref={restNew} className={styles.buttons}>
          {likeliest && (
            <button
              type="button"
              className={styles.likeliest}
              onClick={({ currentTarget }) => void run(() => onPick(likeliest, currentTarget))}
              data-file-likeliest={likeliest.id}
            >
              <Icon name="file" />
              <FileOf name={inLanguage(likeliest.fullName, likeliest.fullNameAr, isAr)} />
              {likeliest.age !== null && <span>{copy.age(likeliest.age)}</span>}
            </button>
          )}
          <button type="button" onClick={onOther} data-role="res-nochart-link" data-res-id={booking.id}>
            {likeliest ? copy.other : t.resNoChartCta}
          </button>
        </div>
      )}
    </div>
  );
}
