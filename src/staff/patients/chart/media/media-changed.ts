// The album, the progress series and the patient's view show the same pictures. Whoever changes one tells the others.
import type { ProgressImage } from "../../../../data/records/media.ts";
import type { Id } from "../../../../data/records/session.ts";
import { changeAnswersTo, keyOfRead, reloadAnswersTo } from "../../../workspace/reads/use-read.ts";

/** The patient's first album, and its images in their order. */
export type ProgressSeries = { albumId: Id | null; images: ProgressImage[] };

/** The `question` of the read that has the series. */
export const seriesQuestion = (patientId: Id): string => `progressSeries|${patientId}`;

/**
 * To be called when the clinic has taken a change of this patient's media: what is on the screen is read again.
 * `inSeries` shows at once what the change does to the series.
 */
export function notifyMediaChanged(
  patientId: Id,
  inSeries?: (series: ProgressSeries) => ProgressSeries,
): void {
  reloadAnswersTo(keyOfRead("getMedia", patientId));
  reloadAnswersTo(keyOfRead("getProgressSeriesStatus", patientId));
  if (inSeries) changeAnswersTo(seriesQuestion(patientId), inSeries);
  else reloadAnswersTo(seriesQuestion(patientId));
  reloadAnswersTo(keyOfRead("getPatientView", patientId));
  reloadAnswersTo(keyOfRead("getPatientImagePreview", patientId));
}
