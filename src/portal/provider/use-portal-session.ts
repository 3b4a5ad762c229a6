// Who is signed in on this page: found out at its start, then changed by a sign-in, a sign-out, and a session that ends
// elsewhere. Whatever ends it takes the patient's data off the screen at once.
import {
  type Dispatch,
  type SetStateAction,
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { flushSync } from "react-dom";
import type { PatientPortalData } from "../../data/api/portal/portal-data.ts";
import { watchPortalSession } from "../../data/api/portal/requests.ts";
import { deviceStorage } from "../../data/device-storage.ts";
import { findLosses } from "../../data/page-losses.ts";
import type { PortalUser } from "../../data/records/portal.ts";
import { apiFetch } from "../../data/requests/api-fetch.ts";
import { isKeptPage } from "../../data/requests/kept-page.ts";
import { areStaffHere, forgetPreview, isPreviewing } from "../../data/requests/portal-preview.ts";
import { onReturn } from "../../kit/on-return.ts";
import type { Lang } from "../../shell/boot/language.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import type { PortalContextValue } from "../portal-context.ts";
import { type Boot, bootPortal, NO_ANSWER, SESSION_KEY } from "./boot.ts";

const ANSWER_MS = 15_000;
/** How long the page waits for the clinic until it says that no answer came. A kept page has waited already. */
const NOTICE_AFTER_MS = isKeptPage() ? 2000 : 8000;
const ASK_AGAIN_MS = 3000;

const endOfSession = () => import("./end-of-session.ts");
/** Without its code nothing was kept either. */
const forgetPatient = () =>
  void endOfSession().then(
    ({ forgetPageMemory }) => forgetPageMemory(),
    () => {},
  );

export function usePortalSession(db: PatientPortalData, lang: Lang) {
  /** Null until all of it is known. */
  const [boot, setBoot] = useState<Boot | null>(null);
  const [round, setRound] = useState(1);
  const wasAway = useRef(false);
  /** The patient has pressed "Sign out", and it may have worked, also if no answer said so. */
  const isOwnEnd = useRef(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each round starts anew
  useEffect(() => {
    // Some lines swallow a request without a word.
    let timer = setTimeout(setBoot, NOTICE_AFTER_MS, NO_ANSWER);
    let isHere = true;
    const ask = async () => {
      const found = await bootPortal(db, lang);
      clearTimeout(timer);
      if (!isHere) return;
      // The device may have kept an old page, which must not stay once there is a network.
      if (found.brand && wasAway.current && isKeptPage()) return location.reload();
      wasAway.current = found.failure === "offline" || found.failure === "trouble";
      if (wasAway.current) timer = setTimeout(ask, ASK_AGAIN_MS);
      setBoot(found);
    };
    void ask();
    return () => {
      isHere = false;
      clearTimeout(timer);
    };
  }, [db, round]);

  const startAnew = useCallback(() => {
    forgetPatient();
    flushSync(() => setBoot(null));
    setRound((number) => number + 1);
  }, []);
  useSessionEnd({ boot, setBoot, startAnew, isOwnEnd });

  /** Whoever signs in or out here ends an operator's preview too. */
  const setUser = useCallback((user: PortalUser | null) => {
    forgetPreview();
    isOwnEnd.current = false;
    setBoot((now) => now && { ...now, user, isPreview: false, ended: null });
  }, []);

  const signIn = useCallback<PortalContextValue["signIn"]>(
    async (username, phone) => {
      const device = endOfSession().catch(() => null);
      const answer = await db.login(username, phone);
      if (answer.ok) {
        // Another window that still shows the last patient would read this one's data from now on.
        deviceStorage.write(SESSION_KEY, answer.user.id);
        (await device)?.forgetPushSession();
        setUser(answer.user);
      }
      return answer;
    },
    [db, setUser],
  );

  const isPreview = boot?.isPreview;
  const logout = useCallback<PortalContextValue["logout"]>(
    async (scope = "local") => {
      isOwnEnd.current = true;
      const device = await endOfSession().catch(() => null);
      if (isPreview) {
        await device?.endPreview();
        forgetPreview();
        device?.forgetPageMemory();
        // Without a user the page would lead to the patients' sign-in, on the way to the console.
        flushSync(() => setBoot(null));
        return true;
      }
      // Otherwise the platform would end a preview that began in another window, and not this session.
      forgetPreview();
      // The platform takes this only while the session lives.
      await device?.releasePushDevice("portal");
      const hasEnded = await endSession(scope);
      if (hasEnded) {
        device?.forgetPageMemory();
        const userId = deviceStorage.read(SESSION_KEY);
        if (userId) device?.forgetNotifyPrefs(userId);
        deviceStorage.remove(SESSION_KEY);
        setUser(null);
      } else {
        // Without a network the clinic hasn't heard of it, and the patient goes on.
        isOwnEnd.current = navigator.onLine;
        void device?.registerAgain();
      }
      return hasEnded;
    },
    [isPreview, setUser],
  );

  return { boot, signIn, logout, startAnew };
}

async function endSession(scope: "local"): Promise<boolean> {
  try {
    const { ok, status } = await apiFetch("/api/portal/logout", {
      method: "POST",
      headers: { "content-type": "application/json" },
      body: JSON.stringify({ scope }),
      signal: AbortSignal.timeout(ANSWER_MS),
    });
    return ok || status === 401;
  } catch {
    return false;
  }
}

type SessionEnd = {
  boot: Boot | null;
  setBoot: Dispatch<SetStateAction<Boot | null>>;
  startAnew: () => void;
  isOwnEnd: { current: boolean };
};

function useSessionEnd({ boot, setBoot, startAnew, isOwnEnd }: SessionEnd): void {
  const router = useShellRouter();

  // Before the screens' own effects, which make the first requests of the session.
  useLayoutEffect(() => {
    if (!boot?.user) return;
    const { isPreview } = boot;
    const userId = boot.user.id;
    const end = () => {
      // An operator has begun to look at a portal in another window.
      if (!isPreview && isPreviewing()) return startAnew();
      forgetPatient();
      forgetPreview();
      const hasUnsent = findLosses().length > 0;
      // An operator goes back to their console, and must not be led to the patients' sign-in on the way. Once they have
      // signed out, somebody else may sit here.
      const isOperator = isPreview && areStaffHere();
      flushSync(() => setBoot(isOperator ? null : { ...boot, user: null, isPreview: false }));
      router.replace(isOperator ? "/app/superadmin" : "/portal/login");
      if (isPreview || isOwnEnd.current) return;
      import("../sign-in/SignedOut.tsx").then(
        ({ signedOut }) => {
          const ended = signedOut(userId, hasUnsent);
          setBoot((now) => now && (now.user ? now : { ...now, ended }));
        },
        () => {},
      );
    };
    const isOther = () => isPreviewing() !== isPreview;
    const stopWatching = watchPortalSession({ isOther, end });
    // No event tells that a preview has ended elsewhere.
    const stopFollowing = onReturn(() => isOther() && end());
    return () => {
      stopWatching();
      stopFollowing();
    };
  }, [boot, setBoot, startAnew, isOwnEnd, router]);

  // In another window somebody has signed out, or signed in as another patient, whose data this page would show. A busy device
  // may run other effects long after that data is on the screen.
  useLayoutEffect(() => {
    const { user, isPreview } = boot ?? {};
    if (!user) return;
    const isOver = () =>
      isPreviewing() !== isPreview || (!isPreview && deviceStorage.read(SESSION_KEY) !== user.id);
    const onStorage = ({ key }: StorageEvent) => {
      if ((key === SESSION_KEY || key === null) && isOver()) startAnew();
    };
    // The browser's Back shows the page as it was left.
    const onShow = ({ persisted }: PageTransitionEvent) => {
      if (persisted && isOver()) startAnew();
    };
    addEventListener("storage", onStorage);
    addEventListener("pageshow", onShow);
    return () => {
      removeEventListener("storage", onStorage);
      removeEventListener("pageshow", onShow);
    };
  }, [boot, startAnew]);
}
