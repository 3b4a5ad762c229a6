// For a patient who is here, and whose booking has no file yet: one press takes the likeliest one with their phone number, and
// another opens the choice.
import type { ComponentType } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { likeliestFirst } from "../../../data/tables/likeliest-first.ts";
import { openedIntoView } from "../../../kit/into-view.ts";
import { useInView } from "../../../kit/list-window/use-in-view.ts";
import { restDimmed } from "../../../kit/moved-rows.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { useFilesWithPhone } from "../../workspace/reads/use-files-with-phone.ts";
import { useIsOnline } from "../../workspace/reads/use-sync-status.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { OtherFile } from "../board/OtherFile.tsx";
import styles from "./FileOffer.module.css";
import { LikelyFile } from "./LikelyFile.tsx";
import type { FileChoice } from "./use-link-file.ts";

const COPY = {
  en: {
    other: "Another file",
    searching: "Looking for the patient’s file…",
  },
  ar: {
    other: "ملف آخر",
    searching: "جارٍ البحث عن ملف المريض…",
  },
};

/** In pixels. */
const AHEAD = 150;

type PickFile = (file: FileChoice, button: HTMLElement) => Promise<unknown>;

export type NewFileProps = { booking: Reservation; onPick: PickFile };

type FileOfferProps = {
  booking: Reservation;
  /** Stands beside the choice when no file is offered. Handed in, because the home goes without it and loads less. */
  NewFile?: ComponentType<NewFileProps>;
  /** The clinic may still find the file by itself. */
  isArriving?: boolean;
  /** Links the file. Until that has ended, its name stands in place of the offer. */
  onPick: PickFile;
  onOther: () => void;
};

/** Without the file that staff have refused. The whole choice still has it, for whoever pressed the wrong button. */
export const notRefused = ({ refusedPatientId }: Reservation, files: Patient[]): Patient[] =>
  files.filter(({ id }) => id !== refusedPatientId);

/** On a phone they come to where "Arrived" was pressed. A slow second press would choose the file of a relative. */
export const restNew = (buttons: Element | null) => void (buttons && restDimmed(buttons));

export function FileOffer({ booking, NewFile, isArriving = false, onPick, onOther }: FileOfferProps) {
  const { lang, t } = useStaff();
  const copy = COPY[lang];
  const isOnline = useIsOnline();
  const { busy, run } = useOneWrite();
  // Dozens may be here without a file. It is looked for where somebody sees that.
  const [search, isInView] = useInView<HTMLParagraphElement>(AHEAD);
  const { files, hasFailed, retry } = useFilesWithPhone(booking.mobilePhone, isInView);
  const [likeliest] = likeliestFirst(booking, notRefused(booking, files ?? []));
  const pick: PickFile = (file, button) => run(() => onPick(file, button));
  if (!isOnline) return null;
  if (busy) {
    const { id: patientId = null, fullName: fileName, fullNameAr: fileNameAr } = likeliest ?? {};
    return (
      <div className={styles.chosen}>
        <OtherFile booking={{ ...booking, patientId, fileName, fileNameAr }} />
      </div>
    );
  }
  const isKnown = !isArriving && files !== null;
  const isUnread = !isArriving && !files && hasFailed;
  return (
    <div ref={openedIntoView} className={styles.offer} data-role="file-offer" data-kept-clear="">
      {isUnread ? (
        <p className={styles.buttons}>
          {t.filesUnread}
          <button type="button" onClick={retry}>
            {t.staffRetry}
          </button>
        </p>
      ) : (
        !isKnown && <p ref={search}>{copy.searching}</p>
      )}
      {isKnown && (
        <div key={likeliest?.id} ref={restNew} className={styles.buttons}>
          {likeliest && (
            <LikelyFile who={booking} file={likeliest} onClick={(button) => void pick(likeliest, button)} />
          )}
          {NewFile && !likeliest && <NewFile booking={booking} onPick={pick} />}
          <button type="button" onClick={onOther} data-role="res-nochart-link" data-res-id={booking.id}>
            {likeliest ? copy.other : t.resNoChartCta}
          </button>
        </div>
      )}
    </div>
  );
}
