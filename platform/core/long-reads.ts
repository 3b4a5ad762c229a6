// Reads that take longer the more records a clinic has. In a large one they are answered on threads that only read, so
// that nobody else waits meanwhile. Each sees all that was stored before it was asked.
import { Readable } from "node:stream";
import type { Platform, PlatformSettings } from "./platform.ts";
import { besideServer } from "./side-thread.ts";

/** In a smaller store even the longest read is done before people feel it, and sooner than a thread begins. */
const LARGE_BYTES = 16 * 1024 ** 2;

/** The next one begins only when all others are busy, so a short list seldom waits for a year's figures. */
const MOST_THREADS = 3;

/** Long enough that nobody waits for a thread to begin again on an ordinary day. */
const REST_MS = 60 * 60_000;

/** Far longer than any read takes. */
const LIMIT_MS = 2 * 60_000;

/** A request, as far as reads need it, and what the thread must know of the platform. */
export type LongRead = { url: string; headers: [string, string][]; settings: PlatformSettings; now: number };
export type ReadAnswer = { status: number; headers: [string, string][]; body: ArrayBuffer };

const PIECE_BYTES = 256 * 1024;

/** Sending many megabytes at once would hold others up as well. */
function* inPieces(body: ArrayBuffer): Generator<Uint8Array> {
  for (let at = 0; at < body.byteLength; at += PIECE_BYTES) {
    yield new Uint8Array(body, at, Math.min(PIECE_BYTES, body.byteLength - at));
  }
}

export class LongReads {
  readonly #threads;

  /** `script` answers each `LongRead` with a `ReadAnswer`. */
  constructor(script: URL) {
    this.#threads = Array.from({ length: MOST_THREADS }, () => ({
      read: besideServer<LongRead, ReadAnswer>(script, { restMs: REST_MS }),
      waiting: 0,
    }));
  }

  areBeside = ({ store }: Platform): boolean => store.bytes() > LARGE_BYTES;

  async answer({ settings, clock }: Platform, { url, headers }: Request): Promise<Response> {
    const thread = this.#threads.reduce((best, other) => (other.waiting < best.waiting ? other : best));
    thread.waiting++;
    try {
      const asked = { url, headers: [...headers], settings, now: clock.now() };
      const { body, ...rest } = await thread.read(asked, LIMIT_MS);
      // An answer that says that nothing has changed must have no body, not even an empty one.
      const pieces = body.byteLength > 0 ? Readable.toWeb(Readable.from(inPieces(body))) : null;
      return new Response(pieces as ReadableStream | null, rest);
    } finally {
      thread.waiting--;
    }
  }

  async end(): Promise<void> {
    await Promise.all(this.#threads.map(({ read }) => read.end()));
  }
}
