// An API route is a plain function: it takes a call, reads and writes the store, and returns the answer. What all
// routes share stands here: one request is one transaction, and checks come first, always in the same order (who asks,
// what they may do, whether the request is a repeated one, the body).
//
// A transaction keeps everybody else waiting. Slow work, such as hashing a password, is done before it: a route's rule
// `prepare` may wait for a result, which is then handed to the route.
import { hash } from "node:crypto";
import type { Hono } from "hono";
import { orNull, readFields, text } from "./fields.ts";
import { DISK_FULL } from "./files.ts";
import type { Platform } from "./platform.ts";
import { Refusal } from "./refusal.ts";
import {
  MAX_STRANGERS_BYTES,
  parseFields,
  type ReceivedFile,
  readBytes,
  receiveFile,
} from "./request-body.ts";

/** Somebody may lose the right while they work. */
const NOT_THEIRS = {
  messageEn: "Your role at the clinic doesn’t allow this. If it was changed just now, reload the page.",
  messageAr: "دورك في العيادة لا يسمح بهذا. إذا تغيّر دورك الآن فأعد تحميل الصفحة.",
};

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
  /** The body of a route that takes files. It is unfinished, and deleted after the answer unless the route finishes it. */
  file: ReceivedFile;
  /** Aborted when the caller has gone, so that long work can stop. */
  signal: AbortSignal;
};

/**
 * Sent as JSON, or as it is when it is a `Response`. The type leaves out undefined, because every success has a body,
 * and promises, because the transaction would end before them.
 */
export type Answer = (object & { then?: never }) | string | number | boolean | null;

/** Must not wait for anything. A refusal that it throws undoes all writes; one that it returns keeps them. */
export type Handler<Who, Path extends string = string, Prepared = undefined> = (
  call: Call<Who, Path>,
  prepared: Prepared,
) => Answer;

export type Rules<Who, Path extends string = string, Prepared = undefined> = {
  /** Everybody else gets 403. */
  may?: (who: Who) => boolean;
  /** The body is a file of at most so many bytes, and not JSON. */
  fileBytes?: (who: Who) => number;
  /** The file is here already, so this one is only compared with it: there may be no room for a second. */
  hasFile?: (who: Who) => boolean;
  /** The route only copies the file. It isn't flushed then: a slow disk would take twice as long for an archive. */
  copiesFile?: boolean;
  /** Refuses such a file by its first bytes, before the rest has come. */
  checkStart?: (call: Call<Who, Path>, start: Uint8Array) => void;
  /** For clients that send a file again as long as they get the usual 507. */
  statusWhenFull?: number;
  /** Whether this read takes longer the more records the clinic has. See `long-reads.ts`. Its area is loaded by `long-read-thread.ts`. */
  isLong?: (query: URLSearchParams) => boolean;
  /** The largest JSON body, for a route that needs more than the others. */
  maxBytes?: number;
  /**
   * The slow part of the work. It writes nothing to the store, and the route must not rely on what it read there: others
   * may have changed it since.
   */
  prepare?: (call: Call<Who, Path>) => Promise<Prepared>;
  /** Waited for once all is stored, and before the answer: slow work that the caller relies on from then on. */
  complete?: (call: Call<Who, Path>) => Promise<void>;
};

/** How a record is made, once for each `clientRef`. */
export type Creation<Who, Path extends string = string, Prepared = undefined> = Pick<
  Rules<Who, Path, Prepared>,
  "may" | "prepare"
> & {
  /** A `clientRef` is unique within a clinic, a kind, and the patient or other record that the request names. */
  kind: string;
  /** Answers the new record's id, or a refusal that keeps what was written. */
  make: (call: Call<Who, Path>, prepared: Prepared) => string | Response;
  /** The route's answer, also for a repeated request. */
  read: (call: Call<Who, Path>, id: string) => Answer;
};

/** What belongs to every request of some routes, in its transaction. `route` is its method and path. */
export type Around<Who> = (route: string, call: Call<Who>, work: () => Answer) => Answer;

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

const NO_FILE: ReceivedFile = { key: "", bytes: 0, sha256: "" };

