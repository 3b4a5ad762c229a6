// How a method of the clinic's data source is written. This one
//   updateVisit: plain<[id: Id, changes: VisitChanges], Visit>("PATCH", "/visits/{id}")
// takes an id and changes, sends the changes to /api/staff/visits/<id>, and returns a `Visit`. The function's name,
// here `plain`, says how refusals are handled.
import { readStaffPages } from "../../requests/staff-pages.ts";
import {
  staffRequestDeduped,
  staffRequestNoBody,
  staffRequestNoBodyStrict,
  staffRequestOrNull,
} from "../../requests/staff-requests.ts";

type Request<Args extends unknown[], Answer> = [
  method: "GET" | "POST" | "PATCH" | "PUT" | "DELETE",
  /** Each {…} stands for the next argument. */
  path: string | ((...args: Args) => string),
  rest?: {
    /** Makes the body. Without it the body is the argument after those in the path. */
    body?: (...args: Args) => object;
    /** The part of the answer that is wanted. */
    // biome-ignore lint/suspicious/noExplicitAny: what the server sent
    pick?: (answer: any) => Answer;
    /** Whether a read is so long that whatever somebody asks for meanwhile goes first. */
    isLong?: (...args: Args) => boolean;
  },
];

/** For callers that may send the same change again. Others get a new one in `staffFetch`. */
export type ClientRef = { clientRef?: string };

/** Fails when the server refuses. */
export const plain = <Args extends unknown[], Answer>(...request: Request<Args, Answer>) =>
  toMethod<Args, Answer>(staffRequestDeduped, request);

/** Null when the record is gone. */
export const orNull = <Args extends unknown[], Answer>(...request: Request<Args, Answer | null>) =>
  toMethod<Args, Answer | null>(staffRequestOrNull, request);

/** Nobody reads the answer; a record that is already gone counts as done. */
export const noBody = <Args extends unknown[]>(...request: Request<Args, void>) =>
  toMethod<Args, void>(staffRequestNoBody, request);

/** The same, but it fails when the record does not exist. */
export const noBodyStrict = <Args extends unknown[]>(...request: Request<Args, void>) =>
  toMethod<Args, void>(staffRequestNoBodyStrict, request);

/** Every page of a long list, the older items first. */
export const allPages = <Args extends unknown[], Item>(...request: Request<Args, Item[]>) =>
  toMethod<Args, Item[]>((path) => readStaffPages(path), request);

/** A list of the whole clinic, which comes in one answer: many pages take long on a slow line. */
export const wholeList = <Args extends unknown[], Item>(...request: Request<Args, Item[]>) =>
  toMethod<Args, Item[]>((path) => readStaffPages(path, null), request);

/** "?…" of the values that are given, or "". */
export function queryOf(values: Record<string, string | undefined>): string {
  const given = Object.entries(values).filter((entry): entry is [string, string] => Boolean(entry[1]));
  return given.length ? `?${new URLSearchParams(given)}` : "";
}

function toMethod<Args extends unknown[], Answer>(
  send: (path: string, init?: RequestInit) => Promise<unknown>,
  [method, path, { body, pick, isLong } = {}]: Request<Args, Answer>,
) {
  return async (...args: Args): Promise<Answer> => {
    let used = 0;
    const address =
      typeof path === "function"
        ? path(...args)
        : path.replace(/\{\w+\}/g, () => encodeURIComponent(String(args[used++])));
    const given = body ? body(...args) : args[used];
    // Anything but an object is ignored: a call like `ids.map(db.removeMedia)` also passes an index.
    const fields = typeof given === "object" && given ? given : undefined;
    // A read is sent without other options. Only then does it join an identical one that is still running.
    const ofRead = isLong?.(...args) ? ({ priority: "low" } as const) : undefined;
    const init = method === "GET" ? ofRead : { method, body: JSON.stringify(fields) };
    const answer = await send(address, init);
    return pick ? pick(answer) : (answer as Answer);
  };
}
