// The requests behind the filters that a clinic has saved for its patient list, and behind their sections.
import { withClientRef } from "../offline/writes/client-refs.ts";
import type { FilterSection, PatientFilter } from "../records/patients.ts";
import type { Id } from "../records/session.ts";
import { apiFetch } from "../requests/api-fetch.ts";
import { withinTime } from "../requests/within-time.ts";

export type SavedFilters = {
  filters: PatientFilter[];
  sections: FilterSection[];
  /** The server keeps no sections yet: they are shown nowhere. */
  migrationPending: boolean;
};

/** What is left out stays as it is. */
export type FilterChanges = Partial<Omit<PatientFilter, "id" | "sortOrder">>;

export type ReorderFailure = { id: Id; reason: string };
export type ReorderResult = { ok: boolean; failed: ReorderFailure[] };

/** A section that has no key yet gets one from the server. */
export type EditedSection = Omit<FilterSection, "key"> & { key?: string };

const PATH = "/api/staff/patient-filters";
const SECTIONS_PATH = "/api/staff/patient-filter-sections";

/** Reads wait for changes, so none of them may hang for long. */
const LIMIT_MS = 20_000;

/** Over when every change that was sent from this page is. */
let changes: Promise<unknown> = Promise.resolve();
let lastOrder: Promise<unknown> = Promise.resolve();

/** Null when the server refused or gave no answer; empty when it agreed and nobody can read what it said. */
async function request<Answer>(method: string, path: string, body?: object): Promise<Partial<Answer> | null> {
  const init = body && { headers: { "content-type": "application/json" }, body: JSON.stringify(body) };
  const send = async () => {
    const response = await apiFetch(path, { method, cache: "no-store", ...init });
    return response.ok ? ((await response.json().catch(() => null)) ?? {}) : null;
  };
  return withinTime(send(), LIMIT_MS).catch(() => null);
}

function change<Answer>(sent: Promise<Answer>): Promise<Answer> {
  changes = Promise.all([changes, sent]);
  return sent;
}

/**
 * Shows every change that this page has asked for: what is read while one is under way may be older than what the
 * person sees. Fails when the server doesn't say which filters there are, which is not the same as none.
 */
export async function readPatientFilters(): Promise<SavedFilters> {
  let answer: Partial<SavedFilters> | null;
  let known: Promise<unknown>;
  do {
    known = changes;
    await known;
    answer = await request<SavedFilters>("GET", PATH);
  } while (known !== changes);
  if (!Array.isArray(answer?.filters)) throw new Error(`${PATH}: no filters in the answer`);
  const { filters, sections, migrationPending } = answer;
  // Sections that nobody knows must not be edited either: what is saved replaces them all.
  if (!Array.isArray(sections)) return { filters, sections: [], migrationPending: true };
  return { filters, sections, migrationPending: migrationPending === true };
}

type OneFilter = { filter: PatientFilter };
const filterIn = (answer: Partial<OneFilter> | null) => (answer?.filter?.id ? answer.filter : null);
const pathOf = (id: Id) => `${PATH}/${encodeURIComponent(id)}`;

/** Null when it failed, like that of the next one. */
export function createPatientFilter(
  filter: Omit<PatientFilter, "id" | "sortOrder">,
): Promise<PatientFilter | null> {
  const create = async (clientRef: string) =>
    filterIn(await change(request<OneFilter>("POST", PATH, { ...filter, clientRef })));
  // without an answer it may be there all the same
  return withClientRef(["patient filter", filter], create, (created) => (created ? undefined : null));
}

export const updatePatientFilter = async (id: Id, changed: FilterChanges): Promise<PatientFilter | null> =>
  filterIn(await change(request<OneFilter>("PATCH", pathOf(id), changed)));

export const removePatientFilter = async (id: Id): Promise<boolean> =>
  (await change(request("DELETE", pathOf(id)))) !== null;

/** Orders go out one after another, so that the last one stays. */
export async function reorderPatientFilters(order: Id[]): Promise<ReorderResult> {
  const sent = lastOrder.then(() => request<ReorderResult>("POST", `${PATH}/reorder`, { order }));
  lastOrder = sent;
  const answer = await change(sent);
  if (!answer) return { ok: false, failed: order.map((id) => ({ id, reason: "request_failed" })) };
  return { ok: answer.ok === true, failed: Array.isArray(answer.failed) ? answer.failed : [] };
}

/** Replaces them all. Null when it failed. */
export async function saveFilterSections(sections: EditedSection[]): Promise<FilterSection[] | null> {
  const answer = await change(request<{ sections: FilterSection[] }>("PUT", SECTIONS_PATH, { sections }));
  return Array.isArray(answer?.sections) ? answer.sections : null;
}
