// Switches examinations of the open chart on, repeats them for a later visit, and removes them.
import {
  addSectionVisit,
  removeSection,
  switchSectionOn,
} from "../../../../data/clinic-data/specialty-changes.ts";
import type { Baseline } from "../../../../data/records/patients.ts";
import { noteWork } from "../../../../data/requests/api-fetch.ts";
import { withinTime } from "../../../../data/requests/within-time.ts";
import { touches } from "../../../../kit/touches.ts";
import { useIsHere } from "../../../../kit/use-is-here.ts";
import { readAtClinic } from "../../../workspace/reads/read-at-clinic.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import { useChart } from "../chart-context.tsx";
import { pageNoOf } from "../visits/visit-pages.ts";

const COPY = {
  en: { filled: "A colleague has written in this section, so it stays." },
  ar: { filled: "كتب أحد زملائك في هذا القسم، لذلك لم تتم إزالته." },
};

/** Nobody waits longer for an answer that the new section can do without. */
const PATIENCE_MS = 2_000;

/** `onReveal` opens the card of the section that was added, unless somebody has gone on to something else. */
export function useSectionChanges(onReveal: (key: string) => void) {
  const isHere = useIsHere();
  const { db, lang, showToast } = useStaff();
  const { patientId, records } = useChart();
  const { baseline, visits } = records;
  const { busy, save } = useGuardedWrite();
  const sheet = { db, known: baseline.last ?? { patientId } };

  const write = (change: () => Promise<Baseline>) =>
    save(async () => {
      const { specialty, specialtyOn } = await change();
      baseline.change((known) => ({ ...known, specialty, specialtyOn }));
    });

  function reveal(instId: string, touchedBefore: number): void {
    if (isHere.current && touches() === touchedBefore) onReveal(`sp:${instId}`);
  }

  /** Reception may have opened today's visit after the chart was read, so the clinic is asked. Undefined if nobody knows. */
  async function newestVisitNo(): Promise<number | undefined> {
    const asked = readAtClinic(db, "getVisits", patientId);
    const present = await noteWork(withinTime(asked, PATIENCE_MS)).catch(() => null);
    const known = present ?? visits.last;
    // The section itself stands for the first visit.
    return known && Math.max(2, pageNoOf(0, known));
  }

  return {
    busy,

    async switchOn(section: string): Promise<void> {
      const before = touches();
      if (await write(() => switchSectionOn(sheet, section))) reveal(section, before);
    },

    async repeat(section: string): Promise<void> {
      const before = touches();
      let added = "";
      const isSaved = await write(async () => {
        const { instance, saved } = await addSectionVisit(sheet, section, await newestVisitNo());
        added = instance;
        return saved;
      });
      if (isSaved) reveal(added, before);
    },

    /** A later visit in which a colleague has written meanwhile stays. */
    async remove(instId: string): Promise<void> {
      let isGone = false;
      const isSaved = await write(async () => {
        const { saved, isRemoved } = await removeSection(sheet, instId);
        isGone = isRemoved;
        return saved;
      });
      if (isSaved && !isGone) showToast(COPY[lang].filled);
    },
  };
}
