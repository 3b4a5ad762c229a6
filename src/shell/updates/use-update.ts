// Looks for an update, and installs it or leads to its download, for banner, card and row.
import { useState } from "react";
import { reloadForUpdate } from "../boot/reload-for-update.ts";
import { mayLosePage } from "../boot/reload-page.ts";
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
    const { shell, artifactUrl, sha256, dismissKey } = result ?? {};
    let install: () => Promise<UpdateInstallOutcome | null>;
    if (shell === "web") install = reloadPages;
    else if (shell === "phone" && artifactUrl && sha256) {
      // Android ends the app to install it.
      if (!(await mayLosePage("goOn"))) return;
      install = () => installAndroidUpdate(artifactUrl, sha256);
    } else {
      openExternalUrl(tavrinWebsiteUrl(LEGAL_PATHS.download));
      return;
    }
    setBusy("working");
    setLast(null);
    const outcome = await install();
    setLast(outcome && { update: dismissKey, outcome });
    setBusy(null);
  };
  // Never show one update's outcome for the next.
  const outcome = last && last.update === result?.dismissKey ? last.outcome : null;
  return { busy, outcome, run };
}

/** Null when the page is loaded anew, or its person stays after all. */
const reloadPages = async (): Promise<UpdateInstallOutcome | null> =>
  (await reloadForUpdate()) ? null : { ok: false, state: "download-failed" };
