// Requests for the filters that a clinic has saved for its patient list, and for their sections.
import type { ClientRef } from "../api/clinic/method.ts";
import type { FilterSection, PatientFilter } from "../records/patients.ts";
import type { Id } from "../records/session.ts";
import { ApiNetworkError } from "../requests/api-fetch.ts";
import { isGone } from "../requests/request-errors.ts";
import { staffRequest } from "../requests/staff-requests.ts";
import { withinTime } from "../requests/within-time.ts";

export type SavedFilters = {
  filters: PatientFilter[];
  sections: FilterSection[];
  /** The server cannot store sections yet, so none are shown. */
  migrationPending: boolean;
};

export type NewFilter = Omit<PatientFilter, "id" | "sortOrder"> & ClientRef;
/** What is left out stays as it is. */
export type FilterChanges = Partial<Omit<PatientFilter, "id" | "sortOrder">>;

export type ReorderFailure = { id: Id; reason: string };
export type ReorderResult = { ok: boolean; failed: ReorderFailure[] };

/** A section that has no key yet gets one from the server. */
export type EditedSection = Omit<FilterSection, "key"> & { key?: string };

const PATH = "/patient-filters";
const SECTIONS_PATH = "/patient-filter-sections";

/** Reads wait for changes that are still running, so no change may hang for long. */
const LIMIT_MS = 20_000;

/** Settles when every change that this page has sent has settled. */
let changes: Promise<unknown> = Promise.resolve();
let lastOrder: Promise<unknown> = Promise.resolve();

/** Throws when the server refuses. An empty object when it agreed but its answer cannot be read. */
async function ask<Answer>(method: string, path: string, body?: object): Promise<Partial<Answer>> {
  const init = { method, body: JSON.stringify(body) };
  const sent = staffRequest<Partial<Answer>>(path, init).catch((error) => {
    if (error instanceof SyntaxError) return {};
    throw error;
  });
  return withinTime(sent, LIMIT_MS, () => new ApiNetworkError(path, false, "no answer in time"));
}

/** Null when it failed. */
const request = <Answer>(...args: Parameters<typeof ask>) => ask<Answer>(...args).catch(() => null);

function change<Answer>(sent: Promise<Answer>): Promise<Answer> {
  changes = Promise.allSettled([changes, sent]);
  return sent;
}

/**
 * Waits for the changes that this page has sent, and reads again when another was sent meanwhile, so that no answer
 * lacks what the person has just changed. Throws when the answer has no list of filters: there may still be some.
 */
export async function readPatientFilters(): Promise<SavedFilters> {
  let answer: Partial<SavedFilters> | null = null;
  let known: Promise<unknown>;
  do {
    known = changes;
    await known;
    if (known === changes) answer = await ask<SavedFilters>("GET", PATH);
  } while (known !== changes);
  if (!Array.isArray(answer?.filters)) throw new Error(`${PATH}: no filters in the answer`);
  const { filters, sections, migrationPending } = answer;
  // Without the present sections none can be edited, because saving replaces all of them.
  if (!Array.isArray(sections)) return { filters, sections: [], migrationPending: true };
  return { filters, sections, migrationPending: migrationPending === true };
}

const pathOf = (id: Id) => `${PATH}/${encodeURIComponent(id)}`;

async function save(method: string, path: string, fields: object): Promise<PatientFilter> {
  const { filter } = await change(ask<{ filter: PatientFilter }>(method, path, fields));
  if (!filter?.id) throw new Error(`${path}: no filter in the answer`);
  return filter;
}

/** Like the update, it fails when the filter may not have been saved. */
export const createPatientFilter = (filter: NewFilter): Promise<PatientFilter> => save("POST", PATH, filter);

export const updatePatientFilter = (id: Id, changes: FilterChanges): Promise<PatientFilter> =>
  save("PATCH", pathOf(id), changes);

/** Answers whether the filter is gone, also when a colleague was quicker. */
export const removePatientFilter = (id: Id): Promise<boolean> =>
  change(ask("DELETE", pathOf(id)).then(() => true, isGone));

/** Sends one order after another, so that the last one wins. */
export async function reorderPatientFilters(order: Id[]): Promise<ReorderResult> {
  const sent = lastOrder.then(() => request<ReorderResult>("POST", `${PATH}/reorder`, { order }));
  lastOrder = sent;
  const answer = await change(sent);
  if (!answer) return { ok: false, failed: order.map((id) => ({ id, reason: "request_failed" })) };
  return { ok: answer.ok === true, failed: Array.isArray(answer.failed) ? answer.failed : [] };
}

/** Replaces them all. Fails when they may not have been saved. */
export async function saveFilterSections(sections: EditedSection[]): Promise<FilterSection[]> {
  const answer = await change(ask<{ sections: FilterSection[] }>("PUT", SECTIONS_PATH, { sections }));
  if (!Array.isArray(answer.sections)) throw new Error(`${SECTIONS_PATH}: no sections in the answer`);
  return answer.sections;
}
