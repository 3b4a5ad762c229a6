// What the sync chip and the notices below the header say.
import type { StoreBlock } from "../../../data/offline/sync-status.ts";
import { counted } from "../../../data/tables/counted.ts";

const en = {
  needAttention: counted("en", { one: "1 needs attention", other: "{n} need attention" }),
  // A count of 0 would read "Offline · 0 waiting"; the text without a number is `offline`.
  offlineWaiting: (q: number) => `Offline · ${q} waiting`,
  offline: "Offline",
  syncing: (q: number) => `Syncing ${q}`,
  waiting: "Waiting to sync",
  storeBlocked: {
    timeout: "This device’s storage did not answer in time — offline work is off for now; it will retry",
    refused: "This browser is blocking local storage — offline work is not possible here",
  } as Record<StoreBlock, string>,
};

/**
 * Has to have each key of `en`. For 2 the verb needs a form of its own, «يحتاجان», while 3 and 11
 * share one text. `many` isn't given, so 11 falls back to `other`.
 */
const ar: typeof en = {
  needAttention: counted("ar", {
    one: "1 يحتاج انتباهك",
    two: "2 يحتاجان انتباهك",
    few: "{n} تحتاج انتباهك",
    other: "{n} تحتاج انتباهك",
  }),
  offlineWaiting: (q) => `غير متصل · ${q} بالانتظار`,
  offline: "غير متصل",
  syncing: (q) => `مزامنة ${q}`,
  waiting: "في انتظار المزامنة",
  storeBlocked: {
    timeout: "لم يستجب مخزن هذا الجهاز في الوقت المحدد — العمل دون اتصال متوقف مؤقتاً، وستُعاد المحاولة",
    refused: "هذا المتصفح يمنع التخزين المحلي — لا يمكن العمل دون اتصال هنا",
  },
};

export type SyncCopy = typeof en;
export const SYNC_COPY = { en, ar };
