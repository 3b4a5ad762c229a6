import { writesUnderWay } from "../../../../data/offline/writes/under-way.ts";

/**
 * Waits for what was saved just before a paper was opened, such as a charge, because it belongs on the paper. False when
 * some of it wasn't saved: people are told that, and print without it only after another press.
 */
export async function isAllSaved(): Promise<boolean> {
  const writes = await Promise.allSettled(writesUnderWay());
  return writes.every(({ status }) => status === "fulfilled");
}
