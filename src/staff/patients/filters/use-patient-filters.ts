// The clinic's saved filters and their sections, as one screen reads and changes them.
import { useEffect, useRef, useState } from "react";
import {
  createPatientFilter,
  type EditedSection,
  type FilterChanges,
  type NewFilter,
  type ReorderFailure,
  type ReorderResult,
  readPatientFilters,
  removePatientFilter,
  reorderPatientFilters,
  type SavedFilters,
  saveFilterSections,
  updatePatientFilter,
} from "../../../data/clinic-data/patient-filters.ts";
import { isServerRefusal } from "../../../data/offline/reads/read-signals.ts";
import type { FilterSection, PatientFilter } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { isGone } from "../../../data/requests/request-errors.ts";
import { inOrder } from "../../staff-kit/order/places.ts";
import { useRead } from "../../workspace/reads/use-read.ts";
import { useKept } from "../../workspace/use-kept.ts";
import { dropFilterChips, putFilterChips, takeFilterChips } from "../list-cache.ts";
import { mergeSections } from "./merge-sections.ts";

/** The filters in their order. There are none unless the status is ready. */
export type ShownFilters = SavedFilters & { status: "loading" | "ready" | "error" };

export type PatientFilters = ShownFilters & {
  reload(): void;
  /** Fails when the filter may not have been saved. So do the other two that save. */
  create(filter: NewFilter): Promise<PatientFilter>;
  update(id: Id, changes: FilterChanges): Promise<PatientFilter>;
  /** Takes the sections that the person began with, and what they made of them. */
  saveSections(before: FilterSection[], edited: EditedSection[]): Promise<FilterSection[]>;
  /** Answers whether it is gone. */
  remove(id: Id): Promise<boolean>;
  /** Takes the ids of all filters in their new order. */
  reorder(ids: Id[]): Promise<ReorderResult>;
  reorderFailures: ReorderFailure[];
  clearReorderFailures(): void;
};

const QUESTION = "patient filters";
const NOTHING: SavedFilters = { filters: [], sections: [], migrationPending: false };

export function usePatientFilters(): PatientFilters {
  const kept = useKept(takeFilterChips);
  const read = useRead(QUESTION, readPatientFilters, kept && { question: QUESTION, value: kept });
  const [reorderFailures, setReorderFailures] = useState<ReorderFailure[]>([]);
  const orders = useRef(0);
  const { value } = read;

  useEffect(() => {
    if (isServerRefusal(read.failure)) dropFilterChips();
    else if (value) putFilterChips(value);
  }, [value, read.failure]);

  const change = (changed: (filters: PatientFilter[]) => PatientFilter[]) =>
    read.change((saved) => ({ ...saved, filters: changed(saved.filters) }));
  const drop = (id: Id) => change((filters) => filters.filter((filter) => filter.id !== id));

  return {
    ...(value ?? NOTHING),
    filters: inOrder((value ?? NOTHING).filters),
    status: value ? "ready" : read.isLoading ? "loading" : "error",
    reload: read.retry,

    async create(filter) {
      const created = await createPatientFilter(filter).catch((error) => {
        // Without an answer it may be there all the same.
        void read.reload();
        throw error;
      });
      change((filters) => [...filters.filter(({ id }) => id !== created.id), created]);
      return created;
    },

    async update(id, changes) {
      const updated = await updatePatientFilter(id, changes).catch((error) => {
        if (isGone(error)) drop(id);
        throw error;
      });
      change((filters) => filters.map((filter) => (filter.id === id ? updated : filter)));
      return updated;
    },

    async saveSections(before, edited) {
      const now = await readPatientFilters();
      if (now.migrationPending) throw new Error("the server can't store sections yet → 409");
      const sections = await saveFilterSections(mergeSections(before, edited, now.sections));
      read.change((saved) => ({ ...saved, sections }));
      return sections;
    },

    async remove(id) {
      const isRemoved = await removePatientFilter(id);
      if (isRemoved) drop(id);
      // Without an answer it may be gone all the same.
      else void read.reload();
      return isRemoved;
    },

    async reorder(ids) {
      const turn = ++orders.current;
      const saving = reorderPatientFilters(ids);
      // `change` also reads again. That read waits for the order to be saved, and shows the old order if that failed.
      change((filters) =>
        ids.flatMap((id, sortOrder) =>
          filters.filter((one) => one.id === id).map((one) => ({ ...one, sortOrder })),
        ),
      );
      const result = await saving;
      // If a newer order is being saved, only its result matters.
      if (turn === orders.current) setReorderFailures(result.failed);
      return result;
    },

    reorderFailures,
    clearReorderFailures: () => setReorderFailures([]),
  };
}
