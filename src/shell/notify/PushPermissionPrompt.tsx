// Offers web push, once on each device, before the browser asks for the permission. It floats above the bottom of the
// page, and tells the result after the choice.
import { useEffect, useEffectEvent, useLayoutEffect, useState } from "react";
import { useLocation } from "wouter";
import { Icon } from "../../kit/Icon.tsx";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import { notifyBottomChromeChange } from "../boot/bottom-chrome.ts";
import type { Surface } from "../boot/language.ts";
import { isStaffAppPath } from "../boot/theme-mode.ts";
import { pushSupported } from "./capability.ts";
import styles from "./PushPermissionPrompt.module.css";
import {
  type PushPromptDecision,
  readPushPromptDecision,
  recordPushPromptDecision,
} from "./push-decision.ts";
import { sessionOn } from "./push-owner.ts";
import type { PushPromptStrings } from "./push-prompt-copy.ts";
import {
  currentPushState,
  enableWebPushDetailed,
  followWebPush,
  pushFeatureFlagOn,
  reconcilePushSubscription,
  type WebPushEnableResult,
} from "./web-push.ts";

type Outcome = "confirmed" | "dismissed" | "denied" | "refused" | "error";
type Reason = WebPushEnableResult["reason"];

/**
 * Pairs what is stored for this device with what the prompt shows next. For example,
 * "permission-denied" stores "asked" and shows the "denied" line, while "permission-undecided"
 * gets the same pair as a tap on "not now". The Record type makes the compiler demand a pair for
 * each new reason.
 */
const OUTCOMES: Record<Reason, [PushPromptDecision, Outcome]> = {
  ok: ["allowed", "confirmed"],
  "permission-undecided": ["dismissed", "dismissed"],
  "permission-denied": ["asked", "denied"],
  "subscribe-failed": ["asked", "refused"],
  "register-failed": ["asked", "error"],
  unsupported: ["asked", "error"],
};

const MAY_SHOW: Record<Surface, (path: string) => boolean> = {
  staff: isStaffAppPath,
  // Only the portal's front page matches, with or without a final slash: "/portal" and "/portal/"
  // do, "/portal/x" doesn't.
  portal: (path) => /^\/portal\/?$/.test(path),
};

/** Gives the person time to see the page first. */
const OPENS_AFTER_MS = 900;
const ACKNOWLEDGED_MS = 4000;

type Props = {
  surface: Surface;
  strings: PushPromptStrings;
  /** Called when the prompt opens and when it closes. */
  onOpenChange?: (isOpen: boolean) => void;
};

