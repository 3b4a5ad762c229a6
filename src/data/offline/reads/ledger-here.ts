// A patient's ledger with the charges that wait on this device.
import type { Id } from "../../records/session.ts";
import { LEDGER_GROUP, PATIENT_READS } from "../read-policy.ts";
import { type OfflineScope, workingScope } from "../scope.ts";
import { ledgerWith } from "../writes/policy/charges.ts";
import { type Answer, askServer } from "./ask-server.ts";
import { moneyHere, withMoney } from "./money-here.ts";

export async function askLedger(patientId: Id, fetch: () => Promise<unknown>): Promise<Answer<unknown>> {
  const scope = workingScope();
  const place = { group: LEDGER_GROUP, key: PATIENT_READS.getMx(patientId) };
  // Without a scope there is no queue to look into, so the answer goes out as it came.
  if (!scope) return askServer(place, fetch);
  const ask = () => askServer(place, fetch);
  // `ask` may run more than once, as withMoney starts over when what waits has changed meanwhile
  // in a way that shows. Payments are left out here, as a ledger takes charges.
  const { told, shown } = await withMoney(scope, ask, ({ value }, { charges }) => ledgerWith(value, charges));
  return { ...told, value: shown };
}

export const ledgerHere = async (scope: OfflineScope, copy: unknown): Promise<unknown> =>
  ledgerWith(copy, (await moneyHere(scope)).charges);
