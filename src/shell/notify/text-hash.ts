/** The 32-bit FNV-1a hash of a text over its UTF-16 code units: short, the same everywhere, and no secret. */
export function textHash(text: string): number {
  let hash = 2166136261;
  for (let at = 0; at < text.length; at += 1) hash = Math.imul(hash ^ text.charCodeAt(at), 16777619);
  return hash >>> 0;
}
