// Switches examinations of the open chart on, repeats them for a later visit, and removes them.
import {
  addSectionVisit,
  removeSection,
  switchSectionOn,
} from "../../../../data/clinic-data/specialty-changes.ts";
import type { Baseline } from "../../../../data/records/patients.ts";
import { touches } from "../../../../kit/touches.ts";
import { useIsHere } from "../../../../kit/use-is-here.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import { useChart } from "../chart-context.tsx";

const COPY = {
  en: { filled: "A colleague has written in this section, so it stays." },
  ar: { filled: "كتب أحد زملائك في هذا القسم، لذلك لم تتم إزالته." },
};

/** `onReveal` opens the card of the section that was added, unless somebody has gone on to something else. */
export function useSectionChanges(onReveal: (key: string) => void) {
  const isHere = useIsHere();
  const { db, lang, showToast } = useStaff();
  const { patientId, records } = useChart();
  const { baseline } = records;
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
        const { instance, saved } = await addSectionVisit(sheet, section);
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
