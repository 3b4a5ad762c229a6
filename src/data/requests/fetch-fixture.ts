// The network of the tests: a function answers each request, and a list keeps what was sent. Uploads, which are sent by
// `XMLHttpRequest` for their progress, take the same way.
import { vi } from "vitest";

export type Sent = {
  method: string;
  url: string;
  headers: Headers;
  init: RequestInit | undefined;
  /** The name of a change. Address and body are without it, so that only tests that look for it have to expect it. */
  clientRef?: string | undefined;
  /** How many requests of this method and address came before. */
  before: number;
};

export function scriptFetch(answer: (sent: Sent) => Response | Promise<Response>): Sent[] {
  const log: Sent[] = [];
  vi.stubGlobal("fetch", async (address: string, options?: RequestInit) => {
    const { url, init, clientRef } = withoutName(address, options);
    const method = init?.method ?? "GET";
    const before = log.filter((earlier) => earlier.method === method && earlier.url === url).length;
    const sent = { method, url, headers: new Headers(init?.headers), init, clientRef, before };
    log.push(sent);
    return answer(sent);
  });
  vi.stubGlobal("XMLHttpRequest", ScriptedUpload);
  return log;
}

/** The request without the name that each change has, and the name. */
export function withoutName<Init extends RequestInit | undefined>(url: string, init: Init) {
  const inAddress = /[?&]clientRef=([^&]*)/.exec(url);
  if (inAddress) return { url: url.replace(inAddress[0], ""), init, clientRef: inAddress[1] };
  const inBody = /^{"clientRef":"(.*?)",?/.exec(typeof init?.body === "string" ? init.body : "");
  if (!inBody) return { url, init, clientRef: undefined };
  const body = `{${String(init?.body).slice(inBody[0].length)}`;
  return { url, init: { ...init, body }, clientRef: inBody[1] };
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
