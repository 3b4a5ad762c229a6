// After an update of the app the server no longer has the files of the pages that are open. Whatever such a page hasn't loaded
// yet can't open in it.
import { reloadForUpdate } from "../../../shell/boot/update-reload.ts";
import type { StaffContext } from "../staff-context.tsx";

export const OLD_PAGE = {
  en: {
    screen:
      "This screen could not be loaded. The app may have been updated: finish what you have begun to write, then reload the page.",
    part: "This couldn’t be opened: the app has been updated. Finish what you have begun to write, then reload the page.",
    reload: "Reload",
  },
  ar: {
    screen: "تعذّر تحميل هذه الشاشة. ربما تم تحديث التطبيق: أكمل ما بدأت بكتابته، ثم أعد تحميل الصفحة.",
    part: "تعذّر الفتح لأن التطبيق تم تحديثه. أكمل ما بدأت بكتابته، ثم أعد تحميل الصفحة.",
    reload: "إعادة التحميل",
  },
};

/** For `useLatePart`: says why what somebody has pressed for doesn't open. */
export function tellMissingPart(
  { lang, t, showFailure }: Pick<StaffContext, "lang" | "t" | "showFailure">,
  isOldPage: boolean,
): void {
  const { part, reload } = OLD_PAGE[lang];
  if (isOldPage) showFailure(part, { label: reload, run: reloadForUpdate });
  else showFailure(t.staffLoadFailed);
}
