/*
 * Lays an edit over a kept regimen while the write waits. `changes` alters the copies, and
 * `answer` then reads the result back through `shown`, so the merge is written once.
 */
import type { ClientRef } from "../../../api/clinic/method.ts";
import type { Regimen } from "../../../records/chart.ts";
import type { Id } from "../../../records/session.ts";
import { sinceAfter } from "../../../tables/regimens-taken-since.ts";
import { asTaken, changedRecord } from "./copies.ts";
import type { Shown, WriteContext } from "./entry.ts";
import { text } from "./values.ts";

type PatchArgs = [id: Id, fields?: Partial<Regimen> & ClientRef];

export const patchRegimen = {
  refAt: 1,

  label: ([id, fields]: PatchArgs) =>
    `Rx edit · ${text(fields?.drugName).slice(0, 60) || text(id).slice(0, 12)}`,

  changes([id, { clientRef: _ref, ...fields } = {}]: PatchArgs, context: WriteContext) {
    const { at } = context;
    // `id` comes after the fields, so an edit can't change it. `sinceAfter` needs the regimen as
    // it was before the edit, so it gets `regimen` and not the merged record.
    const patched = (regimen: Regimen): Regimen => ({
      ...{ ...regimen, ...fields, id },
      updatedAt: at,
      since: sinceAfter(regimen, fields, at),
    });
    return [changedRecord<Regimen>("getRegimens", id, (regimen) => asTaken(patched(regimen), context))];
  },

  // Null when no copy has the regimen: an edit alone can't make a whole one.
  answer: async ([id]: PatchArgs, _context: WriteContext, shown: Shown) =>
    (await shown.record<Regimen>("getRegimens", id)) ?? null,
};
