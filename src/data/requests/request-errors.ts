// How a failed call to the staff API reads: its message ends in "→ " and the status. The queue of waiting writes
// and the screens decide on that status; without one the server gave no answer to act on.

/** `refusal` is what the server said besides, for callers that tell refusals of one status apart. */
export const staffFailure = (path: string, outcome: number | string, refusal?: unknown) =>
  new Error(`/api/staff${path} → ${outcome}`, refusal ? { cause: refusal } : undefined);

export function statusOf(error: unknown): number | null {
  const status = error instanceof Error && /→ (\d{3})$/.exec(error.message)?.[1];
  return status ? Number(status) : null;
}

/** Whether a write that failed so may be sent again later. A success that could not be read is no refusal. */
export function isRetryable(status: number | null): boolean {
  return status === null || status < 400 || status >= 500 || status === 429 || status === 408;
}
