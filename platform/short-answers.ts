// Records travel as short as they can: not at all to whoever has the same answer, and else compressed, a tenth of their size.
// On a slow line that is the time that a list takes.
import { hash } from "node:crypto";
import { promisify } from "node:util";
import { gzip } from "node:zlib";

/** What fits into one packet arrives no sooner if it is smaller. */
const SMALL_BYTES = 1400;

/** Higher levels take several times as long and save a tenth: a desk beside the server would wait for that. */
const QUICK_LEVEL = 3;

/** Not the sign-in's: compressed, the length of an answer tells something about the secrets in it. */
const isCompressible = (path: string) => /^\/api\/(?!auth\/)/.test(path);

export async function shortenAnswer(request: Request, answer: Response): Promise<Response> {
  const isJson = answer.headers.get("content-type")?.startsWith("application/json");
  // Long reads are shortened on the thread that answers them.
  const isDone = answer.headers.has("vary");
  if (!isJson || isDone || !isCompressible(new URL(request.url).pathname)) return answer;
  const headers = new Headers(answer.headers);
  headers.append("vary", "accept-encoding");
  const { status, body } = answer;
  if (!body) return new Response(null, { status, headers });
  const bytes = new Uint8Array(await answer.arrayBuffer());
  if (bytes.length <= SMALL_BYTES) return new Response(bytes, { status, headers });
  headers.delete("content-length");
  if (request.method === "GET" && status === 200) {
    // Made of the whole answer, so two people have the same tag only if they are told the same.
    const tag = hash("sha256", bytes, "base64url");
    // Weak, because it is the same for the compressed answer.
    headers.set("etag", `W/"${tag}"`);
    if (request.headers.get("if-none-match")?.includes(tag)) {
      headers.delete("content-type");
      return new Response(null, { status: 304, headers });
    }
  }
  if (!/\bgzip\b/.test(request.headers.get("accept-encoding") ?? "")) {
    return new Response(bytes, { status, headers });
  }
  headers.set("content-encoding", "gzip");
  // On another thread, so nobody else waits for it.
  return new Response(new Uint8Array(await promisify(gzip)(bytes, { level: QUICK_LEVEL })), {
    status,
    headers,
  });
}
