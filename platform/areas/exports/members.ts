// Which finished files belong to an export.
import type { Platform } from "../../core/platform.ts";
import type { MemberFiles } from "./archive.ts";
import type { Member } from "./pack.ts";

/**
 * A name occurs once in a job, so equal contents that are named by their digest share one row and
 * one file.
 */
export const memberTable = `
  create table if not exists exportMembers (
    jobId text not null references exportJobs (id), name text not null, fileKey text not null,
    primary key (jobId, name)
  ) without rowid;
`;

/**
 * The files are finished through `store.afterwards`, not between the inserts.
 */
export function recordMembers({ store, files }: Platform, jobId: string, members: Member[]): void {
  for (const member of members) store.insert("exportMembers", { jobId, ...member });
  store.afterwards(() => {
    for (const { fileKey } of members) files.finish(fileKey);
  });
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
  // A record whose file is gone still answers its key, with 0 bytes. Only a name that the job
  // doesn't have gives undefined.
  return member && { key: member.fileKey, bytes: files.size(member.fileKey) ?? 0 };
}

/**
 * Empty for a job without members. No row is dropped, as names are unique within a job.
 */
export const membersOf = ({ store }: Platform, jobId: string): MemberFiles =>
  new Map(
    store
      .all<Member>("select name, fileKey from exportMembers where jobId = ?", jobId)
      .map(({ name, fileKey }) => [name, fileKey]),
  );

/** The files go first: if the server dies in between, their records still lead the next tidying to what is left. */
export function removeMembers(platform: Platform, jobId: string): void {
  const { store, files } = platform;
  // `membersOf` has read all rows before the first file is removed.
  for (const fileKey of membersOf(platform, jobId).values()) files.remove(fileKey);
  store.run("delete from exportMembers where jobId = ?", jobId);
}
