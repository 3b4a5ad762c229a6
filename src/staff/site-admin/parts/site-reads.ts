// How the editors read the public site's content, so that each part of the screen follows what another one has changed.
import { SITE_CONTENT_API, siteContentJson } from "../../../data/api/site-content.ts";
import type { RevisionEntity } from "../../../data/records/site.ts";
import { shareRead } from "../../../data/requests/shared-reads.ts";
import { changeAnswersTo, type Read, reloadAnswersTo, useRead } from "../../workspace/reads/use-read.ts";

const questionOf = (path: string) => `site${path}`;

/** `path` is one under the site's content, such as "/posts". */
export async function readSite<Value>(path: string): Promise<Value> {
  const address = SITE_CONTENT_API + path;
  // Several forms need the services.
  const answer = await shareRead(address, () => siteContentJson<Value>(address));
  if (answer === null) throw new Error(`${path} → no answer`);
  return answer;
}

export const useSiteRead = <Value>(path: string): Read<Value> =>
  useRead<Value>(questionOf(path), () => readSite(path));

/** Shows a change that the clinic has taken, wherever this is read. Then it is read again. */
export const changeSiteRead = <Value>(path: string, update: (value: Value) => Value): void =>
  changeAnswersTo(questionOf(path), update);

export const revisionsPath = (entity: RevisionEntity): string => `/revisions?entity=${entity}`;

/** To be called after every write: it is in the version history now. */
export const noteRevised = (entity: RevisionEntity): void =>
  reloadAnswersTo(questionOf(revisionsPath(entity)));
