// The network of the tests: a function answers each request, and a list keeps what was sent.
import { vi } from "vitest";

export type Sent = {
  method: string;
  url: string;
  headers: Headers;
  init: RequestInit | undefined;
  /** How many requests of this method and address came before. */
  before: number;
};

export function scriptFetch(answer: (sent: Sent) => Response | Promise<Response>): Sent[] {
  const log: Sent[] = [];
  vi.stubGlobal("fetch", async (url: string, init?: RequestInit) => {
    const method = init?.method ?? "GET";
    const before = log.filter((earlier) => earlier.method === method && earlier.url === url).length;
    const sent = { method, url, headers: new Headers(init?.headers), init, before };
    log.push(sent);
    return answer(sent);
  });
  return log;
}

export const json = (body: unknown, status = 200) => Response.json(body, { status });
export const status = (code: number) => new Response("not JSON", { status: code });
export const lines = (log: Sent[]) => log.map(({ method, url }) => `${method} ${url}`);
