// Searches for patients after a pause in typing. The first hit is the one that Enter takes.
import { useMemo } from "react";
import type { Patient } from "../../../data/records/patients.ts";
import { beginningFirst } from "../../../data/tables/search-text.ts";
import { useAfterPause } from "../../../kit/use-after-pause.ts";
import { keyOfRead, useRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const PAUSE_MS = 250;
const NOBODY: Patient[] = [];

type Search = {
  hits: Patient[];
  isSearching: boolean;
  /** Nobody knows whether there are hits. */
  hasFailed: boolean;
};

/** The earlier hits stay until the next search is answered. An empty text has no hits. */
export function usePatientSearch(text: string): Search {
  const { db } = useStaff();
  const query = text.trim();
  const asked = useAfterPause(query, PAUSE_MS);
  const {
    value,
    last = NOBODY,
    failure,
  } = useRead(asked ? keyOfRead("listPatients", asked) : "", async () =>
    asked ? db.listPatients(asked) : [],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: earlier hits don't move under a finger until the answer is there
  const hits = useMemo(() => beginningFirst(last, asked), [last]);
  const isSearching = asked !== query || value === undefined;
  return {
    hits,
    isSearching,
    hasFailed: asked === query && value === undefined && failure !== undefined,
  };
}
