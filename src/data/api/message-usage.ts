// The owner's report of the messages that patients got. No copy of it is kept on the device.
import type { UsagePeriod, WhatsAppUsage } from "../records/message-usage.ts";
import { readAnswer } from "../requests/api-fetch.ts";
import { staffFetch } from "../requests/staff-fetch.ts";

export async function readMessageUsage(period: UsagePeriod): Promise<WhatsAppUsage> {
  const path = `/api/staff/whatsapp/usage?period=${period}`;
  const response = await staffFetch(path, { cache: "no-store" });
  if (!response.ok) throw new Error(`/whatsapp/usage → ${response.status}`);
  const usage = await readAnswer<WhatsAppUsage | null>(response, path);
  if (!usage?.dentists) throw new Error("/whatsapp/usage → no report");
  return usage;
}
