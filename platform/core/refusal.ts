// A handler throws a refusal to undo its transaction; the caller gets `{"error": code}`. To keep what was written,
// such as a counted attempt, the handler returns the refusal's `answer()` instead.
export class Refusal extends Error {
  readonly status: number;
  readonly code: string;
  /** Further fields of the answer's body. */
  readonly more: Record<string, unknown>;

  constructor(status: number, code: string, more: Record<string, unknown> = {}) {
    super(`${status} ${code}`);
    this.status = status;
    this.code = code;
    this.more = more;
  }

  /** `retryAfter`, in seconds, also becomes the header of that name. */
  answer(): Response {
    const { retryAfter } = this.more;
    const headers: HeadersInit = retryAfter ? { "retry-after": String(retryAfter) } : {};
    return Response.json({ error: this.code, ...this.more }, { status: this.status, headers });
  }
}

/** The client finds in `reason` why a change of a booking or of the log isn't possible. */
export const refused = (status: number, reason: string, more: Record<string, unknown> = {}) =>
  new Refusal(status, reason, { reason, ...more });
/** `words`: what people read, if the client can't tell them more. */
export const badRequest = (detail: string, words: object = {}) =>
  new Refusal(400, "bad_request", { detail, ...words });
export const notFound = () => new Refusal(404, "not_found");
