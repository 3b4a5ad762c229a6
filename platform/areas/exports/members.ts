// The finished files of an export. A zip backup is one file; a sealed archive is several, fetched one by one.
import type { Platform } from "../../core/platform.ts";

export const memberTable = `
  create table if not exists exportMembers (
    jobId text not null references exportJobs (id), name text not null, fileKey text not null,
    primary key (jobId, name)
  ) without rowid;
`;

/** Answers a function that writes the file piece by piece. */
export function addMember(
  { store, files }: Platform,
  jobId: string,
  name: string,
): (bytes: Uint8Array) => void {
  const fileKey = crypto.randomUUID();
  store.insert("exportMembers", { jobId, name, fileKey });
  files.write(fileKey, new Uint8Array());
  return (bytes) => files.append(fileKey, bytes);
}

export function findMember(
  { store, files }: Platform,
  jobId: string,
  name: string,
): { key: string; bytes: number } | undefined {
  const member = store.get<{ fileKey: string }>(
    "select fileKey from exportMembers where jobId = ? and name = ?",
    jobId,
    name,
  );
  return member && { key: member.fileKey, bytes: files.size(member.fileKey) ?? 0 };
}

export function removeMembers({ store, files }: Platform, jobId: string): void {
  const members = store.all<{ fileKey: string }>("select fileKey from exportMembers where jobId = ?", jobId);
  for (const { fileKey } of members) files.remove(fileKey);
  store.run("delete from exportMembers where jobId = ?", jobId);
}
