// Everything that the chats screen reads. A message that was sent shows at once; no older answer removes it again.
import { useCallback, useEffect, useMemo } from "react";
import type { CommsMessage, PatientQuery } from "../data/records/messages.ts";
import type { Id } from "../data/records/session.ts";
import { onReturn } from "../kit/on-return.ts";
import { changeAnswersTo, keyOfRead, useClinicRead, verdictOf } from "../workspace/reads/use-read.ts";
import { useReloadOnceSent } from "../workspace/reads/use-reload-once-sent.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { patientThreads, teamThreads } from "./threads.ts";

export type Chats = ReturnType<typeof useChats>;

const NONE: never[] = [];

export function useChats() {
  const { isAr, t, session } = useStaff();
  const queries = useClinicRead("getAllPatientQueries");
  const patients = useClinicRead("listPatients", "");
  const comms = useClinicRead("getComms");
  const staff = useClinicRead("getStaff");
  /** Without one of these, conversations would be missing. Without the patients only names are. */
  const needed = [queries, comms, staff];
  const [allQueries, allPatients] = [queries.value ?? NONE, patients.value ?? NONE];
  const [allComms, allStaff] = [comms.value ?? NONE, staff.value ?? NONE];
  const viewerId = session.clinician.id;

  useReloadOnceSent(allComms, comms.reload);

  const [reloadQueries, reloadComms] = [queries.reload, comms.reload];
  /** Nothing tells this screen what others write. */
  const readNews = useCallback(() => {
    void reloadQueries();
    void reloadComms();
  }, [reloadQueries, reloadComms]);
  // An alert about a new message leads back to this screen as it was left.
  useEffect(() => onReturn(readNews), [readNews]);

  const ofPatients = useMemo(() => patientThreads(allQueries, allPatients), [allQueries, allPatients]);
  const ofTeam = useMemo(
    () => teamThreads(allComms, allStaff, viewerId, t.chatAllStaff, isAr),
    [allComms, allStaff, viewerId, t, isAr],
  );

  // The answer to what was sent may come when the screen was left and opened again, so all reads are told.
  return {
    queries: allQueries,
    patients: allPatients,
    /** The newest first. */
    comms: allComms,
    staff: allStaff,
    patientThreads: ofPatients,
    teamThreads: ofTeam,
    /** Whether the conversations are known. What was read once stays when a later read fails. */
    verdict: verdictOf(
      needed.find(({ value, failure }) => value === undefined && failure !== undefined) ??
        [...needed, patients].find(({ isLoading }) => isLoading) ??
        needed.find(({ signals }) => signals.servedFromCache) ??
        queries,
      1,
    ),
    readNews,
    retry: () => {
      for (const read of [...needed, patients]) if (read.failure !== undefined) read.retry();
    },
    /** Shows an answer to a patient that the clinic has saved. It answers what its writer had seen, up to `seenId`. */
    addAnswer: (answer: PatientQuery, seenId: Id | "") =>
      changeAnswersTo<PatientQuery[]>(keyOfRead("getAllPatientQueries"), (known) => {
        const seen = known.findIndex(({ id }) => id === seenId);
        return [
          ...known.map((query, place) =>
            place <= seen && query.patientId === answer.patientId && query.status === "open"
              ? { ...query, status: "answered" as const }
              : query,
          ),
          ...(known.some(({ id }) => id === answer.id) ? [] : [answer]),
        ];
      }),
    /** Shows a message that is saved, or that waits on this device. */
    addMessage: (message: CommsMessage) =>
      changeAnswersTo<CommsMessage[]>(keyOfRead("getComms"), (known) => [
        message,
        ...known.filter(({ id }) => id !== message.id),
      ]),
  };
}
