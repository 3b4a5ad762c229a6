// The lines of a patient's ledger by visit, and their sums.
import type { MxByVisit } from "../../data/api/clinic/chart.ts";
import type { MxItem } from "../../data/records/billing.ts";
import type { Visit } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { inDinars } from "../../data/tables/money.ts";

type Lines = MxByVisit[Id];

const LISTS = { procedure: "procedures", drug: "drugs" } as const;

export const linesOf = (mx: MxByVisit, visitId: Id, kind: MxItem["kind"]): MxItem[] =>
  mx[visitId]?.[LISTS[kind]] ?? [];

/** The treatments, then the drugs. */
export const allLinesOf = (mx: MxByVisit, visitId: Id): MxItem[] => [
  ...linesOf(mx, visitId, "procedure"),
  ...linesOf(mx, visitId, "drug"),
];

/** In whole dinars, as on the invoice. */
export const totalIqdOf = (mx: MxByVisit, visitId: Id): number =>
  allLinesOf(mx, visitId).reduce((sum, { cost }) => sum + inDinars(cost), 0);

/** The same in thousands of dinars. */
export const sumOf = (mx: MxByVisit, visitId: Id): number => totalIqdOf(mx, visitId) / 1000;

export const grandTotal = (mx: MxByVisit, visits: Visit[]): number =>
  visits.reduce((sum, { id }) => sum + sumOf(mx, id), 0);

/** A reading of the ledger may have brought the new line already. */
export function withLine(mx: MxByVisit, line: MxItem): MxByVisit {
  const lines = linesOf(mx, line.visitId, line.kind).filter(({ id }) => id !== line.id);
  const visit: Lines = { procedures: [], drugs: [], ...mx[line.visitId] };
  return { ...mx, [line.visitId]: { ...visit, [LISTS[line.kind]]: [...lines, line] } };
}

/** Null from `change` removes the line. */
export function withChange(mx: MxByVisit, id: Id, change: (line: MxItem) => MxItem | null): MxByVisit {
  const changed = (lines: MxItem[] = []) =>
    lines.flatMap((line) => (line.id === id ? (change(line) ?? []) : line));
  return Object.fromEntries(
    Object.entries(mx).map(([visitId, { procedures, drugs }]) => [
      visitId,
      { procedures: changed(procedures), drugs: changed(drugs) },
    ]),
  );
}
