// Sends the bytes of a file to the address that the platform gave for it.
import type { UploadTarget } from "../records/media.ts";
import { ApiNetworkError, apiXhrTarget } from "./api-fetch.ts";
import { noteSignOfLife } from "./silence.ts";

/** Connections can die without a word, above all while a phone sleeps. The browser would go on waiting for a long time. */
const SILENT_AT_MOST_MS = 120_000;

/**
 * `onProgress` gets the part that has been sent, 0 to 1, and `signal` ends the sending. Throws an `ApiNetworkError` when
 * no answer came: the file may have arrived or not. The message of a refusal ends in "→ " and the status, and its cause is
 * the answer's body. Anybody with the address can write to it, so no error holds it.
 */
export async function putFile(
  { url, contentType }: Pick<UploadTarget, "url" | "contentType">,
  file: Blob,
  onProgress?: (part: number) => void,
  signal?: AbortSignal,
): Promise<void> {
  // One of the API's own paths needs the access token. A signed address works without it and must not get it.
  const target = url.startsWith("/") ? await apiXhrTarget(url) : { url, headers: {} };
  const { status, responseText } = await send(target, contentType, file, onProgress, signal);
  if (status === 0) throw new ApiNetworkError("PUT", navigator.onLine === false, undefined);
  if (status < 200 || status > 299) throw new Error(`PUT → ${status}`, { cause: parse(responseText) });
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The status is 0 when there was no answer. `fetch` tells no progress. */
function send(
  { url, headers }: { url: string; headers: Record<string, string> },
  contentType: string,
  file: Blob,
  onProgress?: (part: number) => void,
  signal?: AbortSignal,
): Promise<Pick<XMLHttpRequest, "status" | "responseText">> {
  return new Promise((resolve) => {
    if (signal?.aborted) return resolve({ status: 0, responseText: "" });
    const request = new XMLHttpRequest();
    request.open("PUT", url);
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    request.setRequestHeader("content-type", contentType);
    const end = () => request.abort();
    let silence = setTimeout(end, SILENT_AT_MOST_MS);
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      clearTimeout(silence);
      silence = setTimeout(end, SILENT_AT_MOST_MS);
      // A large file fills a slow line, and answers take longer.
      noteSignOfLife();
      if (lengthComputable && total > 0) onProgress?.(loaded / total);
    };
    request.onloadend = () => {
      clearTimeout(silence);
      signal?.removeEventListener("abort", end);
      resolve(request);
    };
    signal?.addEventListener("abort", end);
    request.send(file);
  });
}
