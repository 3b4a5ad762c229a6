// The clinic's saved filters and their sections, as one screen reads and changes them.
import type { FilterSection, PatientFilter } from "../../data/records/patients.ts";

export type ReorderFailure = { id: string; reason: string };

/** A section that has no key yet gets one from the server. */
export type EditedSection = Omit<FilterSection, "key"> & { key?: string };

export type PatientFilters = {
  status: "loading" | "ready" | "error";
  /** In their order; empty unless ready. */
  filters: PatientFilter[];
  sections: FilterSection[];
  /** The clinic has no sections yet: they are shown nowhere. */
  migrationPending: boolean;
  reload(): Promise<void>;
  create(label: string, keywords: string[], sectionKey: string | null): Promise<boolean>;
  update(id: string, changes: Partial<Omit<PatientFilter, "id" | "sortOrder">>): Promise<boolean>;
  remove(id: string): Promise<boolean>;
  reorder(ids: string[]): Promise<{ ok: boolean; failed: ReorderFailure[] }>;
  saveSections(sections: EditedSection[]): Promise<boolean>;
  reorderFailures: ReorderFailure[];
  clearReorderFailures(): void;
};

export function usePatientFilters(): PatientFilters {
  const no = async () => false;
  return {
    ...{ status: "loading", filters: [], sections: [], migrationPending: false, reorderFailures: [] },
    ...{ create: no, update: no, remove: no, saveSections: no },
    reload: async () => {},
    reorder: async () => ({ ok: false, failed: [] }),
    clearReorderFailures: () => {},
  };
}
