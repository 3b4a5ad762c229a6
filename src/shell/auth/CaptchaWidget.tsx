// The widget of the outside captcha service. It reports a token that is good for one request, or null.
import { type Ref, useEffect, useEffectEvent, useId, useImperativeHandle, useRef, useState } from "react";
import { CAPTCHA_SITE_KEY } from "../../data/settings.ts";
import { getThemeMode } from "../boot/theme-mode.ts";
import { type CaptchaService, loadCaptcha } from "./captcha-script.ts";

/** Gets a new token. Call it when the old one has been used. */
export type CaptchaHandle = { reset(): void };

type CaptchaWidgetProps = {
  ref?: Ref<CaptchaHandle>;
  onToken: (token: string | null) => void;
  onFailure?: (failure: "expired" | "error") => void;
  onPhase?: (phase: "starting" | "running" | "interactive") => void;
  /** What the token is for. */
  action: string;
  /** The service's own size when absent. */
  size?: "compact";
  className?: string;
};

export function CaptchaWidget(props: CaptchaWidgetProps) {
  const { ref, action, size, className } = props;
  const id = useId();
  const container = useRef<HTMLDivElement>(null);
  const drawn = useRef<{ service: CaptchaService; widget: string } | null>(null);
  const [attempt, setAttempt] = useState(0);

  const report = useEffectEvent(props.onToken);
  const reportPhase = useEffectEvent((phase: "starting" | "running" | "interactive") =>
    props.onPhase?.(phase),
  );
  const reportFailure = useEffectEvent((failure: "expired" | "error") => {
    props.onToken(null);
    props.onFailure?.(failure);
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new `attempt` draws the widget anew
  useEffect(() => {
    if (!CAPTCHA_SITE_KEY) {
      report(null);
      return;
    }
    let isGone = false;
    reportPhase("starting");
    loadCaptcha().then(
      (service) => {
        if (isGone || !container.current) return;
        reportPhase("running");
        const widget = service.render(container.current, {
          siteKey: CAPTCHA_SITE_KEY,
          action,
          ...(size ? { size } : {}),
          theme: getThemeMode(),
          onToken: (token) => report(token),
          onExpired: () => reportFailure("expired"),
          onError: () => reportFailure("error"),
          beforeInteractive: () => reportPhase("interactive"),
          afterInteractive: () => reportPhase("running"),
        });
        drawn.current = { service, widget };
      },
      () => {
        if (!isGone) reportFailure("error");
      },
    );
    return () => {
      isGone = true;
      const old = drawn.current;
      drawn.current = null;
      // The service doesn't report when the token of a removed widget expires, so drop the token now.
      report(null);
      attemptTo(() => old?.service.remove(old.widget));
    };
  }, [action, size, attempt]);

  useImperativeHandle(ref, () => ({
    reset() {
      const now = drawn.current;
      // There is no widget when the script did not load. Try again.
      if (!now) return setAttempt((count) => count + 1);
      props.onToken(null);
      attemptTo(() => now.service.reset(now.widget));
    },
  }));

  return CAPTCHA_SITE_KEY ? <div ref={container} id={id} dir="auto" className={className} /> : null;
}

/** The service throws when it has already removed the widget itself. */
function attemptTo(call: () => void): void {
  try {
    call();
  } catch {
    // then there is nothing left to do
  }
}
