// Searches for patients after a pause in typing.
import type { Patient } from "../../../data/records/patients.ts";
import { useAfterPause } from "../../../kit/use-after-pause.ts";
import { keyOfRead, useRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const PAUSE_MS = 250;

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
    last = [],
    failure,
  } = useRead(asked ? keyOfRead("listPatients", asked) : "", async () =>
    asked ? db.listPatients(asked) : [],
  );
  const isSearching = asked !== query || value === undefined;
  return {
    hits: last,
    isSearching,
    hasFailed: asked === query && value === undefined && failure !== undefined,
  };
}
