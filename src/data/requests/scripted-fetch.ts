// The network of the tests: a function answers each request, and a list keeps what was sent. Uploads, which are sent by
// `XMLHttpRequest` for their progress, take the same way.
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
  vi.stubGlobal("XMLHttpRequest", ScriptedUpload);
  return log;
}

/** As much of the browser's class as `putFile` uses. Half of the file goes, then the other half, then comes the answer. */
export class ScriptedUpload {
  status = 0;
  responseText = "";
  upload: { onprogress?: (event: Pick<ProgressEvent, "lengthComputable" | "loaded" | "total">) => void } = {};
  onloadend = () => {};
  private url = "";
  private method = "";
  private headers: Record<string, string> = {};

  open(method: string, url: string) {
    Object.assign(this, { method, url });
  }

  setRequestHeader(name: string, value: string) {
    this.headers[name] = value;
  }

  abort() {
    this.status = 0;
    this.onloadend();
  }

  async send(body: Blob) {
    const { method, headers } = this;
    for (const loaded of [body.size / 2, body.size]) {
      this.upload.onprogress?.({ lengthComputable: true, loaded, total: body.size });
    }
    try {
      const answer = await fetch(this.url, { method, headers, body });
      this.responseText = await answer.text();
      this.status = answer.status;
    } catch {
      // no answer: the status stays 0
    }
    this.onloadend();
  }
}

export const json = (body: unknown, status = 200) => Response.json(body, { status });
export const status = (code: number) => new Response("not JSON", { status: code });
export const lines = (log: Sent[]) => log.map(({ method, url }) => `${method} ${url}`);
