// Says why the sign-in service did not look at what was typed. Its colours are neutral, because nothing was wrong.
import { DoorAlert } from "./FrontDoor.tsx";
import type { LoginCopy } from "./login-copy.ts";

export function NoAnswerAlert({ problem, t }: { problem: string | null | undefined; t: LoginCopy }) {
  if (problem === "throttled") {
    return (
      <DoorAlert tone="neutral" data-lo-fail-throttled="1">
        {t.failThrottled}
      </DoorAlert>
    );
  }
  return problem === "unreached" ? <DoorAlert tone="neutral">{t.failUnreached}</DoorAlert> : null;
}
