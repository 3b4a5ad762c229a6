// Everything that the chats screen reads. A message that was sent shows at once; no older answer removes it again.
import { useCallback, useEffect, useMemo, useRef } from "react";
import type { CommsMessage, PatientQuery } from "../../data/records/messages.ts";
import type { Patient } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { useClinicNotes } from "../staff-kit/notes/use-clinic-notes.ts";
import {
  changeAnswersTo,
  keyOfRead,
  type Read,
  useClinicRead,
  verdictOf,
} from "../workspace/reads/use-read.ts";
import { useReloadOnceSent } from "../workspace/reads/use-reload-once-sent.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { ON_THEIR_WAY } from "./patient-name.ts";
import { patientThreads, teamThreads } from "./threads.ts";
import { useOlderComms } from "./use-older-comms.ts";

export type Chats = ReturnType<typeof useChats>;

const NONE: never[] = [];

export function useChats() {
  const { isAr, t, session } = useStaff();
  const queries = useClinicRead("getAllPatientQueries");
  const patients = useClinicRead("listPatients", "");
  const comms = useClinicRead("getComms");
  const staff = useClinicRead("getStaff");
  /** Without one of these, conversations would be missing. Without the patients only names are, so nobody waits for them. */
  const needed = [queries, comms, staff];
  const allQueries = queries.value ?? NONE;
  const allPatients = patients.value ?? (patients.isLoading ? ON_THEIR_WAY : NONE);
  const [allComms, allStaff] = [comms.value ?? NONE, staff.value ?? NONE];
  const viewerId = session.clinician.id;

  const olderComms = useOlderComms(comms);
  useReloadOnceSent(allComms, comms.reload);

  const [reloadQueries, reloadComms, reloadStaff] = [queries.reload, comms.reload, staff.reload];
  /** Nothing tells this screen what others write, nor who has joined them. */
  const readNews = useCallback(() => {
    void reloadQueries();
    void reloadComms();
    void reloadStaff();
  }, [reloadQueries, reloadComms, reloadStaff]);

  const { notes } = useClinicNotes();
  const named = useMemo(
    () => [...allQueries, ...allComms, ...notes].flatMap(({ patientId }) => patientId ?? []),
    [allQueries, allComms, notes],
  );
  useNewNames(named, patients);

  const ofPatients = useMemo(() => patientThreads(allQueries, allPatients), [allQueries, allPatients]);
  const ofTeam = useMemo(
    () => teamThreads(allComms, allStaff, viewerId, t.chatAllStaff, isAr),
    [allComms, allStaff, viewerId, t, isAr],
  );

  // The answer to what was sent may come when the screen was left and opened again, so all reads are told.
  return {
    /** The newest questions, and the newest message of every patient who has asked something. */
    queries: allQueries,
    patients: allPatients,
    /** The newest first, with the older ones that somebody has read on to. */
    comms: olderComms.all,
    olderComms,
    staff: allStaff,
    patientThreads: ofPatients,
    teamThreads: ofTeam,
    /** Whether the conversations are known. What was read once stays when a later read fails. */
    verdict: verdictOf(
      needed.find(({ value, failure }) => value === undefined && failure !== undefined) ??
        needed.find(({ isLoading }) => isLoading) ??
        needed.find(({ signals }) => signals.servedFromCache) ??
        queries,
      1,
    ),
    /** Read again by themselves. What they have brought so far is shown, so somebody must be told when that fails. */
    news: [queries, comms],
    names: [patients, staff],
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

/** A clinic may have thousands of patients. They are read again only when somebody is named who wasn't among them. */
function useNewNames(ids: Id[], { value, signals, reload }: Read<Patient[]>): void {
  const asked = useRef(new Set<Id>());
  useEffect(() => {
    if (!value || signals.servedFromCache) return;
    const known = new Set(value.map(({ id }) => id));
    // Whoever is missing then has no file any more.
    const missing = ids.filter((id) => !known.has(id) && !asked.current.has(id));
    for (const id of missing) asked.current.add(id);
    if (missing.length > 0) void reload();
  }, [ids, value, signals, reload]);
}
