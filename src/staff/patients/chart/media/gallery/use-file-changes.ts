// What staff change of a stored file, apart from its caption.
import type { ProgressSeriesStatus } from "../../../../../data/api/clinic/media.ts";
import type { MediaItem } from "../../../../../data/records/media.ts";
import { whyNotDeleted } from "../../../../staff-kit/ledger/why-not-deleted.ts";
import { changeAnswersTo, keyOfRead } from "../../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../../workspace/use-guarded-write.ts";
import { notifyMediaChanged } from "../media-changed.ts";
import { writeNewest } from "./newest-write.ts";
import { showMediaChange } from "./show-media-change.ts";

export function useFileChanges({ id, patientId, sharedToPatient }: MediaItem) {
  const { db, lang } = useStaff();
  const { busy, save } = useGuardedWrite();

  /** After a failure the files are read again: perhaps the clinic has made the change, and only its answer is lost. */
  async function act(...given: Parameters<typeof save>): Promise<void> {
    if (!(await save(...given))) notifyMediaChanged(patientId);
  }

  return {
    busy,
    share: () =>
      act(async () => {
        const saved = await db.updateMedia(id, { sharedToPatient: !sharedToPatient });
        showMediaChange(patientId, id, { sharedToPatient: saved.sharedToPatient });
      }),
    addToSeries: () =>
      act(async () => {
        await db.addProgressSeriesImage(id, patientId);
        changeAnswersTo(keyOfRead("getProgressSeriesStatus", patientId), (series: ProgressSeriesStatus) => ({
          ...series,
          promotedMediaIds: [...new Set([...series.promotedMediaIds, id])],
        }));
        notifyMediaChanged(patientId);
      }),
    remove: () =>
      act(
        async () => {
          // A caption that is being written arrives first, and those that wait are dropped.
          await writeNewest(id, async () => {});
          await db.removeMedia(id);
          changeAnswersTo(keyOfRead("getMedia", patientId), (files: MediaItem[]) =>
            files.filter((file) => file.id !== id),
          );
          notifyMediaChanged(patientId);
        },
        (error) => whyNotDeleted(error, lang),
      ),
  };
}
