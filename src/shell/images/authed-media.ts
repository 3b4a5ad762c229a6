// Shows the clinic's files on pages that don't come from the API's own origin. There an image element can't send the
// access token, so the file is fetched with the token and shown from a local address.
import { useEffect, useState } from "react";
import { portalFetch } from "../../data/api/portal/requests.ts";
import { onBackOnline } from "../../data/offline/back-online.ts";
import { apiBase } from "../../data/requests/api-fetch.ts";
import { withClinic } from "../../data/requests/clinic-of-page.ts";
import { staffFetch } from "../../data/requests/staff-fetch.ts";

export type MediaState = { src: string | null; failed: boolean };

const EMPTY: MediaState = { src: null, failed: false };

/** The path of a file that the API serves, given its full address or its path; null for other addresses. */
function mediaPath(address: string): string | null {
  const base = apiBase();
  const path = base && address.startsWith(base) ? address.slice(base.length) : address;
  return path.startsWith("/api/") ? path : null;
}

/** In the name of whoever the file is served to: a patient whose session has ended is not led to the staff's sign-in. */
export function authedMediaFetch(address: string, init?: RequestInit): Promise<Response> {
  const path = mediaPath(address) ?? address;
  return path.startsWith("/api/portal/") ? portalFetch(path, init) : staffFetch(path, init);
}

/**
 * An address that the browser can show; null while the file loads and when loading has failed. A file that isn't needed
 * yet is not fetched, and one that failed is fetched again when the server can be reached again.
 */
export function useAuthedMediaSrcState(address: string | null, isNeeded = true): MediaState {
  const path = apiBase() && address ? mediaPath(address) : null;
  const [fetched, setFetched] = useState<MediaState & { path: string | null }>({ ...EMPTY, path });
  const [attempt, setAttempt] = useState(0);

  useEffect(
    () => (fetched.failed ? onBackOnline(() => setAttempt((last) => last + 1)) : undefined),
    [fetched.failed],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt fetches the file again
  useEffect(() => {
    if (!path || !isNeeded) return;
    const leaving = new AbortController();
    let src: string | null = null;
    const show = (blob: Blob | null) => {
      if (leaving.signal.aborted) return;
      src = blob && URL.createObjectURL(blob);
      setFetched({ path, src, failed: !blob });
    };
    fetchBlob(path, leaving.signal).then(show, () => show(null));
    return () => {
      leaving.abort();
      if (src) URL.revokeObjectURL(src);
      setFetched({ ...EMPTY, path: null });
    };
  }, [path, isNeeded, attempt]);

  if (!path) return { src: address && withClinic(address), failed: false };
  // Never show the previous address's file for the new one.
  return fetched.path === path ? { src: fetched.src, failed: fetched.failed } : EMPTY;
}

export const useAuthedMediaSrc = (address: string | null): string | null =>
  useAuthedMediaSrcState(address).src;

async function fetchBlob(path: string, signal: AbortSignal): Promise<Blob | null> {
  const response = await authedMediaFetch(path, { cache: "no-store", signal });
  return response.ok ? response.blob() : null;
}
