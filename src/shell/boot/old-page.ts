// After an update of the app the server no longer has the files of the pages that are open. Whatever such a page hasn't loaded
// yet can't open in it.
import type { ToastAction } from "../../kit/toasts/toast-store.ts";
import type { Lang } from "./language.ts";
import { reloadForUpdate } from "./reload-for-update.ts";

export const OLD_PAGE = {
  en: {
    part: "This couldn’t be opened: the app has been updated. Finish what you have begun to write, then reload the page.",
    reload: "Reload",
    unreached: "The clinic doesn’t answer right now. Try again in a moment.",
  },
  ar: {
    part: "تعذّر الفتح لأن التطبيق تم تحديثه. أكمل ما بدأت بكتابته، ثم أعد تحميل الصفحة.",
    reload: "إعادة التحميل",
    unreached: "خادم العيادة لا يستجيب الآن. أعد المحاولة بعد قليل.",
  },
};

type Teller = { lang: Lang; showFailure: (text: string, action?: ToastAction) => void };

/** While the clinic is being updated, it doesn't answer. */
export async function reloadOldPage({ lang, showFailure }: Teller): Promise<void> {
  if (!(await reloadForUpdate())) showFailure(OLD_PAGE[lang].unreached);
}

/**
 * For `useLatePart`: says why what somebody has pressed for doesn't open. `unreached` says it of a page that isn't old.
 */
export function tellMissingPart(teller: Teller, isOldPage: boolean, unreached: string): void {
  const { part, reload } = OLD_PAGE[teller.lang];
  if (isOldPage) teller.showFailure(part, { label: reload, run: () => reloadOldPage(teller) });
  else teller.showFailure(unreached);
}
