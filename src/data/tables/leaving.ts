// During a sign-out, requests that are still running report a lost session. For 20 seconds that is ignored, because the
// sign-out leaves the page by itself.

const LEAVING_MS = 20_000;

let leavingSince = Number.NEGATIVE_INFINITY;

/** Begins the 20 seconds; a second call begins them anew. */
export function beginLeaving(): void {
  leavingSince = Date.now();
}

export function isLeaving(): boolean {
  // The device's clock may have been set back since.
  return Math.abs(Date.now() - leavingSince) < LEAVING_MS;
}
