// One line for each method of the clinic's data source: what it takes, what it answers, how its refusals are
// handled (the function that begins the line) and its request under /api/staff.
import { newClientRef } from "../../requests/client-ref.ts";
import { readStaffPages } from "../../requests/staff-pages.ts";
import {
  staffRequestDeduped,
  staffRequestNoBody,
  staffRequestNoBodyStrict,
  staffRequestOrNull,
} from "../../requests/staff-requests.ts";

type Request<Args extends unknown[], Answer> = [
  method: "GET" | "POST" | "PATCH" | "PUT" | "DELETE",
  /** Each {name} stands for the next argument. */
  path: string | ((...args: Args) => string),
  rest?: {
    /** What is sent; without it, the argument behind those of the path. */
    body?: (...args: Args) => unknown;
    /** The part of the answer that is wanted. */
    // biome-ignore lint/suspicious/noExplicitAny: what the server sent
    pick?: (answer: any) => Answer;
  },
];

/** A lost session is renewed once, and a 5xx repeated once. */
export const plain = <Args extends unknown[], Answer>(...request: Request<Args, Answer>) =>
  toMethod<Args, Answer>(staffRequestDeduped, request);

/** A 5xx is not repeated: the first try may have done the work. */
export const plainNoRepeat = <Args extends unknown[], Answer>(...request: Request<Args, Answer>) =>
  toMethod<Args, Answer>((path, init) => staffRequestDeduped(path, init, { noRetry: true }), request);

/** Null when the record is gone. */
export const orNull = <Args extends unknown[], Answer>(...request: Request<Args, Answer | null>) =>
  toMethod<Args, Answer | null>(staffRequestOrNull, request);

export const orNullNoRepeat = <Args extends unknown[], Answer>(...request: Request<Args, Answer | null>) =>
  toMethod<Args, Answer | null>((path, init) => staffRequestOrNull(path, init, { noRetry: true }), request);

/** Nobody reads the answer; a record that is already gone counts as done. */
export const noBody = <Args extends unknown[]>(...request: Request<Args, void>) =>
  toMethod<Args, void>(staffRequestNoBody, request);

/** The same, but a record that is not there is a failure. */
export const noBodyStrict = <Args extends unknown[]>(...request: Request<Args, void>) =>
  toMethod<Args, void>(staffRequestNoBodyStrict, request);

/** Every page of a long list, the older items first. */
export const allPages = <Args extends unknown[], Item>(...request: Request<Args, Item[]>) =>
  toMethod<Args, Item[]>(readStaffPages, request);

/** Marks a new record, so that the server makes one of it however often the request reaches it. */
export const once = <Fields extends object>(fields: Fields & { clientRef?: string }) => ({
  ...fields,
  clientRef: fields.clientRef ?? newClientRef(),
});

/** "?…" of the values that are given, or "". */
export function queryOf(values: Record<string, string | undefined>): string {
  const given = Object.entries(values).filter((entry): entry is [string, string] => Boolean(entry[1]));
  return given.length ? `?${new URLSearchParams(given)}` : "";
}

function toMethod<Args extends unknown[], Answer>(
  send: (path: string, init?: RequestInit) => Promise<unknown>,
  [method, path, { body, pick } = {}]: Request<Args, Answer>,
) {
  return async (...args: Args): Promise<Answer> => {
    let used = 0;
    const address =
      typeof path === "function"
        ? path(...args)
        : path.replace(/\{\w+\}/g, () => encodeURIComponent(String(args[used++])));
    const fields = body ? body(...args) : args[used];
    // Anything else came along with a call like `ids.map(db.removeMedia)`.
    const sent = typeof fields === "object" ? JSON.stringify(fields) : undefined;
    // A read goes without options: only so does it join an identical one that is still running.
    const answer = await send(address, method === "GET" ? undefined : { method, body: sent });
    return pick ? pick(answer) : (answer as Answer);
  };
}
