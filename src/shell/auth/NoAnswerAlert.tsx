// Says why nobody looked at what was typed. Its colours are neutral, because nothing was wrong.
import { DoorAlert } from "./FrontDoor.tsx";
import type { LoginCopy } from "./login-copy.ts";

const TEXTS: Record<string, keyof LoginCopy | undefined> = {
  throttled: "failThrottled",
  unreached: "failUnreached",
  full: "failFull",
  deviceFull: "failDeviceFull",
};

export function NoAnswerAlert({ problem, t }: { problem: string | null | undefined; t: LoginCopy }) {
  const text = TEXTS[problem ?? ""];
  return (
    text && (
      <DoorAlert tone="neutral" data-lo-fail-throttled={problem === "throttled" ? "1" : undefined}>
        {t[text]}
      </DoorAlert>
    )
  );
}