export function PushPermissionPrompt({ surface, strings, onOpenChange }: Props) {
  const [path] = useLocation();
  const { isWide } = usePhoneTier();
  // The hook gets a boolean and not the path, so going from one allowed page to another neither
  // restarts the delay nor closes an open prompt.
  const { state, reason, isBusy, turnOn, decline, close } = usePrompt(surface, MAY_SHOW[surface](path));
  const isOpen = state !== "closed";

  // As an effect event it calls the newest callback without being a dependency. StaffPushPrompt
  // passes a new function on each render, which would otherwise report a close and an open every
  // time.
  const tellOpen = useEffectEvent((open: boolean) => onOpenChange?.(open));
  // A layout effect runs before the browser paints, so the theme that StaffPushPrompt takes in
  // this callback is already there when the prompt first appears. The cleanup reports the close,
  // also when the component is removed.
  useLayoutEffect(() => {
    if (!isOpen) return;
    tellOpen(true);
    return () => tellOpen(false);
  }, [isOpen]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each state has a height of its own
  useEffect(() => {
    if (!isOpen) return;
    notifyBottomChromeChange();
    // The same function serves as the cleanup, so the page hears about the change once more after
    // the prompt has gone.
    return notifyBottomChromeChange;
  }, [isOpen, state]);

  // Hooks must run in the same order on each render, so they all have to stay above this return.
  if (!isOpen) return null;
  // Shared by the outcomes that wait for a tap. "dismissed" has no such button, because a timer
  // closes it.
  const done = (
    <button type="button" data-btn="back" data-push-prompt-btn="done" onClick={close}>
      {strings.doneBtn}
    </button>
  );
  // One element lasts from the question to the outcome and only its children change, so that
  // screen readers can announce the result as an update of a live region.
  return (
    <div
      className={`${styles.prompt} ${surface === "staff" && isWide ? styles.atEdge : ""}`}
      data-push-prompt={surface}
      data-push-prompt-state={state}
      data-push-prompt-reason={reason}
      role="status"
      aria-live="polite"
      aria-busy={isBusy}
    >
      {state === "ask" && (
        <>
          <div className={styles.row} data-pp-row="">
            <span className={styles.icon} data-pp-icon="">
              <Icon name="bell" size={22} />
            </span>
            <Message title={strings.title} body={strings.body} />
          </div>
          <div className={styles.actions} data-pp-actions="">
            <button
              type="button"
              data-btn="back"
              data-push-prompt-btn="not-now"
              disabled={isBusy}
              onClick={decline}
            >
              {strings.notNowBtn}
            </button>
            <button
              type="button"
              data-btn="solid"
              data-push-prompt-btn="allow"
              disabled={isBusy}
              onClick={turnOn}
            >
              {strings.allowBtn}
            </button>
          </div>
          <p className={styles.later} data-pp-later="">
            {strings.laterHint}
          </p>
        </>
      )}
      {state === "confirmed" && (
        <div className={styles.row} data-pp-row="">
          <span className={`${styles.icon} ${styles.filled}`} data-pp-icon="">
            <Icon name="tick" size={22} />
          </span>
          <Message title={strings.confirmedTitle} body={strings.confirmedBody} />
          {done}
        </div>
      )}
      {state === "dismissed" && <p data-pp-line="">{strings.dismissedAck}</p>}
      {(state === "denied" || state === "refused" || state === "error") && (
        <div className={styles.row} data-pp-row="">
          <p data-pp-line="">{strings[`${state}Line`]}</p>
          {done}
        </div>
      )}
    </div>
  );
}

const Message = ({ title, body }: { title: string; body: string }) => (
  <div className={styles.message}>
    <p className={styles.title} data-pp-title="">
      {title}
    </p>
    <p data-pp-body="">{body}</p>
  </div>
);

/**
 * Moves from "closed" to "ask", then to an outcome, and back to "closed". An outcome can only
 * follow "ask".
 */
function usePrompt(surface: Surface, mayShow: boolean) {
  const [state, setState] = useState<"closed" | "ask" | Outcome>("closed");
  const [reason, setReason] = useState<Reason>();
  const [isBusy, setIsBusy] = useState(false);

  useEffect(() => {
    if (!mayShow) return;
    // The lookup can't be cancelled. Without this flag, an answer that comes after the cleanup
    // would start a timer that nobody clears.
    let hasLeft = false;
    let timer: ReturnType<typeof setTimeout>;
    const open = () => {
      // Another tab may have asked meanwhile. And somebody who isn't signed in can't turn it on.
      if (readPushPromptDecision() || !sessionOn(surface)) return;
      // Stored on opening and not on answering, so that a person who reloads or leaves without a
      // choice still counts as asked.
      recordPushPromptDecision("shown");
      setState("ask");
    };
    // A null matches none of the three cases, so nothing is stored or shown. "subscribed" and
    // "denied" store a decision without opening the prompt, as the browser already has its answer.
    void stateToAskIn(surface).then((found) => {
      if (hasLeft) return;
      if (found === "subscribed") recordPushPromptDecision("allowed");
      if (found === "denied") recordPushPromptDecision("asked");
      if (found === "default") timer = setTimeout(open, OPENS_AFTER_MS);
    });
    return () => {
      hasLeft = true;
      clearTimeout(timer);
      setState("closed");
    };
  }, [surface, mayShow]);

  useEffect(() => {
    if (state !== "dismissed") return;
    const timer = setTimeout(() => setState("closed"), ACKNOWLEDGED_MS);
    return () => clearTimeout(timer);
  }, [state]);

  // Being an effect event, it sees the isBusy of the latest render, though the follower was set up
  // when the prompt opened.
  const leaveWhenAnswered = useEffectEvent(() => {
    // While busy, the prompt itself turned it on, and shows the result instead of closing.
    if (!isBusy) setState((now) => (now === "ask" ? "closed" : now));
  });
  useEffect(() => {
    // The settings card or another tab may have turned it on.
    if (state === "ask") return followWebPush(leaveWhenAnswered);
  }, [state]);

  // The decision is stored even if the prompt has closed meanwhile. Someone who allows push and
  // has already moved to another page gets "allowed" stored, but sees no confirmation.
  const decide = ([decision, outcome]: [PushPromptDecision, Outcome]) => {
    recordPushPromptDecision(decision);
    // If the person left the page meanwhile, the prompt has closed and stays closed.
    setState((now) => (now === "ask" ? outcome : now));
  };
  // The test of mayShow hides the prompt in the very render in which the path changes, before the
  // effect's cleanup sets the state.
  return {
    state: mayShow ? state : "closed",
    reason,
    isBusy,
    // Both buttons stay disabled until the answer is there. React batches the updates after the
    // await, so the buttons don't become active again for a moment before the outcome replaces
    // them.
    async turnOn() {
      setIsBusy(true);
      const answer = await enableWebPushDetailed(surface);
      setIsBusy(false);
      setReason(answer.reason);
      decide(OUTCOMES[answer.reason]);
    },
    decline: () => decide(["dismissed", "dismissed"]),
    close: () => setState("closed"),
  };
}

/** Null where web push can't be offered, or has been already. */
async function stateToAskIn(surface: Surface) {
  if (!pushFeatureFlagOn() || !pushSupported()) return null;
  // Runs even on a device that has decided already, so the check of the decision must not move
  // above it. Reading the decision after the wait also takes in one that was stored meanwhile.
  await reconcilePushSubscription(surface);
  return readPushPromptDecision() ? null : currentPushState(surface);
}
