// Leads to a booking by the code that the patient was given, on whatever day it is.
import { type FormEvent, useState } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import { bookingRefIn } from "../../../data/tables/booking-ref.ts";
import { latinDigits } from "../../../data/tables/latin-digits.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { dayKeyOf } from "../../staff-kit/board/days.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import styles from "./CodeSearch.module.css";

const COPY = {
  en: {
    hint: "Booking code BK-…",
    label: "Search by booking code",
    go: "Go",
    none: (code: string) => `No booking with code ${code}`,
    failed: "Could not search — check the connection and try again",
  },
  ar: {
    hint: "رمز الحجز \u2066BK-…\u2069",
    label: "ابحث برمز الحجز",
    go: "انتقال",
    // The two escapes isolate the code as left-to-right text, so its letters, hyphen and digits
    // keep their order within the Arabic sentence.
    none: (code: string) => `لا يوجد حجز بالرمز \u2066${code}\u2069`,
    failed: "تعذّر البحث — تحقّق من الاتصال وأعد المحاولة",
  },
};

/** `rows`: the bookings that are here already. */
export function CodeSearch({ rows }: { rows: Reservation[] }) {
  const { db, lang, showFailure, closeFailure } = useStaff();
  const { zone, reveal } = useBoard();
  const [text, setText] = useState("");
  const { busy, run } = useOneWrite();
  const copy = COPY[lang];

  // Looks among the rows at hand first and asks the database only if none matches. Either way the
  // booking found goes to `reveal`.
  async function find(): Promise<void> {
    // Spaces inside the code go as well as those around it: "bk-12 3" becomes "BK-123".
    const code = latinDigits(text).replace(/\s/g, "").toUpperCase();
    // A field with nothing but spaces starts no search, and a message from before stays.
    if (!code) return;
    // Closed before the search, or the last failure could be taken for the answer to this code.
    closeFailure();
    const ref = bookingRefIn(code);
    const here = rows.find(({ bookingRef }) => bookingRef === ref);
    try {
      // An empty list has no first entry, so `found` is undefined and the message names the code
      // as it was cleaned up.
      const found = here ?? (await db.findByBookingRef(ref))[0];
      // The day goes along because the booking may lie on another one than the board shows. It
      // depends on the board's time zone.
      if (found) reveal(found.id, dayKeyOf(found, zone));
      else showFailure(copy.none(code));
    } catch {
      // A search that failed says nothing about whether the booking exists, so it has words of its
      // own.
      showFailure(copy.failed);
    }
  }

  const submit = (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    void run(find);
  };
  return (
    <form className={styles.search} data-role="res-ref-search" onSubmit={submit}>
      <input
        type="search"
        data-field=""
        data-role="res-ref-input"
        aria-label={copy.label}
        placeholder={copy.hint}
        autoComplete="off"
        autoCapitalize="characters"
        spellCheck={false}
        enterKeyHint="search"
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <button type="submit" data-btn="back" data-role="res-ref-go" disabled={busy}>
        {copy.go}
      </button>
    </form>
  );
}
