// Opens a stored report: a PDF in a new tab, any other file as a download, or whatever the app around the pages has.
import { untilForgotten } from "../../data/page-memory.ts";
import { onAuthLoss } from "../../data/requests/auth-lost.ts";
import { canonicalExtForContentType, formatForExt } from "../../data/tables/media-formats.ts";
import { isDesktopShell } from "../bridges/desktop-shell.ts";
import { nativeShellPlugins } from "../bridges/phone-shell.ts";
import { shellErrorText } from "../bridges/shell-error.ts";
import { authedMediaFetch } from "../images/authed-media.ts";
import { deliverFile, type FileDeliveryResult } from "./deliver-file.ts";
import { extOf, filenameFromDisposition, safeFileName } from "./file-names.ts";

const PDF = "application/pdf";

export class ReportOpenError extends Error {
  override name = "ReportOpenError";
  readonly status: number;
  /** The HTTP status of a refused read, 415 for another type of file than expected, 0 for all else. */
  constructor(status: number, message: string, options?: ErrorOptions) {
    super(message, options);
    this.status = status;
  }
}

export type OpenedReport = { seam: FileDeliveryResult["seam"] | "web-tab"; cancelled: boolean };

/**
 * To be called in the click itself: later a browser opens no tab. `chooserTitle` is for the apps, as in `deliverFile`.
 */
export async function openReport(
  url: string,
  filename: string,
  chooserTitle: string,
  contentType = PDF,
): Promise<OpenedReport> {
  const name = reportFileName(filename, canonicalExtForContentType(contentType) ?? "bin");
  const tab = contentType === PDF ? openWaitingTab(name) : null;
  const stopWatching = tab && closeWhenLeft(tab);
  let report: { file: Blob; ext: string };
  try {
    report = await fetchReport(url, contentType);
  } catch (error) {
    tab?.close();
    if (error instanceof ReportOpenError) throw error;
    throw new ReportOpenError(0, shellErrorText(error) || "report fetch failed", { cause: error });
  } finally {
    stopWatching?.();
  }
  if (tab) {
    // They didn't want to wait.
    if (tab.closed) return { seam: "web-tab", cancelled: true };
    if (showIn(tab, report.file)) return { seam: "web-tab", cancelled: false };
  }
  const { seam, cancelled } = await deliverFile(report.file, reportFileName(filename, report.ext), {
    chooserTitle,
  });
  return { seam, cancelled };
}

/** The name with an ending that fits the file. "jpeg" is as good as "jpg". */
export function reportFileName(name: string, ext: string): string {
  const own = extOf(name);
  const format = formatForExt(ext);
  const fits = own === ext || (format !== null && formatForExt(own) === format);
  return safeFileName(fits || !name.trim() ? name : `${name}.${ext}`, `report.${ext}`);
}

/** A tab of this browser that waits for the file; null in the apps, and where the browser opens none or shows no PDF. */
function openWaitingTab(title: string): Window | null {
  if (isDesktopShell() || nativeShellPlugins() || navigator.pdfViewerEnabled === false) return null;
  let tab: Window | null = null;
  try {
    tab = window.open("", "_blank");
    if (!tab) return null;
    // So that nothing in the file can reach the app.
    tab.opener = null;
    const { document } = tab;
    document.title = title;
    document.body.textContent = "…";
    document.body.style.cssText =
      "margin:0;min-height:100vh;display:grid;place-items:center;background:#eee;color:#555;font:2rem sans-serif";
    return tab;
  } catch {
    tab?.close();
    return null;
  }
}

/** Closes the tab when the session has ended or this page is loaded again, because the file never comes then. */
function closeWhenLeft(tab: Window): () => void {
  const close = () => tab.close();
  const stopListening = onAuthLoss(close);
  const forgotten = untilForgotten();
  forgotten.addEventListener("abort", close);
  window.addEventListener("pagehide", close);
  return () => {
    stopListening();
    forgotten.removeEventListener("abort", close);
    window.removeEventListener("pagehide", close);
  };
}

async function fetchReport(url: string, expected: string): Promise<{ file: Blob; ext: string }> {
  // Whoever signs out gets no file any more.
  const answer = await authedMediaFetch(url, { cache: "no-store", signal: untilForgotten() });
  if (!answer.ok) throw new ReportOpenError(answer.status, `report stream → ${answer.status}`);
  const type = answer.headers.get("content-type")?.toLowerCase() ?? "";
  if (!type.startsWith(expected)) {
    throw new ReportOpenError(415, `report stream is ${type || "untyped"}, not ${expected}`);
  }
  const blob = await answer.blob();
  const file = blob.type === expected ? blob : new Blob([blob], { type: expected });
  const sentExt = extOf(filenameFromDisposition(answer.headers.get("content-disposition")) ?? "");
  const typeExt = canonicalExtForContentType(type.replace(/;.*/, "")) ?? canonicalExtForContentType(expected);
  return { file, ext: (sentExt !== "bin" && sentExt) || typeExt || "bin" };
}

/** The address lives as long as the tab, where somebody may load the file again or save it. */
function showIn(tab: Window, file: Blob): boolean {
  const address = URL.createObjectURL(file);
  try {
    tab.location.replace(address);
  } catch {
    URL.revokeObjectURL(address);
    tab.close();
    return false;
  }
  const watch = setInterval(() => {
    if (!tab.closed) return;
    clearInterval(watch);
    URL.revokeObjectURL(address);
  }, 1000);
  return true;
}
