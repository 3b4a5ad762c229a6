// What every staff screen reads: language, texts and colours, the clinic's data, and who is signed in.
// Toasts and notifications come and go while somebody types, so they live in stores of their own: the context stays the
// same object, and only what draws them renders.
import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { type ClinicData, getClinicData } from "../../data/clinic-data/clinic-data.ts";
import { untilSignOut } from "../../data/clinic-data/until-sign-out.ts";
import { deviceStorage } from "../../data/device-storage.ts";
import { isSame } from "../../data/is-same.ts";
import { isOfflineReadFailure } from "../../data/offline/reads/read-signals.ts";
import { scopeTo } from "../../data/page-memory.ts";
import type { Notification } from "../../data/records/alerts.ts";
import type { Id, Role, StaffSession } from "../../data/records/session.ts";
import { setClinicOfPage } from "../../data/requests/clinic-of-page.ts";
import { createStore, useStore } from "../../kit/store.ts";
import { type ToastAction, toastStore } from "../../kit/toasts/toast-store.ts";
import { loadAnew } from "../../shell/auth/load-anew.ts";
import { type Lang, showLang, writeLangCookie } from "../../shell/boot/language.ts";
import {
  applyThemeMode,
  DEFAULT_STAFF_THEME,
  getThemeMode,
  resolveStaffTheme,
  type StaffThemeId,
  staffThemeMode,
} from "../../shell/boot/theme-mode.ts";
import { notificationCapability } from "../../shell/notify/capability.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import { loadTexts, STR } from "./dictionary/dictionary.ts";
import type { StaffTexts } from "./dictionary/en.ts";
import { notificationStore } from "./notifications/notification-list.ts";
import { readStoredLens, storeLens } from "./staff-lens.ts";

type StaffStores = ReturnType<typeof createStaffStores>;

export type StaffContext = {
  lang: Lang;
  toggleLang: () => void;
  isAr: boolean;
  /** The texts of the language in use. */
  t: StaffTexts;
  palette: StaffThemeId;
  /** With `persist: false` the theme is shown but not stored. */
  setPalette: (theme: StaffThemeId, persist?: boolean) => void;
  db: ClinicData;
  session: StaffSession;
  /** The person's own role, or the one that the clinic's owner has chosen to look through. */
  role: Role;
  setViewRole: (role: Role) => void;
  isOwnerView: boolean;
  isPlatformSuperView: boolean;
  refreshSession: () => Promise<void>;
  stores: StaffStores;
  /** As they are at this moment. To draw them, use `useNotifications()`. */
  readonly notifications: Notification[];
  readonly hasOlderNotifications: boolean;
  refreshNotifications: () => Promise<void>;
  /** Fails if they can't be read. */
  loadOlderNotifications: () => Promise<void>;
  /** The change is taken back if `saved` fails. */
  patchNotifications: (ids: string[], patch: Partial<Notification>, saved?: Promise<unknown>) => void;
  removeNotifications: (ids: string[]) => void;
  restoreNotifications: (notifications: Notification[]) => void;
  appendNotifications: (notifications: Notification[]) => void;
  /** As it is at this moment. To draw it, use `useToast()`. */
  readonly toast: string | null;
  showToast: (text: string, action?: ToastAction) => void;
  /** Says what failed: it stays longer than a toast, until somebody closes it. */
  showFailure: (text: string, action?: ToastAction) => void;
  /** Closes what the same caller has said by `showFailure`, because it doesn't hold any more. */
  closeFailure: () => void;
  closeToast: () => void;
  /** Closes the message whose button is `about` this. */
  closeToastAbout: (about: string) => void;
  /** For a dialog that the toast would cover. The function that it answers is to be called when the dialog closes. */
  hideToast: () => () => void;
};

/** The same before the session has been read. */
export type ArrivingStaff = Omit<StaffContext, "session" | "role"> & {
  session: StaffSession | null;
  role: Role | null;
  /** Why the session could not be read; only a reload tries again. */
  unavailable: "offline" | "error" | null;
};

