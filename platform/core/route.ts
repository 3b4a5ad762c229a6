// An API route is a plain function: it takes a call, reads and writes the store, and returns the answer. What all
// routes share stands here: one request is one transaction, and checks come first, always in the same order (who asks,
// what they may do, whether the request is a repeated one, the body).
import type { Hono } from "hono";
import type { Platform } from "./platform.ts";
import { badRequest, Refusal } from "./refusal.ts";

export type Call<Who, Path extends string = string> = {
  platform: Platform;
  who: Who;
  /** The values of the `:names` in the path. */
  path: Record<NamesIn<Path>, string>;
  url: URL;
  query: URLSearchParams;
  headers: Headers;
  /** The fields of the JSON body; none for an empty one. */
  body: Record<string, unknown>;
  /** This change's `clientRef` was applied before. The body reads as empty, so nothing changes twice. */
  isRepeated: boolean;
  /** The body as it came. */
  bytes: Uint8Array;
};

/**
 * Sent as JSON, or as it is when it is a `Response`. The type leaves out undefined, because every success has a body,
 * and promises, because the transaction would end before them.
 */
export type Answer = (object & { then?: never }) | string | number | boolean | null;

/** Must not wait for anything. A refusal that it throws undoes all writes; one that it returns keeps them. */
export type Handler<Who, Path extends string = string> = (call: Call<Who, Path>) => Answer;

export type Rules<Who> = {
  /** Everybody else gets 403. */
  may?: (who: Who) => boolean;
  /** The body isn't JSON. */
  raw?: boolean;
};

/** How a record is made, once for each `clientRef`. */
export type Creation<Who, Path extends string = string> = {
  /** A `clientRef` is unique within a clinic and a kind. */
  kind: string;
  may?: (who: Who) => boolean;
  /** Answers the new record's id, or a refusal that keeps what was written. */
  make: (call: Call<Who, Path>) => string | Response;
  /** The route's answer, also for a repeated request. */
  read: (call: Call<Who, Path>, id: string) => Answer;
};

type NamesIn<Path extends string> = string extends Path
  ? string
  : Path extends `${string}:${infer Name}/${infer Rest}`
    ? Name | NamesIn<Rest>
    : Path extends `${string}:${infer Name}`
      ? Name
      : never;

export const clientRefTable = `
  create table if not exists clientRefs (
    clinicId text not null, kind text not null, clientRef text not null, recordId text not null,
    primary key (clinicId, kind, clientRef)
  ) without rowid;
`;

/** Routes whose caller is found, or refused, by `whoAsks`. */
export function routesFor<Who>(app: Hono, platform: Platform, whoAsks: (request: Request) => Who) {
  const on =
    (method: string) =>
    <Path extends string>(path: Path, handler: Handler<Who, Path>, rules: Rules<Who> = {}): void => {
      app.on(method, path as string, async (context) => {
        const bytes = new Uint8Array(await context.req.arrayBuffer());
        return platform.store.transaction(() => {
          const request = context.req.raw;
          const who = whoAsks(request);
          if (rules.may && !rules.may(who)) throw new Refusal(403, "forbidden");
          const url = new URL(request.url);
          const fields = rules.raw ? {} : readBody(bytes);
          const clientRef = fields.clientRef ?? url.searchParams.get("clientRef");
          const isRepeated = /^(PUT|PATCH|DELETE)$/.test(method) && wasChanged(platform, who, clientRef);
          const answer = handler({
            platform,
            who,
            path: context.req.param() as Record<NamesIn<Path>, string>,
            url,
            query: url.searchParams,
            headers: request.headers,
            body: isRepeated ? {} : fields,
            isRepeated,
            bytes,
          });
          return answer instanceof Response ? answer : Response.json(answer);
        });
      });
    };
  const post = on("POST");
  return {
    get: on("GET"),
    post,
    put: on("PUT"),
    patch: on("PATCH"),
    delete: on("DELETE"),
    /** A POST that makes a record of the caller's clinic. */
    create<Path extends string>(
      path: Path,
      creation: Who extends { clinicId: string } ? Creation<Who, Path> : never,
    ): void {
      post(path, (call) => createOnce(creation, call), { may: creation.may });
    },
  };
}

function readBody(bytes: Uint8Array): Record<string, unknown> {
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

/** Remembers a change's `clientRef`. Answers whether it was applied before. */
function wasChanged({ store }: Platform, who: unknown, clientRef: unknown): boolean {
  const clinicId = (who as { clinicId?: string } | null)?.clinicId;
  if (!clinicId || typeof clientRef !== "string" || clientRef.length > 100) return false;
  const row = { clinicId, kind: "change", clientRef, recordId: "" };
  return (
    store.run("insert or ignore into clientRefs values (:clinicId, :kind, :clientRef, :recordId)", row) === 0
  );
}

function createOnce<Who extends { clinicId: string }, Path extends string>(
  { kind, make, read }: Creation<Who, Path>,
  call: Call<Who, Path>,
): Answer {
  const { store } = call.platform;
  const { clinicId } = call.who;
  const clientRef = call.body.clientRef || null;
  if (clientRef !== null && (typeof clientRef !== "string" || clientRef.length > 100)) {
    throw badRequest("clientRef");
  }
  const first = store.get<{ recordId: string }>(
    "select recordId from clientRefs where clinicId = ? and kind = ? and clientRef = ?",
    clinicId,
    kind,
    clientRef,
  );
  if (first) return read(call, first.recordId);
  const recordId = make(call);
  if (recordId instanceof Response) return recordId;
  if (clientRef) store.insert("clientRefs", { clinicId, kind, clientRef, recordId });
  return read(call, recordId);
}
