import type { ClientRef } from "../../../api/clinic/method.ts";
import type { Regimen } from "../../../records/chart.ts";
import type { Id } from "../../../records/session.ts";
import { changeRecord, findRecord } from "./copies.ts";
import type { WriteContext } from "./entry.ts";
import { text } from "./values.ts";

type PatchArgs = [id: Id, fields?: Partial<Regimen> & ClientRef];

export const patchRegimen = {
  refAt: 1,

  label: ([id, fields]: PatchArgs) =>
    `Rx edit · ${text(fields?.drugName).slice(0, 60) || text(id).slice(0, 12)}`,

  async prepare([id, { clientRef: _ref, ...fields } = {}]: PatchArgs, { scope }: WriteContext) {
    const updatedAt = new Date().toISOString();
    const edit = (regimen: Regimen): Regimen => ({ ...regimen, ...fields, id, updatedAt });
    const kept = await findRecord<Regimen>(scope, "getRegimens", id);
    return {
      result: kept ? edit(kept) : null,
      change: () => changeRecord(scope, "getRegimens", id, edit),
    };
  },
};
