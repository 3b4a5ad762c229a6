// The error of a failed call to the staff API. Its message ends in "→ " and the status, by which the queue of waiting
// writes and the screens decide what to do. Without a status there was no usable answer.

/** `refusal` is the body of the answer, for callers to whom the status does not say enough. */
export const staffFailure = (path: string, outcome: number | string, refusal?: unknown) =>
  new Error(`/api/staff${path} → ${outcome}`, refusal ? { cause: refusal } : undefined);

export function statusOf(error: unknown): number | null {
  const status = error instanceof Error && /→ (\d{3})$/.exec(error.message)?.[1];
  return status ? Number(status) : null;
}

/** What a proxy answers while the clinic's platform behind it is away, such as during a restart. */
const PLATFORM_IS_AWAY = [502, 503, 504];

export const isPlatformAway = (status: number | null): boolean =>
  status !== null && PLATFORM_IS_AWAY.includes(status);

/** Whether a proxy has answered instead of the clinic, whose own refusals have a code. */
export const isProxysAnswer = (error: unknown): boolean =>
  isPlatformAway(statusOf(error)) && codeOf(error) === null;

/** The record no longer exists, or is another clinic's. */
export const isGone = (error: unknown): boolean => statusOf(error) === 404;

/** The server's own word for the refusal, such as "email_in_use". */
export function codeOf(error: unknown): string | null {
  const { cause } = error instanceof Error ? error : {};
  const { error: code, reason } = (cause ?? {}) as Record<string, unknown>;
  return ([code, reason].find((word) => typeof word === "string") as string | undefined) ?? null;
}

/** What the server says to people, when it has words for them. */
export function wordsOf(error: unknown): { messageAr?: string; messageEn?: string } {
  const { cause } = error instanceof Error ? error : {};
  const { messageAr, messageEn } = (cause ?? {}) as Record<string, unknown>;
  return typeof messageAr === "string" && typeof messageEn === "string" ? { messageAr, messageEn } : {};
}

/**
 * Whether the clinic certainly doesn't have what was to be saved: it was neither sent nor kept on this device. Also when
 * the error's cause says so.
 */
export function isUnsent(error: unknown): boolean {
  const cause = error instanceof Error ? error.cause : null;
  return [error, cause].some((each) => (each as { isUnsent?: unknown } | null)?.isUnsent === true);
}

/** Whether a write that failed with this status may be sent again. Below 400 only the answer could not be read. */
export function isRetryable(status: number | null): boolean {
  return status === null || status < 400 || status >= 500 || status === 429 || status === 408;
}
