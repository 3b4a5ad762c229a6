/*
 * Draws a button for each way of signing out and runs the pressed one through signOut, which
 * forgets the stored lens before it leads elsewhere. Meanwhile all of them are disabled, and the
 * pressed one says that it is signing out.
 */
import { useState } from "react";
import { staffLogout, staffLogoutEverywhere } from "../shell/auth/staff-logout.ts";
import type { Lang } from "../shell/boot/language.ts";
import { useShellRouter } from "../shell/routes/router.ts";
import { signOut } from "./account/sign-out.ts";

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

/**
 * Without ways, both buttons are shown.
 */
type WaysOutProps = { lang: Lang; ways?: WayOut[] };

export function WaysOut({ lang, ways = ["signOut", "signOutEverywhere"] }: WaysOutProps) {
  const router = useShellRouter();
  const [leaving, setLeaving] = useState<WayOut | null>(null);
  const t = COPY[lang];

  async function leave(way: WayOut) {
    setLeaving(way);
    // This also ends when the person decides to stay, so the buttons have to be freed afterwards.
    await signOut(router, WAYS_OUT[way]);
    setLeaving(null);
  }
  return ways.map((way) => (
    <button key={way} type="button" data-btn="back" disabled={leaving !== null} onClick={() => leave(way)}>
      {leaving === way ? t.signingOut : t[way]}
    </button>
  ));
}
