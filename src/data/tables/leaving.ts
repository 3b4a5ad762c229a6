// While somebody signs out, requests still under way come back as a lost session. For 20 seconds nobody
// chases it: the sign-out navigates by itself.

const LEAVING_MS = 20_000;

let leavingSince = Number.NEGATIVE_INFINITY;

/** Opens the window; a second call starts it anew. */
export function beginLeaving(): void {
  leavingSince = Date.now();
}

export function isLeaving(): boolean {
  return Date.now() - leavingSince < LEAVING_MS;
}
