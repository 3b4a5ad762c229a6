// The lines of a patient's ledger by visit, and their sums.
import type { MxByVisit } from "../../../data/api/clinic/chart.ts";
import type { MxItem } from "../../../data/records/billing.ts";
import type { Visit } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { inDinars } from "../../../data/tables/money.ts";

const LISTS = { procedure: "procedures", drug: "drugs" } as const;

export const linesOf = (mx: MxByVisit, visitId: Id, kind: MxItem["kind"]): MxItem[] =>
  mx[visitId]?.[LISTS[kind]] ?? [];

/** The treatments, then the drugs. */
export const allLinesOf = (mx: MxByVisit, visitId: Id): MxItem[] => [
  ...linesOf(mx, visitId, "procedure"),
  ...linesOf(mx, visitId, "drug"),
];

export const isDrug = (mx: MxByVisit | undefined, id: Id): boolean =>
  Object.values(mx ?? {}).some(({ drugs }) => drugs.some((item) => item.id === id));

/** In whole dinars, as on the invoice. */
export const totalIqdOf = (mx: MxByVisit, visitId: Id): number =>
  allLinesOf(mx, visitId).reduce((sum, { cost }) => sum + inDinars(cost), 0);

/** The same in thousands of dinars. */
export const sumOf = (mx: MxByVisit, visitId: Id): number => totalIqdOf(mx, visitId) / 1000;

export const grandTotal = (mx: MxByVisit, visits: Visit[]): number =>
  visits.reduce((sum, { id }) => sum + sumOf(mx, id), 0);
