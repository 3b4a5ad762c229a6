// Says that a visit stays in the first patient's file when its booking has got another one. Whoever came would otherwise owe
// nothing, and the first patient everything.
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Id } from "../../../data/records/session.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { namesOnFile } from "../../../data/tables/name-on-file.ts";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const COPY = {
  en: {
    stays: (done: string, name: string) =>
      `${done}. What was written and billed in this visit stays in the file of ${name}.`,
    first: "the first patient",
    open: "Open that file",
  },
  ar: {
    stays: (done: string, name: string) => `${done}. يبقى ما كُتب في هذه الزيارة وفاتورتها في ملف ${name}.`,
    first: "المريض السابق",
    open: "فتح ذلك الملف",
  },
};

/**
 * `done` says what was saved, such as "Details updated", and `before` is the booking as it was. The message stays until somebody
 * closes it.
 */
export function useTellLeft(): (done: string, before: Reservation, staysIn: Id) => void {
  const { lang, isAr, showToast, closeToastAbout } = useStaff();
  const router = useShellRouter();
  const copy = COPY[lang];
  return (done, before, staysIn) => {
    const { fileName, fileNameAr } = namesOnFile(before);
    const name = before.patientId === staysIn ? inLanguage(fileName, fileNameAr, isAr) : copy.first;
    const run = () => router.push(`/app/profiles/${staysIn}`);
    // A message that offers to hand the visit over would now reach the booking's new visit, and not this one.
    closeToastAbout(before.id);
    showToast(copy.stays(done, name), { label: copy.open, run, waits: true });
  };
}