/** How long the answer to an action is remembered. Nobody sends one again later than this. */
const ACTION_MS = 10 * 60_000;
/** Anybody may send actions. A clinic's staff never send so many in that time. */
const MAX_ANSWERS = 10_000;

/**
 * Routes whose caller is found, or refused, by `whoAsks`. Only those for people who are signed in may take a larger JSON body
 * than a stranger's.
 */
export function routesFor<Who>(
  app: Hono,
  platform: Platform,
  whoAsks: (request: Request) => Who,
  maxBytes = MAX_STRANGERS_BYTES,
  around: Around<Who> = (_route, _call, work) => work(),
) {
  const answerOnce = rememberAnswers(platform);
  /** `isAction`: a POST that makes no record. */
  const on =
    (method: string, isAction = false) =>
    <Path extends string, Prepared = undefined>(
      path: Path,
      handler: Handler<Who, Path, Prepared>,
      rules: Rules<Who, Path, Prepared> = {},
    ): void => {
      app.on(method, path as string, async (context) => {
        const request = context.req.raw;
        const admit = () => {
          const who = whoAsks(request);
          if (rules.may && !rules.may(who)) throw new Refusal(403, "forbidden", NOT_THEIRS);
          return who;
        };
        // Before the body is read: strangers can't make us take in a large one.
        const who = admit();
        const url = new URL(request.url);
        const { longReads } = platform;
        if (longReads && rules.isLong?.(url.searchParams) && longReads.areBeside(platform)) {
          return longReads.answer(platform, request);
        }
        const call: Call<Who, Path> = {
          platform,
          who,
          path: context.req.param() as Record<NamesIn<Path>, string>,
          url,
          query: url.searchParams,
          headers: request.headers,
          body: {},
          isRepeated: false,
          file: NO_FILE,
          signal: request.signal,
        };
        try {
          if (rules.fileBytes) {
            const checkStart = (start: Uint8Array) => rules.checkStart?.(call, start);
            const files = rules.hasFile?.(who) ? null : platform.files;
            const isKept = !rules.copiesFile;
            call.file = await receiveFile(request, files, rules.fileBytes(who), checkStart, isKept);
          } else {
            call.body = parseFields(await readBytes(request, rules.maxBytes ?? maxBytes));
          }
          const work = async () => {
            const prepared = (await rules.prepare?.(call)) as Prepared;
            const answer = platform.store.transaction(() => {
              // Asked again, because the caller's session may have ended while we waited.
              call.who = admit();
              if (/^(PUT|PATCH|DELETE)$/.test(method) && wasChanged(call)) {
                call.isRepeated = true;
                call.body = {};
              }
              const answer = around(`${method} ${path}`, call as Call<Who>, () => handler(call, prepared));
              return answer instanceof Response ? answer : Response.json(answer);
            });
            await rules.complete?.(call);
            return answer;
          };
          return await (isAction ? answerOnce(call, work) : work());
        } catch (error) {
          const isFull = error instanceof Refusal && error.code === DISK_FULL;
          throw isFull && rules.statusWhenFull ? new Refusal(rules.statusWhenFull, DISK_FULL) : error;
        } finally {
          if (call.file !== NO_FILE) platform.files.removeUnfinished(call.file.key);
        }
      });
    };
  const postRecord = on("POST");
  return {
    get: on("GET"),
    post: on("POST", true),
    put: on("PUT"),
    patch: on("PATCH"),
    delete: on("DELETE"),
    /** A POST that makes a record of the caller's clinic. */
    create<Path extends string, Prepared = undefined>(
      path: Path,
      creation: Who extends { clinicId: string } ? Creation<Who, Path, Prepared> : never,
    ): void {
      const { may, prepare } = creation;
      postRecord(path, (call, prepared: Prepared) => createOnce(creation, call, prepared), {
        may,
        prepare: prepare && ((call) => prepareOnce(creation, call)),
      });
    },
  };
}

/**
 * An action that is sent again with its `clientRef` gets the first answer again, also while the first one is still being
 * carried out. In memory only: an answer may hold a new password. Strangers must send the very same again: the answer to a
 * sign-in is a session, and only the right password may get it.
 */
