// Names of members come from a manifest that anybody may have written, and become paths.
import { ARCHIVE_MEMBER_PATTERN } from "../archive/manifest.ts";

export function checkMember(name: string): void {
  if (!ARCHIVE_MEMBER_PATTERN.test(name)) throw new Error(`refused member name: ${name}`);
}
