// A father books in his portal for his son. Where the patient's words may name somebody else, staff say whose the booking is
// before anybody looks for a file: in the father's they would read that there are no allergies.
import type { FormEvent, KeyboardEvent } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { openedIntoView } from "../../../kit/into-view.ts";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { isWritten, useDraft } from "../../workspace/drafts.tsx";
import { useIsOnline } from "../../workspace/reads/use-sync-status.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { restNew } from "./FileOffer.tsx";
import type { KnownFile } from "./use-link-file.ts";
import styles from "./WhoseBooking.module.css";

const COPY = {
  en: {
    question: "Who is this booking for?",
    self: { male: "himself", female: "herself" },
    other: "Somebody else",
    name: "The patient’s full name",
  },
  ar: {
    question: "لمن هذا الحجز؟",
    self: { male: "نفسه", female: "نفسها" },
    other: "شخص آخر",
    name: "اسم المريض الكامل",
  },
};

type WhoseBookingProps = {
  booking: Reservation;
  /** It is for whoever booked it, and this is their file. */
  onSelf: (file: KnownFile, button: HTMLElement) => Promise<unknown>;
  /** Answers whether the name was saved. */
  onOther: (name: string, form: HTMLElement) => Promise<boolean>;
};

/** Another button stood there when it was pressed, perhaps twice. */
const opened = (form: Element | null) => {
  openedIntoView(form);
  restNew(form);
};

export function WhoseBooking({ booking, onSelf, onOther }: WhoseBookingProps) {
  const { lang, isAr, t } = useStaff();
  const copy = COPY[lang];
  const { name: fullName, nameAr: fullNameAr, sex, perhapsOf } = booking;
  const isOnline = useIsOnline();
  const { busy, run } = useOneWrite();
  /** Null while the form for it is closed. */
  const [name, setName] = useDraft<string | null>("name", null, (typed) => isWritten(typed ?? ""));
  const other = useFocusBack(name !== null);
  const close = () => setName(null);
  const save = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    const form = event.currentTarget;
    if (name && isWritten(name)) void run(async () => (await onOther(name.trim(), form)) && close());
  };
  const closeByKey = (event: KeyboardEvent) => {
    if (event.key !== "Escape" || event.nativeEvent.isComposing) return;
    // A dialog around it stays open.
    event.preventDefault();
    if (!busy) close();
  };
  // Without the clinic nothing can be linked. What is typed stays.
  if (!isOnline) return null;
  return (
    <fieldset ref={openedIntoView} className={styles.question} data-role="whose-booking" data-kept-clear="">
      <legend>{copy.question}</legend>
      {name === null ? (
        <div ref={restNew} className={styles.answers}>
          <button
            type="button"
            data-btn="card"
            disabled={busy}
            onClick={({ currentTarget }) =>
              void run(
                async () => perhapsOf && onSelf({ id: perhapsOf, fullName, fullNameAr }, currentTarget),
              )
            }
            data-whose="self"
          >
            <bdi {...AUTO_DIR}>{inLanguage(fullName, fullNameAr, isAr) || t.rbUnnamed}</bdi> {copy.self[sex]}
          </button>
          <button
            ref={other}
            type="button"
            data-btn="card"
            disabled={busy}
            onClick={() => setName("")}
            data-whose="other"
          >
            {copy.other}
          </button>
        </div>
      ) : (
        <form ref={opened} className={styles.form} onSubmit={save}>
          <input
            {...AUTO_DIR}
            // biome-ignore lint/a11y/noAutofocus: the person has just pressed the button that asks for it
            autoFocus
            data-field=""
            aria-label={copy.name}
            placeholder={copy.name}
            autoComplete="off"
            readOnly={busy}
            value={name}
            onChange={({ target }) => setName(target.value)}
            onKeyDown={closeByKey}
          />
          <button type="submit" data-btn="solid" disabled={busy || !isWritten(name)}>
            {t.save}
          </button>
          <button type="button" data-btn="back" disabled={busy} onClick={close}>
            {t.cancel}
          </button>
        </form>
      )}
    </fieldset>
  );
}