function rememberAnswers({ clock }: Platform) {
  /** The oldest first, so that nobody's request walks through all of them. */
  const answers = new Map<string, { answer: Promise<Response>; until: number }>();
  return async (call: Call<unknown>, work: () => Promise<Response>): Promise<Response> => {
    const clientRef = readClientRef(call);
    if (!clientRef) return work();
    for (const [name, { until }] of answers) {
      if (until >= clock.now() && answers.size <= MAX_ANSWERS) break;
      answers.delete(name);
    }
    const whose = (call as Call<Asker>).who?.clinicId ?? hash("sha256", JSON.stringify(call.body));
    const name = [whose, call.url.pathname, clientRef].join(" ");
    const first = answers.get(name)?.answer;
    const known = first && (await first.catch(() => null));
    if (known) return known.clone();
    const answer = work();
    answers.delete(name); // or it would keep its former place
    answers.set(name, { answer, until: clock.now() + ACTION_MS });
    const isDone = await answer.then(
      ({ ok, headers }) => ok && headers.get("content-type") === "application/json",
      () => false,
    );
    // What was refused may be tried again, and large files aren't kept.
    if (!isDone && answers.get(name)?.answer === answer) answers.delete(name);
    return (await answer).clone();
  };
}

/** A request without a body has its `clientRef` in the address. */
function readClientRef({ body, query }: Call<unknown>): string | null {
  const given = { clientRef: body.clientRef ?? query.get("clientRef") };
  return readFields(given, { clientRef: orNull(text(100)) }).clientRef || null;
}

/** Patients who ask themselves are named by their session. */
type Asker = { clinicId: string; patientId?: string };

/** As the table stores it: a form that is sent for another patient makes another record. */
function storedRef({ who, path, body }: Call<Asker>, clientRef: string): string {
  const ids = Object.values(path);
  const patientId = who.patientId ?? body.patientId;
  if (ids.length === 0 && typeof patientId === "string") ids.push(patientId);
  return [...ids.filter(Boolean), clientRef].join(" ");
}

/** Remembers a change's `clientRef`. Answers whether it was applied before. */
function wasChanged(call: Call<unknown>): boolean {
  const ofClinic = call as Call<Asker>;
  if (!ofClinic.who?.clinicId) return false;
  if (findFirst("change", ofClinic)) return true;
  rememberRef("change", ofClinic, "");
  return false;
}

/**
 * What an earlier request with the same `clientRef` has made. Those that named nobody, and those of earlier versions, are
 * remembered by the reference alone.
 */
function findFirst(kind: string, call: Call<Asker>): { recordId: string } | undefined {
  const clientRef = readClientRef(call);
  if (!clientRef) return undefined;
  return call.platform.store.get(
    "select recordId from clientRefs where clinicId = ? and kind = ? and clientRef in (?, ?)",
    call.who.clinicId,
    kind,
    storedRef(call, clientRef),
    clientRef,
  );
}

function rememberRef(kind: string, call: Call<Asker>, recordId: string): void {
  const given = readClientRef(call);
  if (!given) return;
  const clientRef = storedRef(call, given);
  call.platform.store.insert("clientRefs", { clinicId: call.who.clinicId, kind, clientRef, recordId });
}

/** A repeated request makes nothing, so there is nothing to prepare. */
async function prepareOnce<Who extends { clinicId: string }, Path extends string, Prepared>(
  { kind, prepare }: Creation<Who, Path, Prepared>,
  call: Call<Who, Path>,
): Promise<Prepared> {
  return (findFirst(kind, call) ? undefined : await prepare?.(call)) as Prepared;
}

function createOnce<Who extends { clinicId: string }, Path extends string, Prepared>(
  { kind, make, read }: Creation<Who, Path, Prepared>,
  call: Call<Who, Path>,
  prepared: Prepared,
): Answer {
  const first = findFirst(kind, call);
  if (first) return read(call, first.recordId);
  const recordId = make(call, prepared);
  if (recordId instanceof Response) return recordId;
  rememberRef(kind, call, recordId);
  return read(call, recordId);
}
