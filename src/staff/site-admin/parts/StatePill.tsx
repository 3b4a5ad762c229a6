import { Pill } from "../../staff-kit/admin-form/Pill.tsx";
import { useSiteTexts } from "./use-site-texts.ts";

/** Whether a record is published, a draft or archived. */
export function StatePill({ published, archived }: { published: boolean; archived: boolean }) {
  const t = useSiteTexts();
  if (archived) return <Pill tone="archived">{t.webArchivedTag}</Pill>;
  return published ? <Pill tone="live">{t.webLiveTag}</Pill> : <Pill tone="draft">{t.webDraftTag}</Pill>;
}
