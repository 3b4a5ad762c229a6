// Reads JSON answers. What it takes to read the long ones is downloaded only where some come.
import { parseBytes } from "./json-bytes.ts";

const LONG_BYTES = 200_000;

/** Like `response.json()`. */
export async function readJson(response: Response): Promise<unknown> {
  const bytes = await response.arrayBuffer();
  if (bytes.byteLength <= LONG_BYTES) return parseBytes(bytes);
  const longValues = await import("./long-values.ts").catch(() => null);
  return longValues ? longValues.parseLong(bytes) : parseBytes(bytes);
}
