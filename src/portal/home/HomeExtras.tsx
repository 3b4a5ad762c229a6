// What comes by itself over the home: the question for consent, the offer of push, and the invitation to install the
// app. The last two lie over the end of the page, which makes room for them. They come when the page is at rest.
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from "react";
import { setLossQuestion } from "../../shell/boot/reload-page.ts";
import { whenIdle } from "../../shell/boot/when-idle.ts";
import { followBuilds } from "../../shell/kept-pages/follow-builds.ts";
import { askAboutLosses } from "../../shell/leaving/loss-question.ts";
import { PushPermissionPrompt } from "../../shell/notify/PushPermissionPrompt.tsx";
import { pushPromptCopy } from "../../shell/notify/push-prompt-copy.ts";
import { pushFeatureFlagOn } from "../../shell/notify/web-push.ts";
import { ConsentGate } from "../../shell/services/ConsentGate.tsx";
import { PortalInstallInvitation } from "../install/PortalInstallInvitation.tsx";

setLossQuestion(askAboutLosses);
// Fetched ahead, so that the sign-in shows it at once and nothing moves there.
whenIdle(() => void import("../sign-in/SignedOut.tsx").catch(() => {}));

type HomeExtrasProps = {
  isAr: boolean;
  areAlertsOpen: boolean;
  /** How high the card over the page is; 0 without one. In pixels. */
  onHeight: (height: number) => void;
};

export function HomeExtras({ isAr, areAlertsOpen, onHeight }: HomeExtrasProps) {
  const [pushPromptOpen, setPushPromptOpen] = useState(false);
  const cards = useRef<HTMLDivElement>(null);
  useHeightOfCards(cards, onHeight);
  useEffect(() => whenIdle(() => followBuilds("portal")), []);
  return (
    <>
      <ConsentGate kind="patient" />
      <div ref={cards}>
        <PushPermissionPrompt
          surface="portal"
          strings={pushPromptCopy(isAr, "portal")}
          onOpenChange={setPushPromptOpen}
        />
        <PortalInstallInvitation
          ready={!pushPromptOpen}
          // To get push there, the app has to be installed. The alerts say how.
          suppressIos={areAlertsOpen && pushFeatureFlagOn()}
        />
      </div>
    </>
  );
}

function useHeightOfCards(cards: RefObject<HTMLElement | null>, onHeight: (height: number) => void): void {
  useLayoutEffect(() => {
    const place = cards.current;
    if (!place) return;
    const measure = () => {
      const heights = [...place.children].map((card) => (card as HTMLElement).offsetHeight);
      onHeight(Math.max(0, ...heights));
    };
    const watch = new MutationObserver(measure);
    watch.observe(place, { childList: true, subtree: true });
    window.addEventListener("resize", measure);
    return () => {
      watch.disconnect();
      window.removeEventListener("resize", measure);
    };
  }, [cards, onHeight]);
}
