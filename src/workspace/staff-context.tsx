// What every staff screen reads: its language and texts, the clinic's data, who is signed in, and what he is
// notified of.
import { createContext, type ReactNode, useCallback, useContext, useEffect } from "react";
import type { Notification } from "../data/records/alerts.ts";
import type { StaffSession } from "../data/records/session.ts";
import { type ClinicData, getClinicData } from "../data/sources/clinic-data.ts";
import { docIsArabic, type Lang } from "../shell/boot/language.ts";
import { notificationCapability } from "../shell/notify/capability.ts";
import { useShellRouter } from "../shell/routes/router.ts";
import { loadTexts, STR } from "./dictionary/dictionary.ts";
import type { StaffTexts } from "./dictionary/en.ts";
import { startDesktopAlerts } from "./notifications/desktop-alerts.ts";
import { useNotificationList } from "./notifications/notification-list.ts";
import { useToast } from "./use-toast.ts";

export type StaffContext = {
  lang: Lang;
  toggleLang: () => void;
  isAr: boolean;
  /** The texts of the language in use. */
  t: StaffTexts;
  db: ClinicData;
  session: StaffSession;
  notifications: Notification[];
  refreshNotifications: () => Promise<void>;
  patchNotifications: (ids: string[], patch: Partial<Notification>) => void;
  removeNotifications: (ids: string[]) => void;
  restoreNotifications: (notifications: Notification[]) => void;
  appendNotifications: (notifications: Notification[]) => void;
  /** What the workspace says just now. */
  toast: string | null;
  showToast: (text: string) => void;
};

/** Said when the texts of the other language are not on the device. */
const LANG_UNREACHED: Record<Lang, string> = {
  en: "The language can’t be changed. Check the connection.",
  ar: "تعذّر تغيير اللغة. تحقّق من الاتصال.",
};

const Context = createContext<StaffContext | null>(null);
/** For pages that stand outside the workspace and bring what their pieces read. */
export const StaffContextProvider = Context.Provider;

export function useStaff(): StaffContext {
  const staff = useContext(Context);
  if (!staff) throw new Error("useStaff must be used inside <StaffProvider>");
  return staff;
}

type StaffProviderProps = {
  session: StaffSession;
  /** Its texts are loaded. */
  lang: Lang;
  chooseLang: (lang: Lang) => void;
  children: ReactNode;
};

export function StaffProvider({ session, lang, chooseLang, children }: StaffProviderProps) {
  const db = getClinicData();
  const router = useShellRouter();
  const { readNotifications, ...list } = useNotificationList(db);
  const { refreshNotifications } = list;
  const toasts = useToast();
  const { showToast } = toasts;
  const personId = session.clinician.id;

  useEffect(() => {
    if (notificationCapability() === "native-desktop" && personId) {
      return startDesktopAlerts({ personId, readNotifications, openPage: router.push });
    }
    void refreshNotifications();
  }, [personId, readNotifications, refreshNotifications, router]);

  const toggleLang = useCallback(async () => {
    const [now, other]: [Lang, Lang] = docIsArabic() ? ["ar", "en"] : ["en", "ar"];
    if (await loadTexts(other)) chooseLang(other);
    else showToast(LANG_UNREACHED[now]);
  }, [chooseLang, showToast]);

  const t = STR[lang];
  if (!t) throw new Error(`The staff texts in "${lang}" are not loaded`);
  return (
    <Context value={{ lang, toggleLang, isAr: lang === "ar", t, db, session, ...list, ...toasts }}>
      {children}
    </Context>
  );
}
