// What was reported as used and waits for the reception's decision.
import type { Id } from "../../../../data/records/session.ts";
import type {
  InventoryUsageDecision,
  InventoryUsageEvent,
  UsageAction,
} from "../../../../data/records/stock.ts";
import { newClientRef } from "../../../../data/requests/client-ref.ts";
import { isDevice } from "../../../../data/tables/stock-kinds.ts";
import { whyNotSaved } from "../../../workspace/form-reference.ts";
import { useClinicRead } from "../../../workspace/reads/use-read.ts";
import { useReloadOnceSent } from "../../../workspace/reads/use-reload-once-sent.ts";
import { useRowChanges } from "../../../workspace/reads/use-row-changes.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import type { Stock } from "../use-stock.ts";

const COPY = {
  en: {
    dismissed: "Dismissed",
    notDecided: "Couldn’t apply — try again",
    taken: "A colleague already handled it",
    done: "Done — the list shows what is left",
    device: (left: number) => `Usage confirmed — device, nothing deducted (${left} on hand)`,
    nothing: (left: number) => `Confirmed — nothing deducted (${left} left)`,
    deducted: (units: number, left: number) => `Deducted ${units} — ${left} left`,
    unlisted: "Confirmed — nothing deducted, because this material isn’t on the list",
  },
  ar: {
    dismissed: "تم التجاهل",
    notDecided: "تعذّر التنفيذ — أعد المحاولة",
    taken: "تمت معالجته من قبل زميل",
    done: "تمت المعالجة — الكمية المتبقية في القائمة",
    device: (left: number) => `تم تأكيد الاستخدام — جهاز، لا خصم (المتوفر ${left})`,
    nothing: (left: number) => `تم التأكيد — لم يُخصم شيء (المتبقي ${left})`,
    deducted: (units: number, left: number) => `تم الخصم: ${units} — المتبقي ${left}`,
    unlisted: "تم التأكيد — لم يُخصم شيء، لأن هذه المادة ليست في القائمة",
  },
};

/** The references of decisions that may be made already, so that whoever presses again isn't told of a colleague. */
const unanswered = new Map<Id, string>();

export type WaitingReports = ReturnType<typeof useWaitingReports>;

/**
 * Lists the pending reports and decides on them. What a decision leaves in stock is passed on to
 * the given stock, so that both lists agree.
 */
export function useWaitingReports(stock: Stock) {
  const { db, lang, showToast, showFailure } = useStaff();
  const read = useClinicRead("listInventoryUsage", "pending");
  const { rows: reports, change } = useRowChanges(read, () => db.listInventoryUsage("pending"));
  useReloadOnceSent(reports, read.reload);

  // Sends one decision, then works out from the row's outcome, the error and the answer what to
  // tell. The answer is kept in a variable of its own, since the row change gets only an empty
  // patch.
  async function decide(report: InventoryUsageEvent, action: UsageAction): Promise<void> {
    const copy = COPY[lang];
    const reference = unanswered.get(report.id) ?? newClientRef();
    // Stored before the request goes out, so that it is still there when no answer comes. It
    // belongs to the report and not to the action: confirming and then dismissing sends the same
    // reference twice.
    unanswered.set(report.id, reference);
    let decision: InventoryUsageDecision | undefined;
    const { outcome, error } = await change(report.id, null, async () => {
      decision = await db.decideInventoryUsage(report.id, action, reference);
      return {};
    });
    if (outcome === "ok") unanswered.delete(report.id);
    // Recognised by the exact text of the error. It is no failed save, so it passes the next check
    // and gets its own message.
    const isTaken = error instanceof Error && error.message === "already-handled";
    // Without an answer it may have been deducted all the same.
    if (!decision) void stock.read.reload();
    if (outcome !== "ok" && !isTaken) return showFailure(whyNotSaved(error, lang, copy.notDecided));
    // Only the list tells that it was decided.
    if (!decision) return isTaken ? showFailure(copy.taken) : showToast(copy.done);
    // What was decided the first time counts.
    const { applied, remaining, event } = decision;
    // Goes by the status in the answer and not by the pressed action, as the two can differ after
    // a repeated press.
    if (event.status === "dismissed") return showToast(copy.dismissed);
    const item = stock.items.find(({ id }) => id === event.itemId);
    // Null means that there is no quantity to show, while 0 is a real one and goes on below.
    if (remaining === null) {
      // A colleague may have removed it since this screen has read the list.
      if (item) void stock.read.reload();
      return showToast(copy.unlisted);
    }
    if (item) stock.showQuantity(item.id, remaining);
    // With 3 applied and 7 remaining it says "Deducted 3 — 7 left", and with 0 applied "nothing
    // deducted (7 left)". An item that this screen doesn't list takes the second branch too.
    if (item && isDevice(item)) showToast(copy.device(remaining));
    else showToast(applied === 0 ? copy.nothing(remaining) : copy.deducted(applied, remaining));
  }

  return {
    read,
    reports,
    decide,
    // Puts the report first and drops an older row with the same id, so showing B in the list A, B
    // gives B, A and no duplicate.
    show: (report: InventoryUsageEvent) =>
      read.change((reports) => [report, ...reports.filter(({ id }) => id !== report.id)]),
  };
}
