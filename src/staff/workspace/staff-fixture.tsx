// For tests of staff screens and their parts: a workspace with somebody signed in. The test gives the clinic's answers.
import { type ReactNode, useMemo, useState } from "react";
import { render } from "vitest-browser-react";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import type { ClinicData } from "../../data/clinic-data/clinic-data.ts";
import type { Notification } from "../../data/records/alerts.ts";
import type { Role, StaffSession } from "../../data/records/session.ts";
import { GLYPH_CATEGORIES } from "../../data/tables/glyphs.ts";
import { type Lang, showLang } from "../../shell/boot/language.ts";
import { fontTokens, staffThemeTokens } from "../../shell/boot/staff-themes.ts";
import { loadTexts, STR } from "./dictionary/dictionary.ts";
import { GlyphProvider } from "./glyphs/GlyphProvider.tsx";
import { Toast } from "./layout/Toast.tsx";
import { createStaffStores, type StaffContext, StaffContextProvider, withStores } from "./staff-context.tsx";

/**
 * Each admin flag is off, so a test switches on just what it needs, as in `session: {
 * isSuperAdmin: true }`. The outer `role`, not the one inside `clinician`, is what the view starts
 * with.
 */
export const SESSION: StaffSession = {
  clinic: {
    id: "clinic",
    name: "Nakhla Dental",
    nameAr: "عيادة النخلة",
    initial: "N",
    initialAr: "ن",
    city: "Baghdad",
    cityAr: "بغداد",
    timezone: "Asia/Baghdad",
  },
  clinician: {
    id: "me",
    fullName: "Dr. Zainab Karim",
    fullNameAr: "د. زينب كريم",
    role: "clinician",
    specialty: "Orthodontics",
    specialtyAr: "تقويم الأسنان",
  },
  role: "clinician",
  isSuperAdmin: false,
  isContentAdmin: false,
  isStudioContentAdmin: false,
  isPlatformSuper: false,
};

export type Given = {
  lang?: Lang;
  path?: string;
  /**
   * Merged one level deep over `SESSION`: a test that gives `clinic` has to give the whole clinic,
   * not just another city.
   */
  session?: Partial<StaffSession>;
  /** The calls that the screen makes. */
  db?: Partial<ClinicData>;
  notifications?: Notification[];
  /** Whatever else the test watches or sets. */
  staff?: Partial<Omit<StaffContext, keyof ReturnType<typeof withStores<object>>>>;
};

/** Renders it in the workspace. `history` in the answer lists the addresses that the person came to. */
export async function renderStaff(screen: ReactNode, given: Given = {}) {
  const { lang = "en", path = "/app" } = given;
  // The texts have to be there before the first render, because `FixtureStaff` reads `STR[lang]`
  // without checking it.
  await loadTexts(lang);
  showLang(lang);
  // Without `record` there would be no `history` to hand back to the test.
  const { hook, searchHook, history, navigate } = memoryLocation({ path, record: true });
  // The first render and each later `show` use the same wrapper, so React keeps `FixtureStaff`
  // mounted, and with it the stores, the role and the address.
  const workspace = (shown: ReactNode) => (
    <Router hook={hook} searchHook={searchHook}>
      <FixtureStaff lang={lang} {...given}>
        {shown}
      </FixtureStaff>
    </Router>
  );
  const view = await render(workspace(screen));
  return { ...view, history, navigate, show: (next: ReactNode) => view.rerender(workspace(next)) };
}

function FixtureStaff({
  lang,
  session: ofSession,
  db: calls,
  notifications,
  staff: set,
  children,
}: FixtureStaffProps) {
  // Made once, so a `db` that changed later would not be noticed. The test's own calls come last
  // and replace the two defaults. The cast hides what is left out: a screen that makes any other
  // call without an answer from the test fails with a TypeError.
  const [db] = useState(
    () =>
      ({
        getNotifications: async () => notifications ?? [],
        getGlyphCategories: async () => [...GLYPH_CATEGORIES],
        ...calls,
      }) as ClinicData,
  );
  const [stores] = useState(() => {
    const made = createStaffStores(db);
    // The given notifications are put in directly, so a screen needn't wait for the refresh below,
    // which nobody awaits.
    made.list.appendNotifications(notifications ?? []);
    void made.list.refreshNotifications();
    return made;
  });
  // The session gives only the first value. Here `setViewRole` is the bare state setter: unlike in
  // `StaffProvider`, it shows no toast and stores no lens.
  const [role, setViewRole] = useState<Role>(ofSession?.role ?? SESSION.role);
  // Memoised as in the workspace: a screen that draws toasts or notifications without their hooks fails here too.
  const staff = useMemo((): StaffContext => {
    const session = { ...SESSION, ...ofSession };
    // The owner's views follow the `role` state: `isSuperAdmin: true` gives an owner view as
    // clinician and none as receptionist. What the test sets in `staff` comes last and wins.
    const rest = {
      ...{ lang, isAr: lang === "ar", t: STR[lang] as StaffContext["t"], toggleLang: () => {} },
      ...{ palette: "sapphire" as const, setPalette: () => {}, db, session, role, setViewRole },
      isOwnerView: session.isSuperAdmin && role !== "receptionist",
      isPlatformSuperView: session.isPlatformSuper && role !== "receptionist",
      refreshSession: async () => {},
      ...set,
    };
    // Comes after `set`, so the values of the stores can't be replaced by a test; the type of
    // `staff` leaves their keys out.
    return withStores(rest, stores);
  }, [lang, ofSession, db, role, set, stores]);
  return (
    <StaffContextProvider value={staff}>
      <GlyphProvider>
        <div
          style={{ ...staffThemeTokens(staff.palette), ...fontTokens(lang), minHeight: "100dvh" }}
          data-app-root=""
          data-staff-theme={staff.palette}
        >
          {children}
          <Toast />
        </div>
      </GlyphProvider>
    </StaffContextProvider>
  );
}

type FixtureStaffProps = Given & { lang: Lang; children: ReactNode };
