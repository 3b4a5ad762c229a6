// The clinic's head on printed papers. The device keeps a copy, so that papers have it without a network too.
import { checkPerson } from "../offline/check-person.ts";
import { PRINT_HEADER_GROUP } from "../offline/read-policy.ts";
import { readThroughOp } from "../offline/reads/read-through.ts";
import { changeCopy } from "../offline/writes/taken-writes.ts";
import type { PrintHeader, PrintHeaderForm } from "../records/billing.ts";
import { staffRequest, staffRequestDeduped } from "../requests/staff-requests.ts";

const PATH = "/rx-brand";

export const fetchPrintHeader = (): Promise<PrintHeader> =>
  readThroughOp(PRINT_HEADER_GROUP, PRINT_HEADER_GROUP, () => staffRequestDeduped<PrintHeader>(PATH));

/**
 * Only the clinic's owner and its content admins may; others get 403. The clinic stores all fields at once, so the others
 * are read first: a colleague may just have changed them.
 */
export async function savePrintHeader(changes: Partial<PrintHeaderForm>): Promise<PrintHeader> {
  const check = checkPerson();
  const { logoMediaId, city, cityAr, ...stored } = await staffRequest<PrintHeader>(PATH);
  check(PATH);
  const saved = await staffRequest<PrintHeader>(PATH, {
    method: "PATCH",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ ...stored, ...changes }),
  });
  await changeCopy<PrintHeader>(PRINT_HEADER_GROUP, () => saved);
  return saved;
}
