// Finds patients while somebody types. Only the answer to what stands in the field now is shown.
import { useEffect, useState } from "react";
import type { ClinicData } from "../../data/clinic-data/clinic-data.ts";
import type { Patient } from "../../data/records/patients.ts";

const PAUSE_MS = 250;

type Found = { hits: Patient[]; searching: boolean };

/** `onFound` hears of every answer. After a search that failed the earlier hits stay, until the text changes. */
export function usePatientSearch(db: ClinicData, text: string, active: boolean, onFound: () => void) {
  const [found, setFound] = useState<Found>({ hits: [], searching: false });
  const query = text.trim();

  // biome-ignore lint/correctness/useExhaustiveDependencies: who hears of it changes nothing in the search
  useEffect(() => {
    if (!active) return;
    if (!query) return setFound({ hits: [], searching: false });
    setFound(({ hits }) => ({ hits, searching: true }));
    let isAsked = true;
    const timer = setTimeout(async () => {
      const hits = await db.listPatients(query).catch(() => null);
      if (!isAsked || !hits) return;
      setFound({ hits, searching: false });
      onFound();
    }, PAUSE_MS);
    return () => {
      isAsked = false;
      clearTimeout(timer);
    };
  }, [db, query, active]);

  return { ...found, forget: () => setFound({ hits: [], searching: false }) };
}
