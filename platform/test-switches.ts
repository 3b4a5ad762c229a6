// What tests do to the platform from outside: break the network, move the clock, end sessions, look at what was sent.
// Only runs that were started for tests have these switches.
import { setTimeout as wait } from "node:timers/promises";
import type { Hono } from "hono";
import { readFields, text } from "./core/fields.ts";
import { MEBIBYTE } from "./core/file-kinds.ts";
import { readOutbox } from "./core/outbox.ts";
import type { Platform } from "./core/platform.ts";
import { badRequest, notFound } from "./core/refusal.ts";
import { routesFor } from "./core/route.ts";
import { expireTokens, presentCode, revokeSessions } from "./hosted-auth/switches.ts";

/** For the next `times` requests to `path` (which may end in `*`): wait, then answer or break the connection. */
export type Rule = {
  method?: string;
  path: string;
  /** Every request when absent. A new rule for the same method and path replaces the old one; 0 lifts it. */
  times?: number;
  delayMs?: number;
  /** Sent instead of the real answer. The work is not done, unless `drop` is "after". */
  status?: number;
  /** A text is sent as it is, anything else as JSON. */
  body?: unknown;
  headers?: Record<string, string>;
  drop?: "before" | "after";
};

export type LogEntry = {
  method: string;
  /** With its query. */
  path: string;
  headers: Record<string, string>;
  /** JSON as its value, other text as it is, and for anything else, or a very long body, the number of bytes. */
  body: unknown;
  /** Null while the request runs, and when the connection was broken. */
  status: number | null;
};

/** Thrown through the whole application: the caller gets no answer, only a broken connection. */
export class ConnectionDropped extends Error {}

export class TestSwitches {
  readonly #platform: Platform;
  readonly #startAfresh: () => void;
  readonly #doWhatIsDue: () => void;
  #rules: Rule[] = [];
  #log: LogEntry[] = [];

  constructor(platform: Platform, startAfresh: () => void, doWhatIsDue: () => void) {
    this.#platform = platform;
    this.#startAfresh = startAfresh;
    this.#doWhatIsDue = doWhatIsDue;
  }

  /** Answers a request, changed as its rule says, and logs it. */
  async around(request: Request, work: () => Promise<Response>): Promise<Response> {
    const { pathname, search } = new URL(request.url);
    if (pathname.startsWith("/__test/")) return work();
    const entry: LogEntry = {
      method: request.method,
      path: pathname + search,
      headers: Object.fromEntries(request.headers),
      body: await readBody(request),
      status: null,
    };
    this.#log.push(entry);
    const answer = await this.#underRule(this.#takeRule(request.method, pathname), work);
    entry.status = answer.status;
    return answer;
  }

  async #underRule(rule: Rule | undefined, work: () => Promise<Response>): Promise<Response> {
    if (rule?.delayMs) await wait(rule.delayMs);
    if (rule?.drop === "before") throw new ConnectionDropped();
    const answer = rule?.drop === "after" || rule?.status === undefined ? await work() : null;
    if (rule?.status !== undefined) {
      return answerOf(rule);
    }
    if (!answer || rule?.drop === "after") throw new ConnectionDropped();
    return answer;
  }

  #takeRule(method: string, path: string): Rule | undefined {
    const rule = this.#rules.find(
      (rule) =>
        rule.times !== 0 &&
        (rule.method === undefined || rule.method === method) &&
        (rule.path.endsWith("*") ? path.startsWith(rule.path.slice(0, -1)) : path === rule.path),
    );
    if (rule?.times) rule.times--;
    return rule;
  }

  routes(app: Hono): void {
    const platform = this.#platform;
    const anybody = routesFor(app, platform, () => null);
    const done = { ok: true };

    anybody.post("/__test/reset", () => {
      this.#rules = [];
      this.#log = [];
      this.#startAfresh();
      return done;
    });
    anybody.post("/__test/rule", ({ body }) => {
      const rule = { ...body, path: readFields(body, { path: text() }).path } as Rule;
      this.#rules = this.#rules.filter(({ method, path }) => method !== rule.method || path !== rule.path);
      this.#rules.push(rule);
      return done;
    });
    anybody.post("/__test/clock", ({ body }) => {
      if (typeof body.advanceMs === "number") platform.clock.advance(body.advanceMs);
      else if (typeof body.now === "string" && Date.parse(body.now)) platform.clock.set(Date.parse(body.now));
      else throw badRequest("now or advanceMs");
      this.#doWhatIsDue();
      return { now: platform.clock.iso() };
    });
    anybody.post("/__test/sessions", ({ body }) => {
      const { email } = readFields(body, { email: text() });
      if (body.expire !== true && body.revoke !== true) throw badRequest("expire or revoke");
      const known = body.revoke === true ? revokeSessions(platform, email) : expireTokens(platform, email);
      if (!known) throw notFound();
      return done;
    });
    anybody.get("/__test/log", () => this.#log);
    anybody.delete("/__test/log", () => {
      this.#log = [];
      return done;
    });
    anybody.get("/__test/outbox", () => readOutbox(platform));
    anybody.get("/__test/totp", ({ query }) => {
      const present = presentCode(platform, query.get("email") ?? "");
      if (!present) throw notFound();
      return present;
    });
  }
}

function answerOf({ status = 200, headers, body = { error: "test_rule" } }: Rule): Response {
  if ([204, 205, 304].includes(status)) return new Response(null, { status, headers });
  return typeof body === "string"
    ? new Response(body, { status, headers })
    : Response.json(body, { status, headers });
}

async function readBody(request: Request): Promise<unknown> {
  // A copy of a large file would be in memory as a whole.
  const length = Number(request.headers.get("content-length"));
  if (length > MEBIBYTE) return `${length} bytes`;
  const bytes = await request.clone().arrayBuffer();
  if (bytes.byteLength === 0) return null;
  const size = `${bytes.byteLength} bytes`;
  if (bytes.byteLength > MEBIBYTE) return size;
  try {
    const text = new TextDecoder("utf-8", { fatal: true }).decode(bytes);
    try {
      return JSON.parse(text);
    } catch {
      return text;
    }
  } catch {
    return size;
  }
}
