// Where staff set when the clinic and each of its doctors can be booked.
import { useMemo, useRef, useState } from "react";
import { readBookingAvailability, writeBookingAvailability } from "../../../data/api/booking-availability.ts";
import { type BookingAvailability, SLOT_LENGTHS } from "../../../data/records/bookings.ts";
import { changedMeanwhile } from "../../../data/seen.ts";
import type { Weekday } from "../../../data/tables/booking-hours.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { Spinner } from "../../../kit/Spinner.tsx";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { useWarnWhileOpen } from "../../workspace/drafts.tsx";
import { useRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./AvailabilityDialog.module.css";
import { COPY } from "./copy.ts";
import { DayRows } from "./DayRows.tsx";
import { DoctorRow } from "./DoctorRow.tsx";
import { changesIn, overtakenBy, type Theirs } from "./hours-changes.ts";
import {
  type ClinicHours,
  type DoctorHours,
  draftOf,
  findWrongDays,
  type HoursDraft,
  isOutside,
  slotLength,
} from "./hours-draft.ts";

type AvailabilityDialogProps = {
  onClose: () => void;
  /** The hours have changed. This may come after `onClose`, as the dialog can be closed while it saves. */
  onSaved?: () => void;
};

/** `known`: the hours as somebody found them, and all that they have sent since without an answer. */
type Edited = { draft: HoursDraft; known: HoursDraft[] };

/**
 * Draft and known hours begin as the same object, so there is nothing to send until the draft is
 * edited.
 */
function startFrom(hours: BookingAvailability): Edited {
  const draft = draftOf(hours);
  return { draft, known: [draft] };
}

/**
 * Shows the hours as read until somebody edits, then keeps a draft of its own. An edit replaces
 * the draft, and a save sends what differs from the known hours and starts again from the answer.
 * A save goes on after the dialog is closed, so the code that follows the answer must work without
 * it.
 */
export function AvailabilityDialog({ onClose, onSaved }: AvailabilityDialogProps) {
  const { isAr, lang, showFailure } = useStaff();
  const t = COPY[lang];
  const { value: hours, failure, retry } = useRead("bookingAvailability", readBookingAvailability);
  const unedited = useMemo(() => hours && startFrom(hours), [hours]);
  // Undefined until the first edit or the first answer to a save. Until then hours that are read
  // again show up by themselves; afterwards they no longer replace what is being edited.
  const [edited, setEdited] = useState<Edited>();
  const { draft, known } = edited ?? unedited ?? { draft: null, known: [] };
  // Hours that are typed back to what was found need no warning. After a lost answer they do,
  // since the clinic may have the other ones.
  useWarnWhileOpen(edited !== undefined && changesIn(edited.draft, edited.known) !== null);
  const [said, say] = useState<{ error: string } | "saved" | null>(null);
  const { busy, run } = useOneWrite();
  // Null once the dialog is off the page, which is how a late answer learns where its message can
  // be read.
  const frame = useRef<HTMLDivElement>(null);

  // Empty for the clinic, so that one sentence serves both: "Doctor: Dr. Ali — " goes before a
  // doctor's days.
  const whose = (doctor?: DoctorHours | null) =>
    doctor ? `${t.doctor}${inLanguage(doctor.nameEn, doctor.nameAr, isAr)} — ` : "";
  const wordsOf = (theirs: Theirs) =>
    "day" in theirs
      ? `${whose(theirs.doctor)}${t.days[theirs.day]}: ${theirs.hours ? t.span(theirs.hours) : t.closed}`
      : `${t.slotLength}: ${t.minutes(theirs.slotMinutes)}`;

  const saveAvailability = () =>
    run(async () => {
      // `aria-disabled` doesn't keep clicks away, so one can come before the hours are loaded.
      if (!draft) return;
      // Checked before the old message is cleared and before anything is sent. Closing at 08:00 on
      // a day that opens at 09:00 stops here, and the draft stays as typed.
      const wrong = findWrongDays(draft);
      if (wrong) {
        const { doctor, days } = wrong;
        say({ error: whose(doctor) + t.wrongOrder + days.map((key) => t.days[key]).join(t.comma) });
        return;
      }
      say(null);
      // Null if the draft differs from none of the known hours. Then nothing is written, but the
      // person still reads that it is saved.
      const changes = changesIn(draft, known);
      try {
        if (changes) setEdited(startFrom(await writeBookingAvailability(changes)));
      } catch (error) {
        const present = changedMeanwhile<BookingAvailability>(error);
        if (present) {
          const now = draftOf(present);
          // The merged draft keeps what was typed and takes over the colleague's other changes.
          // `theirs` lists where both changed the same, for the message.
          const { draft: next, theirs } = overtakenBy(now, draft, known);
          // What the clinic has now becomes the one known state. If a colleague closed Tuesday and
          // 13:00 was typed, the next save says that it saw Tuesday closed and may replace it.
          setEdited({ draft: next, known: [now] });
          const there = t.overtaken(theirs.map(wordsOf).join(t.comma));
          // "Save again" makes sense just while the dialog is there to do it in. Otherwise the
          // person is told what the clinic has.
          if (frame.current) say({ error: `${there} ${t.saveAgain}` });
          else showFailure(there);
          return;
        }
        // The clinic may have it all the same.
        setEdited({ draft, known: [...known, draft] });
        if (frame.current) say({ error: t.saveFailed });
        else showFailure(t.failedAfterClose);
        // Leaves before "saved" and `onSaved`, which are for answers that confirm the hours.
        return;
      }
      say("saved");
      // Skipped when nothing was written. It is called even if the dialog has gone, because the
      // closed dialog's save still runs to its end.
      if (changes) onSaved?.();
    });

  // `known` stays as it is, since an edit changes nothing about what the clinic may have. The
  // message goes, because "Saved" or a complaint about the order may no longer hold for the new
  // draft.
  const edit = (next: HoursDraft) => {
    setEdited({ draft: next, known });
    say(null);
  };

  // The save button is `aria-disabled` instead of `disabled`, so it keeps the focus while it
  // saves. The guards in `saveAvailability` and `run` do the blocking.
  const foot = (
    <div className={styles.foot}>
      {said === "saved" && (
        <p role="status" className={styles.saved} data-av-saved="">
          {t.saved}
        </p>
      )}
      {said && said !== "saved" && (
        <p role="alert" className={styles.error} data-av-error="">
          {said.error}
        </p>
      )}
      <button type="button" data-btn="back" onClick={onClose}>
        {t.close}
      </button>
      <button
        type="button"
        data-btn="solid"
        data-av-save=""
        aria-disabled={busy || !draft}
        onClick={saveAvailability}
      >
        {busy ? t.saving : t.save}
      </button>
    </div>
  );

  // A draft goes before a failure: once there are hours to edit, a read that fails doesn't take
  // them off the page.
  return (
    <Layer kind="dialog" onClose={onClose} data-availability-dialog="">
      <LayerFrame
        ref={frame}
        title={t.title}
        lede={t.lede}
        close={{ "aria-label": t.close, "data-first-focus": "" }}
        foot={foot}
      >
        {draft ? (
          // Disabled during a save, because the answer replaces what is edited.
          <fieldset className={styles.hours} disabled={busy}>
            <HoursFields draft={draft} onEdit={edit} onFold={() => say(null)} />
          </fieldset>
        ) : failure ? (
          <div role="alert" className={styles.waiting}>
            <p>{t.loadFailed}</p>
            <button type="button" data-btn="solid" onClick={retry}>
              {t.retry}
            </button>
          </div>
        ) : (
          <div className={styles.waiting}>
            <Spinner isAr={isAr} />
          </div>
        )}
      </LayerFrame>
    </Layer>
  );
}

type HoursFieldsProps = {
  draft: HoursDraft;
  onEdit: (next: HoursDraft) => void;
  onFold: () => void;
};

/**
 * Keeps no state. Each edit builds a whole new draft out of the current one and hands it up.
 */
function HoursFields({ draft, onEdit, onFold }: HoursFieldsProps) {
  const { isAr, lang } = useStaff();
  const t = COPY[lang];
  const { clinic, doctors, times } = draft;
  // Names the doctors who can be booked on that day outside the clinic's hours. With 09:00 to
  // 17:00 of her own, Dr. Sara is named when the clinic closes at 14:30, but not when it is open
  // from 08:00 to 20:00. Doctors who follow the clinic are left out, and without a name the result
  // is empty, which `DayRows` takes as no note.
  const whoIsOpen = (key: Weekday) =>
    doctors
      .filter(({ follows, days }) => {
        const own = follows ? null : days[key];
        return own && isOutside(own.open, own.close, clinic.days[key]);
      })
      .map(({ nameEn, nameAr }) => inLanguage(nameEn, nameAr, isAr))
      .join(t.comma);
  const editClinic = (change: Partial<ClinicHours>) => onEdit({ ...draft, clinic: { ...clinic, ...change } });
  // Finds the doctor by identity, so `edited` must be an object of this very draft. With a copy,
  // no doctor would match and the change would be lost.
  const editDoctor = (edited: DoctorHours, change: Partial<DoctorHours>) =>
    onEdit({
      ...draft,
      doctors: doctors.map((doctor) => (doctor === edited ? { ...doctor, ...change } : doctor)),
    });
  return (
    <>
      <section data-av-clinic="">
        <h3>{t.clinic}</h3>
        <p className={styles.hint}>{t.onSite}</p>
        <DayRows scope="clinic" week={clinic} times={times} whoIsOpen={whoIsOpen} onChange={editClinic} />
        <div className={styles.step}>
          <label htmlFor="av-step">{t.slotLength}</label>
          <select
            id="av-step"
            data-av-step=""
            data-field=""
            value={clinic.slotMinutes}
            onChange={(event) => editClinic({ slotMinutes: slotLength(Number(event.target.value)) ?? 15 })}
          >
            {SLOT_LENGTHS.map((minutes) => (
              <option key={minutes} value={minutes}>
                {t.minutes(minutes)}
              </option>
            ))}
          </select>
        </div>
      </section>
      <section data-av-dentists="">
        <h3>{t.doctors}</h3>
        {doctors.length === 0 && <p className={styles.none}>{t.noDoctors}</p>}
        <ul>
          {doctors.map((doctor) => (
            <DoctorRow
              key={doctor.teamId}
              doctor={doctor}
              times={times}
              onFold={onFold}
              onEdit={(change) => editDoctor(doctor, change)}
            />
          ))}
        </ul>
      </section>
    </>
  );
}
