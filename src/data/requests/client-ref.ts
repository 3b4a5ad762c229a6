// When an answer gets lost, nobody knows whether the clinic has the change. So each change has a name, its `clientRef`: the
// clinic makes it once, however often it gets a request with this name.
import { isWrite } from "./api-fetch.ts";

export function newClientRef(): string {
  // `randomUUID` is missing on pages without https, as in a clinic's own network.
  return crypto.getRandomValues(new Uint32Array(4)).join("-");
}

/**
 * The request with a name, if it is a change: in the JSON body, or else in the address. Those that may be sent again later
 * bring their own.
 */
export function named<Init extends RequestInit>(path: string, init?: Init): [path: string, init?: Init] {
  if (!isWrite(init) || /[?&]clientRef=/.test(path)) return [path, init];
  const clientRef = newClientRef();
  if (init && typeof init.body === "string" && init.body.startsWith("{")) {
    const fields = JSON.parse(init.body);
    return [path, fields.clientRef ? init : { ...init, body: JSON.stringify({ clientRef, ...fields }) }];
  }
  return [`${path}${path.includes("?") ? "&" : "?"}clientRef=${clientRef}`, init];
}