/** Shown when the texts of the other language can't be loaded. */
const LANG_UNREACHED: Record<Lang, string> = {
  en: "The language can’t be changed. Check the connection.",
  ar: "تعذّر تغيير اللغة. تحقّق من الاتصال.",
};

const VIEWING_AS: Record<Role, Record<Lang, string>> = {
  clinician: { en: "Now viewing as clinician", ar: "عرض كطبيب" },
  receptionist: { en: "Now viewing as receptionist", ar: "عرض كموظف استقبال" },
};

const Context = createContext<ArrivingStaff | StaffContext | null>(null);
/** For pages outside the workspace that show parts of it. They make the context themselves. */
export const StaffContextProvider = Context.Provider;

function useContextOrThrow() {
  const staff = useContext(Context);
  if (!staff) throw new Error("useStaff must be used inside <StaffProvider>");
  return staff;
}

/**
 * For screens. The layout shows them only after the session has been read. Whoever calls it counts as one form: its success
 * replaces its older failure at once.
 */
export function useStaff(): StaffContext {
  const staff = useContextOrThrow() as StaffContext;
  const [toasts] = useState(staff.stores.toast.toastsOfForm);
  // A copy would keep the toast and the notifications of this moment.
  return useMemo(() => Object.assign(Object.create(staff), toasts), [staff, toasts]);
}

/** For what shows before that. */
export const useArrivingStaff = (): ArrivingStaff => useContextOrThrow() as ArrivingStaff;

export const useToast = () => useStore(useContextOrThrow().stores.toast.shown);
export const useNotifications = () => useStore(useContextOrThrow().stores.list.shown);

/** One set for each provider, so that nothing is left for the next person who signs in. */
export const createStaffStores = (db: ClinicData) => ({
  toast: toastStore(),
  list: notificationStore(db),
  /** Whose chart is open, for the header; empty while none is. */
  patientName: createStore(""),
});

/** Adds the values and functions of the stores to the context. */
export function withStores<Rest extends object>(rest: Rest, stores: StaffStores) {
  const { shown: toast, toastsOfForm: _, ...toastOperations } = stores.toast;
  const { shown: list, ...listOperations } = stores.list;
  return {
    ...rest,
    ...toastOperations,
    ...listOperations,
    stores,
    get toast() {
      return toast.read()?.text ?? null;
    },
    get notifications() {
      return list.read().notifications;
    },
    get hasOlderNotifications() {
      return list.read().hasOlderNotifications;
    },
  };
}

/** The texts of `initialLang` must be loaded. */
export function StaffProvider({ initialLang, children }: { initialLang: Lang; children: ReactNode }) {
  const [db] = useState(() => untilSignOut(getClinicData()));
  const [stores] = useState(() => createStaffStores(db));
  const { showToast, showFailure } = stores.toast;
  const { readNotifications, refreshNotifications } = stores.list;
  const router = useShellRouter();
  const { lang, toggleLang } = useLanguage(initialLang, showFailure);
  const { palette, setPalette } = usePalette();
  const { session, unavailable, refreshSession, role, setRole } = useSession(db);
  const personId = session?.clinician.id;
  const isOwner = session?.isSuperAdmin ?? false;

  const setViewRole = useCallback(
    (next: Role) => {
      if (next !== role) {
        setRole(next);
        showToast(VIEWING_AS[next][lang]);
      }
      if (isOwner && personId) storeLens(next, personId);
    },
    [role, setRole, lang, isOwner, personId, showToast],
  );

  useEffect(() => {
    if (personId === undefined) return;
    if (notificationCapability() !== "native-desktop" || !personId) {
      void refreshNotifications();
      return;
    }
    let isHere = true;
    let stop = () => {};
    // Only the desktop app needs this code, and brings it along.
    import("./notifications/desktop-alerts.ts").then(({ startDesktopAlerts }) => {
      if (isHere) stop = startDesktopAlerts({ personId, readNotifications, openPage: router.push });
    }, refreshNotifications);
    return () => {
      isHere = false;
      stop();
    };
  }, [personId, readNotifications, refreshNotifications, router]);

  const t = STR[lang];
  if (!t) throw new Error(`The staff texts in "${lang}" are not loaded`);
  const value = useMemo((): ArrivingStaff => {
    const rest = {
      ...{ lang, toggleLang, isAr: lang === "ar", t, palette, setPalette, db },
      ...{ session, unavailable, refreshSession, role, setViewRole },
      isOwnerView: isOwner && role !== "receptionist",
      isPlatformSuperView: session?.isPlatformSuper === true && role !== "receptionist",
    };
    return withStores(rest, stores);
  }, [
    lang,
    toggleLang,
    t,
    palette,
    setPalette,
    db,
    session,
    unavailable,
    refreshSession,
    role,
    setViewRole,
    isOwner,
    stores,
  ]);
  return (
    <Context value={value}>
      <div data-surface="app">{children}</div>
    </Context>
  );
}

