// What every part of the records page needs: who works here, in which language, and when to read again.
import { createContext, useContext } from "react";
import type { StaffSession } from "../../data/records/session.ts";
import { DEFAULT_CLINIC_TZ } from "../../data/tables/clinic-days.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import type { Lang } from "../../shell/boot/language.ts";

type RecordsPageContext = {
  session: StaffSession;
  lang: Lang;
  /** Changes when the records should be read again. */
  round: string;
  /** Call it after every write. */
  readAgain: () => void;
};

const Context = createContext<RecordsPageContext | null>(null);
export const RecordsPageProvider = Context.Provider;

export function useRecordsPage() {
  const page = useContext(Context);
  if (!page) throw new Error("outside of the records page");
  const isAr = page.lang === "ar";
  return {
    ...page,
    isAr,
    zone: page.session.clinic.timezone || DEFAULT_CLINIC_TZ,
    inLanguage: (english: string, arabic: string) => inLanguage(english, arabic, isAr),
  };
}
