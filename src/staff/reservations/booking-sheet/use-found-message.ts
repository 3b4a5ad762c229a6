// Whoever typed a known patient's name and phone learns in whose file the clinic has put the booking. It may be a namesake's.
import type { Reservation } from "../../../data/records/bookings.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { namesOnFile } from "../../../data/tables/name-on-file.ts";
import { ANOTHER_PERSON, OUT_OF_FILE, useFoundFile } from "../../staff-kit/booking-file/use-found-file.ts";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const COPY = {
  en: {
    inFile: (booked: string, name: string, whose: string) => `${booked} in the file of ${name} · ${whose}`,
    failed: "Not saved — the booking is still in that file",
  },
  ar: {
    inFile: (booked: string, name: string, whose: string) => `${booked} في ملف ${name} · ${whose}`,
    failed: "لم يُحفظ — ما زال الحجز في ذلك الملف",
  },
};

/** `onChanged` gets the booking once it is out of that file. The function answers null where the clinic has found none. */
export function useFoundMessage(onChanged: (booking: Reservation) => void) {
  const { db, lang, isAr, showToast, showFailure } = useStaff();
  const copy = COPY[lang];
  const findingOf = useFoundFile();

  async function letGo({ id, name }: Reservation): Promise<void> {
    try {
      onChanged(await db.updateReservation(id, { name, isSamePatient: false }));
      showToast(OUT_OF_FILE[lang]);
    } catch (error) {
      showFailure(whyNotSaved(error, lang, copy.failed));
    }
  }

  return (done: string, booked: Reservation) => {
    const whose = findingOf(booked);
    if (!whose) return null;
    const { fileName, fileNameAr } = namesOnFile(booked);
    const text = copy.inFile(done, inLanguage(fileName, fileNameAr, isAr), whose);
    return { text, action: { label: ANOTHER_PERSON[lang], run: () => void letGo(booked) } };
  };
}
