/** Names one new record: the server makes it once, however often a request with the same text arrives. */
export function newClientRef(): string {
  // Unlike `randomUUID` this is there on pages without https too, as in a clinic's own network.
  return crypto.getRandomValues(new Uint32Array(4)).join("-");
}
