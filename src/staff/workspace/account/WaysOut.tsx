// The buttons that end the session, for pages without the account drawer.
import { staffLogout, staffLogoutEverywhere } from "../../../shell/auth/staff-logout.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { signOut } from "./sign-out.ts";

/**
 * Both languages need every key of `WAYS_OUT`, because the button's text is read as
 * `COPY[lang][way]`. A new way without its words here fails the type check.
 */
const COPY = {
  en: { signOut: "Sign out", signOutEverywhere: "Sign out everywhere" },
  ar: { signOut: "تسجيل الخروج", signOutEverywhere: "تسجيل الخروج من كل الأجهزة" },
};

/**
 * Each value is handed to `signOut` as its `way`, so either button clears the stored lens right
 * before the router moves on.
 */
const WAYS_OUT = { signOut: staffLogout, signOutEverywhere: staffLogoutEverywhere };
type WayOut = keyof typeof WAYS_OUT;

type WaysOutProps = { lang: Lang; ways?: WayOut[] };

/**
 * The buttons stand in the order of `ways`, and an empty list renders nothing. A way must not
 * occur twice, since it is also the React key.
 */
export function WaysOut({ lang, ways = ["signOut", "signOutEverywhere"] }: WaysOutProps) {
  const router = useShellRouter();
  return ways.map((way) => (
    <button key={way} type="button" data-btn="back" onClick={() => void signOut(router, WAYS_OUT[way])}>
      {COPY[lang][way]}
    </button>
  ));
}
