// The album, the progress series and the patient's view show the same pictures. Whoever changes one tells the others.
import type { Id } from "../../../data/records/session.ts";
import { keyOfRead, reloadAnswersTo } from "../../../workspace/reads/use-read.ts";

/** The question of the read that has the series' album and its images. */
export const seriesQuestion = (patientId: Id): string => `progressSeries|${patientId}`;

/** To be called when the clinic has taken a change of this patient's media: what is on the screen is read again. */
export function notifyMediaChanged(patientId: Id): void {
  reloadAnswersTo(keyOfRead("getMedia", patientId));
  reloadAnswersTo(keyOfRead("getProgressSeriesStatus", patientId));
  reloadAnswersTo(seriesQuestion(patientId));
  reloadAnswersTo(keyOfRead("getPatientView", patientId));
}
