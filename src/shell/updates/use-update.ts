// Looks for an update, and installs it or leads to its download, for banner, card and row.
import { useState } from "react";
import { reloadForUpdate } from "../boot/reload-for-update.ts";
import { openExternalUrl } from "../bridges/phone-shell.ts";
import { tavrinWebsiteUrl } from "../routes/website.ts";
import { LEGAL_PATHS } from "../services/legal-paths.ts";
import { checkForUpdate, type UpdateCheckResult } from "./check-for-update.ts";
import { installAndroidUpdate, type UpdateInstallOutcome } from "./install-android-update.ts";

export type UpdateCheck = {
  phase: "idle" | "checking" | "done";
  /** The result of the latest check that has ended. */
  result: UpdateCheckResult | null;
  check(): Promise<void>;
};

export function useUpdateCheck(): UpdateCheck {
  const [phase, setPhase] = useState<UpdateCheck["phase"]>("idle");
  const [result, setResult] = useState<UpdateCheckResult | null>(null);
  const check = async () => {
    setPhase("checking");
    setResult(await checkForUpdate());
    setPhase("done");
  };
  return { phase, result, check };
}

export type UpdateAction = {
  busy: "working" | null;
  outcome: UpdateInstallOutcome | null;
  run(): Promise<void>;
};

/** A browser reloads the page, and the phone app installs the update itself. In the desktop app the download page opens. */
export function useUpdateAction(result: UpdateCheckResult | null): UpdateAction {
  const [busy, setBusy] = useState<UpdateAction["busy"]>(null);
  const [last, setLast] = useState<{ update?: string; outcome: UpdateInstallOutcome } | null>(null);
  const run = async () => {
    if (result?.shell === "web") {
      setBusy("working");
      setLast(null);
      const isThere = await reloadForUpdate();
      if (!isThere) setLast({ update: result.dismissKey, outcome: { ok: false, state: "download-failed" } });
      setBusy(null);
      return;
    }
    if (result?.shell !== "phone" || !result.artifactUrl || !result.sha256) {
      openExternalUrl(tavrinWebsiteUrl(LEGAL_PATHS.download));
      return;
    }
    setBusy("working");
    setLast(null);
    setLast({
      update: result.dismissKey,
      outcome: await installAndroidUpdate(result.artifactUrl, result.sha256),
    });
    setBusy(null);
  };
  // Never show one update's outcome for the next.
  const outcome = last && last.update === result?.dismissKey ? last.outcome : null;
  return { busy, outcome, run };
}
