// How an API route is written: a plain function of a call, which reads and writes the store and gives back the
// answer. Around it stands what holds for all: one request is one transaction, and the checks run in a fixed
// order (who asks, what he may, a creation sent again, the body), before the function looks at the records.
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
  /** The body as it came. */
  bytes: Uint8Array;
};

/**
 * A value is sent as JSON; a `Response` as it is. Every success has a body, so there is no "nothing", and a
 * promise would come after the transaction.
 */
export type Answer = (object & { then?: never }) | string | number | boolean | null;

/**
 * Must not wait for anything. A refusal that it throws undoes everything; one that has to leave something
 * behind, such as a counted attempt, is returned as its `answer()`.
 */
export type Handler<Who, Path extends string = string> = (call: Call<Who, Path>) => Answer;

export type Rules<Who> = {
  /** Everybody else gets 403. */
  may?: (who: Who) => boolean;
  /** The route makes a record: a repeated `clientRef` gets the first one, as it stands now. */
  creates?: Who extends { clinicId: string } ? Creation<Who> : never;
  /** The body is no JSON. */
  raw?: boolean;
};

export type Creation<Who> = {
  /** References are unique within a clinic and such a kind. */
  kind: string;
  /** Answers again for a record made earlier. */
  again(call: Call<Who>, id: string): Answer;
  /** Where the answer names the new record; `id` unless said. */
  idOf?(answer: Answer): string | undefined;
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
          const call: Call<Who, Path> = {
            platform,
            who,
            path: context.req.param() as Record<NamesIn<Path>, string>,
            url,
            query: url.searchParams,
            headers: request.headers,
            body: rules.raw ? {} : readFields(bytes),
            bytes,
          };
          const answer = rules.creates
            ? createOnce(rules.creates as Creation<Who>, call, handler)
            : handler(call);
          return answer instanceof Response ? answer : Response.json(answer);
        });
      });
    };
  return { get: on("GET"), post: on("POST"), put: on("PUT"), patch: on("PATCH"), delete: on("DELETE") };
}

function readFields(bytes: Uint8Array): Record<string, unknown> {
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

function createOnce<Who, Path extends string>(
  creation: Creation<Who>,
  call: Call<Who, Path>,
  handler: Handler<Who, Path>,
): Answer {
  const { store } = call.platform;
  const { clientRef } = call.body;
  if (clientRef === undefined || clientRef === null || clientRef === "") return handler(call);
  if (typeof clientRef !== "string" || clientRef.length > 100) throw badRequest("clientRef");
  const { clinicId } = call.who as { clinicId: string };
  const first = store.get<{ recordId: string }>(
    "select recordId from clientRefs where clinicId = ? and kind = ? and clientRef = ?",
    clinicId,
    creation.kind,
    clientRef,
  );
  if (first) return creation.again(call as Call<Who>, first.recordId);
  const answer = handler(call);
  const id = creation.idOf ? creation.idOf(answer) : (answer as { id?: string } | null)?.id;
  if (id) {
    store.run("insert into clientRefs values (?, ?, ?, ?)", clinicId, creation.kind, clientRef, id);
  }
  return answer;
}
