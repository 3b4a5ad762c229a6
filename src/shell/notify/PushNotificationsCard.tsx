// Turns web push on and off for this browser.
import { type CSSProperties, useEffect, useState } from "react";
import type { Surface } from "../boot/language.ts";
import { useDocIsArabic } from "../boot/use-doc-is-arabic.ts";
import styles from "./NotifyCards.module.css";
import { type PushCardStrings, pushPromptCopy } from "./push-prompt-copy.ts";
import {
  currentPushState,
  disableWebPush,
  enableWebPush,
  followWebPush,
  type PushState,
  reconcilePushSubscription,
} from "./web-push.ts";

type Props = {
  surface: Surface;
  strings: PushCardStrings;
  wrapperStyle?: CSSProperties;
  /** Whoever had blocked notifications and checks again turns push on with that, if they may by now. */
  recheckEnables?: boolean;
};

/**
 * Shows one state of web push with the one button that fits it, if there is one. The state is read
 * when the card appears, whenever web push changes elsewhere, and from the answer to each press.
 */
export function PushNotificationsCard({ surface, strings, wrapperStyle, recheckEnables = false }: Props) {
  const [state, setState] = useState<PushState | "error">("hidden");
  const [isBusy, setIsBusy] = useState(false);
  const own = pushPromptCopy(useDocIsArabic(), surface);

  useEffect(() => {
    // The reads are asynchronous, so one may end after the card is gone or `surface` has changed.
    // Its result is then dropped.
    let isMounted = true;
    const readState = async () => {
      const found = await currentPushState(surface);
      if (isMounted) setState(found);
    };
    // Reads only after the reconciling, which may change what there is to read. Until then the
    // card stays hidden.
    void reconcilePushSubscription(surface).then(readState);
    const stopFollowing = followWebPush(readState);
    return () => {
      isMounted = false;
      stopFollowing();
    };
  }, [surface]);

  // The check is needed although the button looks disabled: `aria-disabled` doesn't stop clicks,
  // and a second press would start the work twice.
  async function ask(work: () => Promise<PushState | "error">) {
    if (isBusy) return;
    setIsBusy(true);
    setState(await work());
    setIsBusy(false);
  }
  const enablePush = () => enableWebPush(surface);
  // Each button is a name for the data attribute, a label and the work that `ask` runs.
  const enable = ["enable", strings.enableBtn, enablePush] as const;
  const recheck = [
    "recheck",
    strings.recheckBtn ?? own.recheckBtn,
    recheckEnables ? enablePush : () => currentPushState(surface),
  ] as const;
  const disable = ["disable", strings.disableBtn, turnOff] as const;
  async function turnOff() {
    const answer = await disableWebPush(surface);
    // Shown as `error`, the card would offer to turn push on while it still is.
    return answer === "error" ? "subscribed" : answer; // nothing was turned off
  }

  if (state === "hidden") return null;
  // `hidden` has no entry, so the return above must come first. For `default` the text is null,
  // and the status line stays empty and without its data attribute.
  const { text, look, button } = {
    "ios-install": { text: strings.iosInstallHint ?? own.iosInstallHint, look: styles.note, button: null },
    unsupported: { text: strings.unsupportedHint, look: styles.note, button: null },
    denied: { text: strings.deniedHint, look: styles.note, button: recheck },
    subscribed: { text: strings.enabledTag, look: styles.on, button: disable },
    error: { text: strings.errorHint, look: styles.failed, button: enable },
    default: { text: null, look: styles.told, button: enable },
  }[state];
  return (
    <section className={styles.card} style={wrapperStyle} data-push-card={surface}>
      <header>
        <h3 aria-level={surface === "portal" ? 2 : 3}>{strings.title}</h3>
        <p>{(state === "subscribed" && strings.hintOn) || strings.hint}</p>
      </header>
      <div className={styles.line}>
        <p className={look} role="status" data-push-state={text ? state : undefined}>
          {text}
        </p>
        {button && (
          <button
            type="button"
            data-btn={button === enable ? "solid" : "back"}
            data-push-btn={button[0]}
            // `disabled` would take the focus away.
            aria-disabled={isBusy}
            onClick={() => ask(button[2])}
          >
            {button[1]}
          </button>
        )}
      </div>
    </section>
  );
}
