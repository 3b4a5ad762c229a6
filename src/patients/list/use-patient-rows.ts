// Reads the patients that the list asks for. Only the answer to what is asked now counts. A copy that this device has is
// shown at once, and the fresh list when it comes.
import { startTransition, useEffect, useRef, useState } from "react";
import type { PatientSelection } from "../../data/api/clinic/patients.ts";
import { READ_POLICY } from "../../data/offline/read-policy.ts";
import {
  isOfflineReadFailure,
  isServerRefusal,
  NO_READ_SIGNALS,
  type ReadSignals,
  sampleReadSignals,
} from "../../data/offline/reads/read-signals.ts";
import type { Patient } from "../../data/records/patients.ts";
import { useRevalidated } from "../../workspace/reads/use-revalidated.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { PatientListSnapshot } from "../list-cache.ts";

export type Question = [search: string, selection?: PatientSelection];

/** One question, until the next is asked. */
type Turn = {
  question: Question;
  /** The clinic has refused the dates; it is asked for the patients of all days. */
  isWithoutDates: boolean;
  isOver: boolean;
};

type Answer = {
  rows: Patient[];
  isLoaded: boolean;
  failure: unknown;
  signals: ReadSignals;
  /** The dates that were asked for could not be heeded. */
  isWithoutDates: boolean;
  /** What was asked; null when that isn't known. */
  key: string | null;
};

type Reading = {
  /** Rows from before, which stand until the first answer. */
  restored: Pick<PatientListSnapshot, "rows" | "rowsKey"> | null;
  /** Null while it isn't known yet what to ask; what is shown stays. */
  question: Question | null;
  /** The answer to another question takes the place of what was shown. */
  onOthers: () => void;
};

const keyOf = (question: Question): string => READ_POLICY.listPatients?.(...question) ?? "";

function withoutDates([search, selection = {}]: Question): Question | null {
  const { from, to, ...others } = selection;
  if (!from && !to) return null;
  return Object.keys(others).length > 0 ? [search, others] : [search];
}

export function usePatientRows({ restored, question, onOthers }: Reading) {
  const { db } = useStaff();
  const [answer, setAnswer] = useState<Answer>({
    rows: restored?.rows ?? [],
    isLoaded: restored !== null,
    failure: null,
    signals: NO_READ_SIGNALS,
    isWithoutDates: false,
    key: restored?.rowsKey ?? null,
  });
  const [tries, setTries] = useState(0);
  const turn = useRef<Turn>(null);
  const key = question && keyOf(question);
  const isBehind = answer.key !== null && key !== null && answer.key !== key;

  const read = useRevalidated(
    (fresh) => turn.current !== null && fresh === keyOf(turn.current.question),
    (_, rows) => show({ rows: rows as Patient[], isLoaded: true, failure: null, signals: NO_READ_SIGNALS }),
    undefined,
    (_, error) => {
      if (turn.current) void settle(turn.current, Promise.reject(error), () => NO_READ_SIGNALS);
    },
  );

  // A long list must not hold up somebody who types on.
  const show = (news: Partial<Answer>) => startTransition(() => setAnswer((last) => ({ ...last, ...news })));

  const ask = ({ question }: Turn) => read(() => db.listPatients(...question));

  async function settle(turn: Turn, reading: Promise<Patient[]>, signals: () => ReadSignals): Promise<void> {
    let rows: Patient[] = [];
    let failure: unknown = null;
    try {
      rows = await reading;
    } catch (error) {
      failure = error || new Error("unknown");
    }
    if (turn.isOver) return;
    const wider = isServerRefusal(failure) && withoutDates(turn.question);
    if (wider) {
      Object.assign(turn, { question: wider, isWithoutDates: true });
      return settle(turn, ask(turn), signals);
    }
    const isWithoutDates = turn.isWithoutDates && !failure;
    startTransition(() => {
      show({ rows, isLoaded: true, failure, signals: signals(), isWithoutDates, key });
      if (isBehind) onOthers();
    });
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key tells one question from another
  useEffect(() => {
    if (!question) return;
    const now: Turn = { question, isWithoutDates: false, isOver: false };
    turn.current = now;
    const signals = sampleReadSignals();
    void settle(now, ask(now), signals);
    return () => {
      now.isOver = true;
    };
  }, [db, key, tries]);

  const readAgain = () => setTries(tries + 1);
  return {
    ...answer,
    /** The rows still answer an earlier question. */
    isBehind,
    /** The network has not given the answer itself, and nobody is asking it. */
    isOwed: !isBehind && (answer.signals.servedFromCache || isOfflineReadFailure(answer.failure)),
    readAgain,
    retry: () => {
      setAnswer((last) => ({ ...last, isLoaded: false, failure: null, signals: NO_READ_SIGNALS }));
      readAgain();
    },
  };
}
