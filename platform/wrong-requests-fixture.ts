// For tests: what else may arrive in place of a right request. A client may send anything, and the platform must take it
// or refuse it. If it fails instead, the client keeps the write and sends the same again and again. Nor may anything that it has
// taken keep the clinic's archives from coming back: nobody would notice before they need one.
import { vi } from "vitest";
import { restoreAtOnce } from "./areas/exports/archive-fixture.ts";
import type { openClinic } from "./clinic-fixture.ts";
import { seats } from "./seed/people.ts";

type Clinic = Pick<ReturnType<typeof openClinic>, "platform" | "fetch">;

/** The id of a record that another clinic has. */
const foreignId = seats.secondOwner.id;

const wrongValues: unknown[] = [
  ...["", "\ud800", "x".repeat(120_000), "2025-02-30", "9999-12-31T23:59:59Z"],
  ...[`pending:${crypto.randomUUID()}`, foreignId],
  ...[null, true, -1, 2 ** 53, 1e300, [null], {}, { toString: null }],
];

/** Sends the request with a wrong value in every place, and undoes what it did. Answers a line for each failure. */
export async function failuresOf(clinic: Clinic, request: Request): Promise<string[]> {
  const { method, headers } = request;
  // Under its own name, the platform would remember the answer to what is undone here.
  const url = request.url.replace(/[?&]clientRef=[^&]*/, "");
  const { clientRef: _, ...body } = await fieldsOf(request);
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const failures: string[] = [];
  const send = async (address: string, fields: object, what: string, before?: () => void) => {
    const sent = method === "GET" ? {} : { body: JSON.stringify(fields) };
    const request = new Request(address, { method, headers, ...sent });
    const { status } = await undoing(clinic, () => clinic.fetch(request), before);
    if (status === 500) failures.push(`${method} ${address} with ${what}: ${log.mock.lastCall?.[0]}`);
    return status;
  };
  const names = await namesReadIn(body, () => send(url, body, "right values"));
  // All routes read it in the same place.
  names.delete("clientRef");
  const taken: Record<string, string> = { clientRef: foreignId };
  for (const value of wrongValues) {
    const shown = JSON.stringify(value).slice(0, 50);
    for (const name of names) {
      const status = await send(url, { ...body, [name]: value }, `${name} = ${shown}`);
      if (value === foreignId && status < 400) taken[name] = value;
    }
    if (typeof value !== "string" || value.length > 1000) continue;
    // The ids in the path, and the values in the query.
    for (const { 0: right, index } of url.matchAll(/[0-9a-f-]{36}|(?<==)[^&]*/g)) {
      const wrong = encodeURIComponent(value.toWellFormed());
      await send(url.slice(0, index) + wrong + url.slice(index + right.length), body, "this address");
    }
  }
  const what = `another clinic's id as ${Object.keys(taken).join(", ")}`;
  const restore = () => {
    try {
      restoreAtOnce(clinic.platform);
    } catch (error) {
      failures.push(`${method} ${url} with ${what} keeps archives from coming back: ${error}`);
    }
  };
  if (method !== "GET") await send(url, { ...body, ...taken }, what, restore);
  log.mockRestore();
  return failures;
}

/**
 * Sends a change twice, as a client does that lost the answer. Answers the first response. The second one must be the
 * same, and nothing may change any more.
 */
export async function sendTwice(clinic: Clinic, request: Request): Promise<[Response, failures: string[]]> {
  const { method, headers, url } = request;
  const body = JSON.stringify({ clientRef: crypto.randomUUID(), ...(await fieldsOf(request)) });
  const send = () => clinic.fetch(new Request(url, { method, headers, body }));
  const first = await send();
  const stored = contentOf(clinic);
  const second = await send();
  const now = contentOf(clinic);
  const changed = Object.keys(now).filter((table) => now[table] !== stored[table]);
  // How many alerts were marked just now is no part of a record.
  const [record, sameRecord] = [await first.clone().text(), await second.text()].map((text) =>
    text.replace(/"marked":\d+/, ""),
  );
  const isRight = record === sameRecord && first.status === second.status && changed.length === 0;
  return [first, isRight ? [] : [`${method} ${url} again: ${second.status}, changed ${changed}`]];
}

async function fieldsOf(request: Request): Promise<{ clientRef?: string }> {
  const text = await request.clone().text();
  return text ? JSON.parse(text) : {};
}

/** Every table's rows as text. */
function contentOf({ platform: { store } }: Clinic): Record<string, string> {
  const tables = store.all<{ name: string }>(
    "select name from sqlite_schema where type = 'table' and name not like 'sqlite_%'",
  );
  return Object.fromEntries(
    tables.map(({ name }) => [name, JSON.stringify(store.all(`select * from ${name}`))]),
  );
}

/** The fields of the body that the platform looks for, also those that are not there. */
async function namesReadIn(body: object, send: () => Promise<unknown>): Promise<Set<string>> {
  const names = new Set(Object.keys(body));
  const get = (fields: object, name: string) => {
    names.add(name);
    return Reflect.get(fields, name);
  };
  const parse = JSON.parse;
  const spy = vi.spyOn(JSON, "parse").mockImplementation((text) => {
    const value = parse(text);
    return text === JSON.stringify(body) ? new Proxy(value, { get } as ProxyHandler<object>) : value;
  });
  await send();
  spy.mockRestore();
  return names;
}

/** Keeps the answer of `work`, but nothing that it wrote. `before` runs in each of its transactions, before that is undone. */
async function undoing<Answer>(
  { platform: { store } }: Clinic,
  work: () => Promise<Answer>,
  before = () => {},
): Promise<Answer> {
  const transaction = store.transaction.bind(store);
  const undone = new Error("undone");
  const undoingTransaction = <Result>(write: () => Result) => {
    let result: Result | undefined;
    // One inside another joins it.
    store.transaction = transaction;
    try {
      return transaction(() => {
        result = write();
        before();
        throw undone;
      });
    } catch (error) {
      if (error !== undone) throw error;
      return result as Result;
    } finally {
      store.transaction = undoingTransaction;
    }
  };
  store.transaction = undoingTransaction;
  try {
    return await work();
  } finally {
    store.transaction = transaction;
  }
}
