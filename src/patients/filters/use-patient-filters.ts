// The clinic's saved filters and their sections, as one screen reads and changes them.
import { type Dispatch, type SetStateAction, useEffect, useState } from "react";
import {
  createPatientFilter,
  type EditedSection,
  type FilterChanges,
  type ReorderFailure,
  type ReorderResult,
  readPatientFilters,
  removePatientFilter,
  reorderPatientFilters,
  type SavedFilters,
  saveFilterSections,
  updatePatientFilter,
} from "../../data/clinic-data/patient-filters.ts";
import type { PatientFilter } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { newestAnswer } from "../../kit/newest-answer.ts";
import { dropFilterChips, putFilterChips, takeFilterChips } from "../list-cache.ts";
import { useKept } from "../use-kept.ts";

/** The filters in their order; none unless ready. */
export type ShownFilters = SavedFilters & { status: "loading" | "ready" | "error" };

export type PatientFilters = ShownFilters & {
  reload(): Promise<void>;
  /** Like the other changes it answers whether it was saved. */
  create(label: string, keywords: string[], sectionKey: string | null): Promise<boolean>;
  update(id: Id, changes: FilterChanges): Promise<boolean>;
  remove(id: Id): Promise<boolean>;
  /** Takes all ids in the order that is wanted. */
  reorder(ids: Id[]): Promise<ReorderResult>;
  saveSections(sections: EditedSection[]): Promise<boolean>;
  reorderFailures: ReorderFailure[];
  clearReorderFailures(): void;
};

const NOTHING: SavedFilters = { filters: [], sections: [], migrationPending: false };

/**
 * `toSorted` leaves the given array alone, as state must not be changed in place. Filters with
 * equal `sortOrder` keep their order.
 */
const inOrder = (filters: PatientFilter[]) => filters.toSorted((a, b) => a.sortOrder - b.sortOrder);
const ready = (saved: SavedFilters): ShownFilters => ({
  ...saved,
  filters: inOrder(saved.filters),
  status: "ready",
});

/**
 * Holds the state, while `filterActions` holds the requests and writes their results through the
 * two setters.
 */
export function usePatientFilters(): PatientFilters {
  const kept = useKept(takeFilterChips);
  // With kept filters the screen is ready at once. It still loads on opening, and shows the kept
  // ones meanwhile.
  const [shown, setShown] = useState<ShownFilters>(() =>
    kept ? ready(kept) : { ...NOTHING, status: "loading" },
  );
  const [reorderFailures, setReorderFailures] = useState<ReorderFailure[]>([]);
  // Made once for each screen, so that `isOpen` and `orders` last from render to render and the
  // effect below doesn't run again.
  const [actions] = useState(() => filterActions(setShown, setReorderFailures));

  // An effect, because it ends with the screen: what comes later is kept for nobody.
  useEffect(() => {
    const { status, ...saved } = shown;
    if (status === "ready") putFilterChips(saved);
  }, [shown]);
  // Must stay after the effect above: on opening, that one puts the kept filters back, and the
  // load then drops them.
  useEffect(() => actions.open(), [actions]);

  return { ...shown, ...actions, reorderFailures, clearReorderFailures: () => setReorderFailures([]) };
}

function filterActions(
  setShown: Dispatch<SetStateAction<ShownFilters>>,
  setReorderFailures: (failures: ReorderFailure[]) => void,
) {
  const askForNewest = newestAnswer();
  let isOpen = false;
  let orders = 0;

  // Unless the list is ready there is nothing to apply a change to, and it is left as it is.
  // `ready` sorts again after each change.
  const change = (changed: (filters: PatientFilter[]) => PatientFilter[]) =>
    setShown((now) => (now.status === "ready" ? ready({ ...now, filters: changed(now.filters) }) : now));

  async function reload(): Promise<void> {
    // A change may finish after the screen has closed, and would otherwise start a load that
    // nobody sees.
    if (!isOpen) return;
    // If the load fails, the next screen doesn't begin with the old list. If it succeeds, the
    // effect on `shown` keeps the new one.
    dropFilterChips();
    // A list that is ready stays visible while it is read again.
    setShown((now) => (now.status === "ready" ? now : { ...now, status: "loading" }));
    try {
      const answer = await askForNewest("", readPatientFilters);
      // Without an answer, what is shown stays as it is.
      if (answer) setShown(ready(answer.value));
    } catch {
      setShown((now) => ({ ...now, filters: [], status: "error" }));
    }
  }

  return {
    /** Loads, as long as the screen is there. */
    open() {
      // Set here and not where it is declared, so that the same actions work again if the effect
      // is run a second time.
      isOpen = true;
      void reload();
      return () => {
        isOpen = false;
      };
    },

    reload,

    async create(label: string, keywords: string[], sectionKey: string | null): Promise<boolean> {
      const created = await createPatientFilter({ label, keywords, sectionKey });
      // A filter with the same id is replaced, not doubled. Its place comes from its `sortOrder`,
      // not from being added last.
      if (created) change((filters) => [...filters.filter(({ id }) => id !== created.id), created]);
      return created !== null;
    },

    async update(id: Id, changes: FilterChanges): Promise<boolean> {
      const updated = await updatePatientFilter(id, changes);
      // What the server answers is shown, not the changes that were sent.
      if (updated) change((filters) => filters.map((filter) => (filter.id === id ? updated : filter)));
      return updated !== null;
    },

    async remove(id: Id): Promise<boolean> {
      const isRemoved = await removePatientFilter(id);
      if (isRemoved) change((filters) => filters.filter((filter) => filter.id !== id));
      return isRemoved;
    },

    async reorder(ids: Id[]): Promise<ReorderResult> {
      // Of two quick orders the first gets 1 and the second 2. When the first is answered, 1 < 2
      // tells that it has been overtaken.
      const turn = ++orders;
      // Shown before it is saved, with places counted from 0: b, a gives b 0 and a 1. A filter
      // whose id is left out disappears from the list, and an unknown id is skipped.
      change((filters) =>
        ids.flatMap((id, sortOrder) => {
          const filter = filters.find((one) => one.id === id);
          return filter ? { ...filter, sortOrder } : [];
        }),
      );
      const result = await reorderPatientFilters(ids);
      // A newer order is on its way, and says all that the person wants.
      if (turn < orders) return result;
      // Also clears the failures of an earlier order when this one has none.
      setReorderFailures(result.failed);
      // The wanted order is on the screen already, so only a new load can show what was really
      // saved.
      if (result.failed.length > 0) await reload();
      return result;
    },

    async saveSections(edited: EditedSection[]): Promise<boolean> {
      const sections = await saveFilterSections(edited);
      if (!sections) return false;
      // The sections show at once; the filters follow with the load. If that load fails, the
      // answer is still true, because the sections were saved.
      setShown((now) => ({ ...now, sections }));
      await reload();
      return true;
    },
  };
}
