import type { MxItem } from "../../../records/billing.ts";
import type { Id } from "../../../records/session.ts";
import { changeAll, findInCopies } from "./copies.ts";
import type { WriteContext } from "./entry.ts";
import { listOf, number, text } from "./values.ts";

/** A patient's ledger by visit. Every visit has an entry, also without items. */
type Ledger = Record<Id, { procedures: MxItem[]; drugs: MxItem[] }>;

type ItemFields = Partial<Pick<MxItem, "name" | "cost">>;
type AddArgs = [visitId: Id, kind: MxItem["kind"], fields?: ItemFields];
type UpdateArgs = [itemId: Id, fields?: ItemFields];
type RemoveArgs = [itemId: Id];

export const addMxItem = {
  newRecordAt: 2,

  label: ([, , fields]: AddArgs) => `Mx · ${text(fields?.name).slice(0, 60)}`,

  async prepare([visitId, kind, fields]: AddArgs, { scope, newId }: WriteContext) {
    const item: MxItem = {
      id: newId,
      visitId: text(visitId),
      kind: kind === "drug" ? "drug" : "procedure",
      name: text(fields?.name),
      cost: number(fields?.cost),
    };
    const list = item.kind === "drug" ? "drugs" : "procedures";
    return {
      result: item,
      change: () =>
        changeAll(scope, "getMx", (value) => {
          const ledger = value as Ledger | null;
          const visit = ledger?.[visitId];
          return visit
            ? { ...ledger, [visitId]: { ...visit, [list]: [...listOf(visit[list]), item] } }
            : value;
        }),
    };
  },

  listedIn: ["getMx"] as const,
  realIdOf: (item: MxItem | null) => item?.id ?? null,
};

export const updateMxItem = {
  changesAt: 1,

  label: ([itemId, fields]: UpdateArgs) =>
    `Mx edit · ${text(fields?.name).slice(0, 60) || text(itemId).slice(0, 12)}`,

  async prepare([itemId, fields]: UpdateArgs, { scope }: WriteContext) {
    const edit = (item: MxItem): MxItem => ({ ...item, ...fields, id: itemId });
    const kept = await findInCopies(scope, "getMx", (ledger) =>
      itemsOf(ledger).find((item) => item.id === itemId),
    );
    const { name, cost } = fields ?? {};
    return {
      result: kept
        ? edit(kept)
        : { id: itemId, visitId: "", kind: "procedure", name: text(name), cost: number(cost) },
      change: () =>
        changeItems(scope, itemId, (items) => items.map((item) => (item.id === itemId ? edit(item) : item))),
    };
  },
};

export const removeMxItem = {
  isRemoval: true,

  label: ([itemId]: RemoveArgs) => `Mx remove · ${text(itemId).slice(0, 12)}`,

  async prepare([itemId]: RemoveArgs, { scope }: WriteContext) {
    return {
      result: undefined,
      change: () => changeItems(scope, itemId, (items) => items.filter((item) => item.id !== itemId)),
    };
  },
};

const itemsOf = (ledger: unknown) =>
  Object.values((ledger ?? {}) as Ledger).flatMap((visit) => [
    ...listOf<MxItem>(visit.procedures),
    ...listOf<MxItem>(visit.drugs),
  ]);

/** An item does not name its patient, so every ledger on the device is searched. */
const changeItems = (scope: WriteContext["scope"], itemId: Id, change: (items: MxItem[]) => MxItem[]) =>
  changeAll(scope, "getMx", (ledger) => {
    if (!itemsOf(ledger).some((item) => item.id === itemId)) return ledger;
    return Object.fromEntries(
      Object.entries(ledger as Ledger).map(([visitId, visit]) => [
        visitId,
        { ...visit, procedures: change(listOf(visit.procedures)), drugs: change(listOf(visit.drugs)) },
      ]),
    );
  });
