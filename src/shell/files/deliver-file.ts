// Gives the person a file: as a download in a browser, through the share sheet in the phone app, into a folder of their
// choice in the desktop app. The result says whether they cancelled; a failure throws.
import { invokeDesktop, isDesktopShell, pickDirectory } from "../bridges/desktop-shell.ts";
import type { PhonePlugins } from "../bridges/phone-runtime.ts";
import { nativeShellPlugins } from "../bridges/phone-shell.ts";
import { shellErrorText } from "../bridges/shell-error.ts";
import { filenameFromDisposition, safeFileName, windowsFileName } from "./file-names.ts";

export type FileDeliveryResult = {
  seam: "web-anchor" | "phone-share" | "desktop-save";
  /** The person closed the chooser or the share sheet. */
  cancelled: boolean;
  /** Where the file is, if the shell tells. */
  path: string | null;
};

export class FileDeliveryError extends Error {
  override name = "FileDeliveryError";
  readonly seam: "phone-share" | "desktop-save";
  constructor(seam: "phone-share" | "desktop-save", message: string) {
    super(message);
    this.seam = seam;
  }
}

/** The phone app takes a file as one text, and longer ones than of such a file can't be made. */
const MOST_SHARED_BYTES = 400_000_000;

export class TooLargeForPhone extends FileDeliveryError {
  constructor() {
    super("phone-share", "the file is too large for the phone app");
  }
}

/** `chooserTitle` is the title of the folder chooser or the share sheet, in the person's language. */
export async function deliverFile(
  file: Blob,
  name: string,
  { chooserTitle }: { chooserTitle: string },
): Promise<FileDeliveryResult> {
  const safeName = safeFileName(name, "tavrin-export");
  if (isDesktopShell()) {
    try {
      return await saveInFolder(file, windowsFileName(safeName), chooserTitle);
    } catch (error) {
      if (error instanceof FileDeliveryError) throw error;
      // Without a folder chooser the desktop app can still download the file.
      return download(file, safeName);
    }
  }
  const plugins = nativeShellPlugins();
  return plugins ? share(plugins, file, safeName, chooserTitle) : download(file, safeName);
}

/**
 * Gives the person the document that the clinic has made for them, under the name that came with it. Throws when the clinic
 * has refused.
 */
export async function deliverAnswer(
  answer: Response,
  fallbackName: string,
  options: { chooserTitle: string },
): Promise<FileDeliveryResult> {
  if (!answer.ok) throw new Error(`${fallbackName} → ${answer.status}`);
  // Said before the file has come: on the line of a phone that takes hours.
  if (nativeShellPlugins() && Number(answer.headers.get("content-length")) > MOST_SHARED_BYTES) {
    void answer.body?.cancel();
    throw new TooLargeForPhone();
  }
  const name = filenameFromDisposition(answer.headers.get("content-disposition")) ?? fallbackName;
  return deliverFile(await answer.blob(), name, options);
}

async function saveInFolder(file: Blob, fileName: string, title: string): Promise<FileDeliveryResult> {
  const seam = "desktop-save";
  const destDir = await pickDirectory(title);
  if (destDir === null) return { seam, cancelled: true, path: null };
  const bytes = Array.from(new Uint8Array(await file.arrayBuffer()));
  try {
    const path = await invokeDesktop<string>("t7_save_file", { destDir, fileName, bytes });
    return { seam, cancelled: false, path };
  } catch (error) {
    throw new FileDeliveryError(seam, `could not save the file: ${shellErrorText(error)}`);
  }
}

async function share(
  { files, sharing }: PhonePlugins,
  file: Blob,
  name: string,
  dialogTitle: string,
): Promise<FileDeliveryResult> {
  const seam = "phone-share";
  const failed = (message: string) => new FileDeliveryError(seam, message);
  if (!files) throw failed("the Filesystem plugin is not in this build");
  if (!sharing) throw failed("the Share plugin is not in this build");

  const base64 = await base64Of(file);
  let path: string | undefined;
  try {
    path = (await files.writeToCache({ path: `tavrin-exports/${name}`, base64 }))?.address;
  } catch (error) {
    throw failed(`could not write the file: ${shellErrorText(error)}`);
  }
  if (!path) throw failed("the file was written but reported no location");
  try {
    await sharing.share({ title: name, address: path, dialogTitle });
    return { seam, cancelled: false, path };
  } catch (error) {
    if (/cancel|abort|dismiss/i.test(shellErrorText(error))) return { seam, cancelled: true, path };
    throw failed(`could not share the file: ${shellErrorText(error)}`);
  }
}

function base64Of(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onerror = () => reject(new Error("could not read the file bytes"));
    reader.onload = () => {
      const [, base64] = /^[^,]*,(.*)$/s.exec(String(reader.result)) ?? [];
      if (base64 === undefined) reject(new Error("unexpected FileReader result"));
      else resolve(base64);
    };
    reader.readAsDataURL(file);
  });
}

function download(file: Blob, name: string): FileDeliveryResult {
  const link = document.createElement("a");
  link.href = URL.createObjectURL(file);
  link.download = name;
  link.hidden = true;
  document.body.append(link);
  link.click();
  link.remove();
  // Some browsers read the file only after the click.
  setTimeout(() => URL.revokeObjectURL(link.href), 4000);
  return { seam: "web-anchor", cancelled: false, path: null };
}
