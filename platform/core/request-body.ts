// Reads a request's body, and never more of it than is allowed.
import { MEBIBYTE } from "./file-kinds.ts";
import { badRequest, Refusal } from "./refusal.ts";

/** For people who are signed in. Larger bodies would keep everybody waiting while they are parsed. */
export const MAX_FIELDS_BYTES = 4 * MEBIBYTE;
/** For what anybody may send, such as a sign-in: some megabytes of brackets take half a second to parse. */
export const MAX_STRANGERS_BYTES = MEBIBYTE / 16;

export async function readBytes(request: Request, maxBytes: number): Promise<Uint8Array> {
  const tooLarge = () => new Refusal(413, "too_large", { maxBytes });
  if (Number(request.headers.get("content-length")) > maxBytes) throw tooLarge();
  const pieces: Uint8Array[] = [];
  let size = 0;
  try {
    for await (const piece of request.body ?? []) {
      // Counted as well, because a body may come without its length.
      size += piece.length;
      if (size > maxBytes) throw tooLarge();
      pieces.push(piece);
    }
  } catch (error) {
    // The sender hung up in the middle. Nobody reads this answer, and nothing is wrong here.
    if ((error as NodeJS.ErrnoException).code === "ECONNRESET") throw new Refusal(400, "incomplete");
    throw error;
  }
  return Buffer.concat(pieces);
}

/** The fields of a JSON body; none for an empty one. */
export function parseFields(bytes: Uint8Array): Record<string, unknown> {
  const text = new TextDecoder().decode(bytes);
  if (text.trim() === "") return {};
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    throw new Refusal(400, "bad_json");
  }
  if (typeof value !== "object" || value === null || Array.isArray(value)) {
    throw badRequest("the body must be a JSON object");
  }
  return value as Record<string, unknown>;
}

/** The fields of a form that a browser sends without a script. */
export const readForm = async (request: Request): Promise<URLSearchParams> =>
  new URLSearchParams(new TextDecoder().decode(await readBytes(request, MAX_STRANGERS_BYTES)));
