// What patients see first: their visits, and the way to everything else. Only who is signed in gets here.
import { useEffect, useRef } from "react";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import { usePortal } from "../portal-context.ts";
import { CentredSpinner } from "./CentredSpinner.tsx";
import { HomeScreen } from "./HomeScreen.tsx";
import { dropHeadStart } from "./head-start.ts";

export function PortalHome() {
  const { loaded, sessionUser, isPreview, brand, logout, platformDoor } = usePortal();
  const router = useShellRouter();
  /** Somebody who signs out is led to where they came in, which isn't always the sign-in. */
  const isLeaving = useRef(false);
  usePhoneTier(); // keeps the page's mark for phones up to date

  const isStranger = loaded && !sessionUser;
  useEffect(() => {
    if (!isStranger) return;
    dropHeadStart();
    if (!isLeaving.current) router.replace("/portal/login");
  }, [isStranger, router]);

  /** Answers false when the platform didn't hear of it. The patient is still signed in then. */
  async function signOut(): Promise<boolean> {
    isLeaving.current = true;
    const wayOut = isPreview ? "/app/superadmin" : platformDoor ? "/go" : "/portal/login";
    const isOut = await logout();
    isLeaving.current = isOut;
    if (isOut) router.replace(wayOut);
    return isOut;
  }

  if (loaded && sessionUser && brand) {
    return <HomeScreen key={sessionUser.id} user={sessionUser} brand={brand} signOut={signOut} />;
  }
  return isLeaving.current ? null : <CentredSpinner />;
}