function useSession(db: ClinicData) {
  const [session, setSession] = useState<StaffSession | null>(null);
  const [unavailable, setUnavailable] = useState<ArrivingStaff["unavailable"]>(null);
  const [role, setRole] = useState<Role | null>(null);
  const clinicId = useRef<Id>(undefined);
  const givenRole = useRef<Role>(undefined);
  const take = useCallback((read: StaffSession) => {
    // The operator has moved to another clinic, in another tab. Nothing of the first one may stay on the screen.
    if (clinicId.current && clinicId.current !== read.clinic.id) {
      return loadAnew(location.pathname + location.search);
    }
    clinicId.current = read.clinic.id;
    setClinicOfPage(read.clinic.id);
    // Nothing here may tell of what a colleague has typed whose session was lost in this tab.
    scopeTo(read.clinic.id, read.clinician.id);
    setSession((last) => (isSame(last, read) ? last : read));
    // A role that the person has chosen stays when the session is read again, until the owner gives them another one.
    const isNew = givenRole.current !== read.role;
    givenRole.current = read.role;
    if (isNew) setRole((read.isSuperAdmin && readStoredLens(read.clinician.id)) || read.role);
  }, []);
  useEffect(() => {
    let isHere = true;
    db.getSession().then(
      (read) => {
        if (isHere) take(read);
      },
      (error) => {
        if (isHere) setUnavailable(isOfflineReadFailure(error) ? "offline" : "error");
      },
    );
    return () => {
      isHere = false;
      setClinicOfPage(null);
    };
  }, [db, take]);
  /** A session that can't be read stays as it was. */
  const refreshSession = useCallback(() => db.getSession().then(take, () => {}), [db, take]);
  return { session, unavailable, refreshSession, role, setRole };
}

function useLanguage(initialLang: Lang, showFailure: StaffContext["showFailure"]) {
  const [lang, setLang] = useState(initialLang);
  const latest = useRef(lang);
  latest.current = lang;
  useEffect(() => showLang(lang), [lang]);
  const toggleLang = useCallback(async () => {
    const now = latest.current;
    const other = now === "ar" ? "en" : "ar";
    if (!(await loadTexts(other))) return showFailure(LANG_UNREACHED[now]);
    deviceStorage.write("dc_lang", other);
    writeLangCookie(other);
    setLang(other);
  }, [showFailure]);
  return { lang, toggleLang };
}

/** The colours chosen on this device. */
export const keptPalette = (): StaffThemeId => resolveStaffTheme()?.theme ?? DEFAULT_STAFF_THEME;

function usePalette() {
  const [palette, show] = useState(keptPalette);
  const setPalette = useCallback((theme: StaffThemeId, persist = true) => {
    if (persist) deviceStorage.write("dc_palette", theme);
    const mode = staffThemeMode(theme);
    if (getThemeMode() !== mode) applyThemeMode(mode, { persist: false });
    show(theme);
  }, []);
  return { palette, setPalette };
}
