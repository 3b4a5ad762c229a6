// Gives a booking the patient's file that staff have chosen, or a new one.
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { statusOf } from "../../../data/requests/request-errors.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { namesOnFile } from "../../../data/tables/name-on-file.ts";
import { haveSameName } from "../../../data/tables/names-agree.ts";
import { isArrivedStatus } from "../../../data/tables/reservation-status.ts";
import { reloadFilesWithPhone } from "../../workspace/reads/use-files-with-phone.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useTellLeft } from "./use-tell-left.ts";

const COPY = {
  en: {
    created: "File created and linked",
    linked: (name: string) => `Linked to the file of ${name}`,
    notLinked: "The file wasn’t linked — try again",
    hasOtherFile: "Not linked — a colleague has linked another file in the meantime",
    isForOther: "Not linked — a colleague has entered another person for this booking in the meantime",
    isKnown: "Not created — there is a file with this phone number by now",
  },
  ar: {
    created: "تم إنشاء الملف وربطه",
    linked: (name: string) => `تم الربط بملف ${name}`,
    notLinked: "لم يُربط الملف — أعد المحاولة",
    hasOtherFile: "لم يُربط — ربط أحد زملائك ملفاً آخر في هذه الأثناء",
    isForOther: "لم يُربط — سجّل أحد زملائك الحجز باسم شخص آخر في هذه الأثناء",
    isKnown: "لم يُنشأ الملف — صار هناك ملف بهذا الرقم",
  },
};

export type KnownFile = Pick<Patient, "id" | "fullName" | "fullNameAr">;

/** Staff have chosen the file, so its row no longer asks whose the booking is, nor offers to let go of the file. */
const IS_CERTAIN = { perhapsOf: null, foundFileAge: null, foundFileSince: null };

/** One of the clinic's files, or the sex for a new one. `isFirst`: it is only made while no other has the phone number. */
export type FileChoice = KnownFile | (Pick<Patient, "sex"> & { isFirst?: true });

export type LinkedFile = Pick<Patient, "id" | "fullName">;

/** The list in which the booking is shown. */
export type Bookings = {
  /** Shows what the clinic has saved of a booking. */
  show: (id: Id, saved: Partial<Reservation>) => unknown;
  reload: () => Promise<unknown>;
};

/** Needs a network and never waits on this device. The function answers null when it failed. */
export function useLinkFile({ show, reload }: Bookings) {
  const { db, t, lang, isAr, showToast, showFailure } = useStaff();
  const tellLeft = useTellLeft();
  const copy = COPY[lang];

  /** `instead`: the file that stood there when the choice began. */
  return async (booking: Reservation, choice: FileChoice, instead: Id | null): Promise<LinkedFile | null> => {
    const { id } = booking;
    const known = "id" in choice ? choice : null;
    const chosen = "id" in choice ? { patientId: choice.id } : { isNew: true as const, ...choice };
    const findLinked = async (error: unknown): ReturnType<typeof db.linkChart> => {
      // Perhaps only the answer was lost.
      const now = await db.getReservation(id).catch(() => null);
      const isDone = now?.patientId && (known ? now.patientId === known.id : now.patientId !== instead);
      if (!isDone) throw error;
      const { fileName, fileNameAr } = namesOnFile(now);
      const patient = { id: now.patientId as Id, fullName: inLanguage(fileName, fileNameAr, isAr) };
      // Changes nothing, but the clinic says again what stays in the first file.
      const again = { patientId: patient.id, instead: patient.id };
      return db.linkChart(id, again).catch(() => ({ patient }));
    };
    try {
      if (booking.perhapsOf) {
        const now = await db.getReservation(id);
        const isAnswered = now && !now.perhapsOf && now.patientId !== known?.id;
        if (isAnswered) {
          showFailure(copy.isForOther);
          await reload();
          return null;
        }
      }
      const { patient, visitStaysIn } = await db.linkChart(id, { ...chosen, instead }).catch(findLinked);
      const file = known ?? { ...patient, fullNameAr: "" };
      const names = { fileName: file.fullName, fileNameAr: file.fullNameAr };
      show(id, { patientId: file.id, ...names, ...IS_CERTAIN });
      // A colleague may have chosen one before the new one was made.
      const isNew = !known && haveSameName([booking.name, booking.nameAr], [file.fullName]);
      const created = isArrivedStatus(booking.status) ? t.linkChartDone : copy.created;
      const fullName = inLanguage(file.fullName, file.fullNameAr, isAr);
      const done = isNew ? created : copy.linked(fullName);
      if (visitStaysIn) tellLeft(done, booking, visitStaysIn);
      else showToast(done);
      // Others of the family may have their bookings on the screen.
      if (isNew) reloadFilesWithPhone(booking.mobilePhone);
      return { id: file.id, fullName };
    } catch (error) {
      const { reason } = ((error as Error | undefined)?.cause ?? {}) as Record<string, string>;
      const isTaken = reason === "has_other_file";
      if (isTaken) showFailure(copy.hasOtherFile);
      else if (reason === "duplicate_phone") {
        showFailure(copy.isKnown);
        reloadFilesWithPhone(booking.mobilePhone);
      } else if (statusOf(error) === 409) showFailure(t.linkChartNoPhone);
      else showFailure(known ? copy.notLinked : t.linkChartFailed);
      const isReadAgain = reload();
      // Until the screen shows what the colleague has chosen, nothing is offered again.
      if (isTaken) await isReadAgain;
      return null;
    }
  };
}
