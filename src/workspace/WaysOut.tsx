import { useState } from "react";
import { staffLogout, staffLogoutEverywhere } from "../shell/auth/staff-logout.ts";
import type { Lang } from "../shell/boot/language.ts";
import { useShellRouter } from "../shell/routes/router.ts";

const COPY = {
  en: { signOut: "Sign out", signOutEverywhere: "Sign out everywhere", signingOut: "Signing out…" },
  ar: {
    signOut: "تسجيل الخروج",
    signOutEverywhere: "تسجيل الخروج من كل الأجهزة",
    signingOut: "جارٍ تسجيل الخروج…",
  },
};

const WAYS_OUT = { signOut: staffLogout, signOutEverywhere: staffLogoutEverywhere };
type WayOut = keyof typeof WAYS_OUT;

export function WaysOut({ lang }: { lang: Lang }) {
  const router = useShellRouter();
  const [leaving, setLeaving] = useState<WayOut | null>(null);
  const t = COPY[lang];

  async function leave(way: WayOut) {
    setLeaving(way);
    await WAYS_OUT[way](router);
    setLeaving(null);
  }
  return (Object.keys(WAYS_OUT) as WayOut[]).map((way) => (
    <button key={way} type="button" data-btn="back" disabled={leaving !== null} onClick={() => leave(way)}>
      {leaving === way ? t.signingOut : t[way]}
    </button>
  ));
}
