// Gives a booking the patient's file that staff have chosen.
import type { Patient } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { statusOf } from "../../data/requests/request-errors.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { type PrescriptionTarget, useBoard } from "./board.ts";
import { isSavedByNow } from "./use-booking-writes.ts";

const COPY = {
  en: {
    created: "File created and linked",
    sexLost: "File created and linked, but its sex wasn’t saved — correct it in the patient’s file",
    linked: (name: string) => `Linked to the file of ${name}`,
    hasOtherFile: "Not linked — a colleague has linked another file in the meantime",
  },
  ar: {
    created: "تم إنشاء الملف وربطه",
    sexLost: "تم إنشاء الملف وربطه، لكن لم يُحفظ الجنس — صحّحه في ملف المريض",
    linked: (name: string) => `تم الربط بملف ${name}`,
    hasOtherFile: "لم يُربط — ربط أحد زملائك ملفاً آخر في هذه الأثناء",
  },
};

/** One of the files that there are, or the sex for a new one. */
export type FileChoice = { patientId: Id } | Pick<Patient, "sex">;

export function useLinkFile() {
  const { db, lang, isAr, t, showToast, showFailure } = useStaff();
  const { relist } = useBoard();
  const copy = COPY[lang];

  /**
   * Links the chosen one of the files with the booking's phone. Otherwise the clinic makes a new one, unless one of them has
   * this name. Null when it failed.
   */
  return async function linkChartFromBooking(
    target: PrescriptionTarget,
    files: Patient[],
    choice: FileChoice,
  ): Promise<{ id: Id; fullName: string } | null> {
    if (!(await isSavedByNow(target.reservationId))) return null;
    try {
      const { patient } = await db.linkChart(
        target.reservationId,
        "patientId" in choice ? choice : undefined,
      );
      const known = files.find(({ id }) => id === patient.id);
      // The clinic takes the booking's.
      const isOther = !known && "sex" in choice && choice.sex !== target.sex;
      const isSexLost = isOther && !(await db.updatePatient(patient.id, choice).catch(() => null));
      const fullName = known ? inLanguage(known.fullName, known.fullNameAr, isAr) : patient.fullName;
      const made = target.hasArrived ? t.linkChartDone : copy.created;
      if (isSexLost) showFailure(copy.sexLost);
      else showToast(known ? copy.linked(fullName) : made);
      return { id: patient.id, fullName };
    } catch (error) {
      const { reason } = ((error as Error | undefined)?.cause ?? {}) as Record<string, string>;
      if (reason === "has_other_file") showFailure(copy.hasOtherFile);
      else showFailure(statusOf(error) === 409 ? t.linkChartNoPhone : t.linkChartFailed);
      return null;
    } finally {
      // Also after a failure: a colleague may have linked it, or only the answer was lost.
      void relist();
    }
  };
}
