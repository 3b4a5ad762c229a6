// Sends the bytes of a file to the address that the platform gave for it.
import type { UploadTarget } from "../records/media.ts";

/** `onProgress` gets the part that has arrived, 0 to 1. */
export async function putFile(
  _target: Pick<UploadTarget, "url" | "contentType">,
  _file: Blob,
  _onProgress?: (part: number) => void,
): Promise<void> {
  throw new Error("not built yet");
}
