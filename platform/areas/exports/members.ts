// Which finished files belong to an export.
import type { Platform } from "../../core/platform.ts";
import type { Member } from "./pack.ts";

export const memberTable = `
  create table if not exists exportMembers (
    jobId text not null references exportJobs (id), name text not null, fileKey text not null,
    primary key (jobId, name)
  ) without rowid;
`;

export function recordMembers({ store }: Platform, jobId: string, members: Member[]): void {
  for (const member of members) store.insert("exportMembers", { jobId, ...member });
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
