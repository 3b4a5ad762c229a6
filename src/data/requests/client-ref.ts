/** Names one new record: the server makes it once, however often it gets a request with this name. */
export function newClientRef(): string {
  // `randomUUID` is missing on pages without https, as in a clinic's own network.
  return crypto.getRandomValues(new Uint32Array(4)).join("-");
}

/** The fields with the reference of their form, or else with a new one. */
export const withClientRef = <Fields extends { clientRef?: string }>(fields?: Fields) => ({
  ...(fields as Fields),
  clientRef: fields?.clientRef ?? newClientRef(),
});
