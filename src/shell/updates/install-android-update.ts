// Gives a published package to the phone app's own updater, which downloads it, checks it and opens Android's
// installer. It never throws: every failure is an outcome with a message for the person.
import { apiUrl } from "../../data/requests/api-fetch.ts";
import { nativeShellPlugins } from "../bridges/phone-shell.ts";
import { shellErrorText } from "../bridges/shell-error.ts";

export type UpdateInstallOutcome = {
  ok: boolean;
  state:
    | "installer-opened"
    | "needs-permission"
    | "hash-mismatch"
    | "download-failed"
    | "unsupported"
    | "error";
  message?: string;
};

export async function installAndroidUpdate(path: string, sha256: string): Promise<UpdateInstallOutcome> {
  const updater = nativeShellPlugins()?.TavrinUpdater;
  if (!updater?.installApk) return { ok: false, state: "unsupported" };

  let url: string;
  try {
    // `apiUrl` throws for an address outside the API's own origin.
    url = new URL(apiUrl(path), window.location.origin).href;
  } catch (error) {
    return { ok: false, state: "error", message: shellErrorText(error) };
  }

  try {
    const state = (await updater.installApk({ url, sha256 }))?.state ?? "installer-opened";
    if (state === "installer-opened") return { ok: true, state };
    if (state === "needs-permission") return { ok: false, state };
    return { ok: false, state: "error", message: state };
  } catch (error) {
    const message = shellErrorText(error);
    if (/sha256|hash/i.test(message)) return { ok: false, state: "hash-mismatch", message };
    if (/download|http/i.test(message)) return { ok: false, state: "download-failed", message };
    return { ok: false, state: "error", message };
  }
}
