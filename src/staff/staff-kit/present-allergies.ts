// An allergy that a colleague has just recorded has to reach whoever prescribes. So the clinic is asked for it again while a
// patient's allergies are on the screen, and once more before a medicine is saved or a prescription printed.
import { useRef, useState } from "react";
import { isPendingId } from "../../data/offline/read-policy.ts";
import { copyTimeOf } from "../../data/offline/reads/copy-time.ts";
import type { Baseline, Patient } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { noteWork } from "../../data/requests/api-fetch.ts";
import { withinTime } from "../../data/requests/within-time.ts";
import { isSameText } from "../../data/seen.ts";
import { allergyStateOf } from "../../data/tables/allergies.ts";
import { fmtDateTimeInTz } from "../../data/tables/clinic-days.ts";
import { secondPressOver } from "../../kit/second-press.ts";
import { useVisibleInterval } from "../../kit/use-visible-interval.ts";
import { readAtClinic } from "../workspace/reads/read-at-clinic.ts";
import { keyOfRead, type Read } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { useClinicZone } from "../workspace/use-clinic-zone.ts";
import { useTellAbout } from "./sections/use-tell-about.ts";

const COPY = {
  en: {
    unseen: (allergy: string) =>
      `The file has an allergy that you may not have seen: “${allergy}”. Check the medicines, then press again.`,
    unanswered: "Couldn’t check for new allergies.",
    asOf: (time: string) => `Allergies as of ${time}`,
    unknown: "The patient’s allergies may have changed. Ask the patient.",
  },
  ar: {
    unseen: (allergy: string) =>
      `في ملف المريض حساسية ربما لم تطّلع عليها: «${allergy}». راجع الأدوية ثم اضغط مرة أخرى.`,
    unanswered: "تعذّر التحقق من وجود حساسية جديدة.",
    asOf: (time: string) => `الحساسية كما كانت مسجّلة في ${time}`,
    unknown: "ربما تغيّرت حساسية المريض. اسأله عنها.",
  },
};

const LOOK_MS = 30_000;
/** Nobody waits longer for a medicine to be saved. */
const PATIENCE_MS = 2_000;

/** For what shows a patient's allergies. */
export function useAllergyWatch(patientId: Id): void {
  const { db } = useStaff();
  // What shows them says when they can't be read.
  useVisibleInterval(() => void readAtClinic(db, "getBaseline", patientId).catch(() => {}), LOOK_MS);
}

/** `history`: what the person sees of the patient's history sheet. */
export function useAllergyCheck(
  patientId: Id,
  patient: Pick<Read<Patient>, "last">,
  history: Read<Baseline>,
) {
  const { db, lang } = useStaff();
  const { tellAbout } = useTellAbout(patient);
  const zone = useClinicZone();
  const copy = COPY[lang];
  /** The allergies that the last message told. */
  const told = useRef("");
  const onScreen = useRef(history);
  onScreen.current = history;
  const [oldWords, setOldWords] = useState("");

  /** `history` is what was on the screen at the press. */
  const seenBefore = () => [history.last?.drugAllergy ?? "", told.current];

  async function wordsOfAge(): Promise<string> {
    const time = await copyTimeOf("getBaseline", keyOfRead("getBaseline", patientId)).catch(() => null);
    return time === null ? copy.unknown : copy.asOf(fmtDateTimeInTz(time, zone));
  }

  /**
   * To be called before a medicine is saved or printed. When the clinic has an allergy that the person hasn't seen, it fails
   * with the words to tell, and the next press goes on. Without an answer it goes on, and says from when the allergies are.
   */
  async function check(): Promise<void> {
    // Of a patient whom only this device knows, the clinic has nothing newer.
    if (isPendingId(patientId)) return;
    const seen = seenBefore();
    const asked = readAtClinic(db, "getBaseline", patientId);
    const present = await noteWork(withinTime(asked, PATIENCE_MS)).catch(() => null);
    if (!present) {
      const words = await wordsOfAge();
      setOldWords(words);
      return tellAbout([], `${copy.unanswered} ${words}`);
    }
    setOldWords("");
    await tellUnseen(present, seen);
  }

  async function tellUnseen(present: Baseline | undefined, seen: string[]): Promise<void> {
    const allergy = (present?.drugAllergy ?? "").trim();
    if (allergyStateOf(allergy) !== "danger" || seen.some((text) => isSameText(text, allergy))) return;
    told.current = allergy;
    await secondPressOver();
    throw new Error("the person hasn't seen an allergy → 409", {
      cause: { messageEn: COPY.en.unseen(allergy), messageAr: COPY.ar.unseen(allergy) },
    });
  }

  return {
    check,
    /** After `check`, by the same press: fails in the same way when another allergy has come onto the screen since. */
    checkScreen: () => tellUnseen(onScreen.current.last, seenBefore()),
    /** From when the allergies are, if the clinic didn't answer the last check; else empty. */
    oldWords,
  };
}
