// The earlier versions of the public site, one kind of content at a time, and the way back to each of them.
import { useId, useRef, useState } from "react";
import { announceStoredLogo } from "../../../data/api/clinic-logo.ts";
import { sendSiteContent } from "../../../data/api/site-content.ts";
import type { Id } from "../../../data/records/session.ts";
import { REVISION_ENTITIES, type RevisionEntity, type SiteRevision } from "../../../data/records/site.ts";
import { tabRow } from "../../../kit/tab-row.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { reloadScreen } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { ContentState } from "../parts/ContentState.tsx";
import { revisionsPath, useSiteRead } from "../parts/site-reads.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { useWhyNotSaved } from "../parts/use-why-not-saved.ts";
import styles from "./RevisionHistoryPanel.module.css";
import { RevisionRow } from "./RevisionRow.tsx";

/**
 * Both the first number of rows and the size of each further step. With nine versions the counter
 * reads 8/9, and after one step count is 16 but the counter stops at 9/9.
 */
const ROWS = 8;

/**
 * Names the text for each kind, used for its tab and passed to its rows. A kind added to
 * REVISION_ENTITIES needs an entry here, or its tab has no label.
 */
const LABELS = {
  brand: "whEntBrand",
  post: "whEntPost",
  team: "whEntTeam",
  result: "whEntResult",
  service: "whEntService",
  comment: "whEntComment",
} as const;

export function RevisionHistoryPanel() {
  const t = useSiteTexts();
  const [entity, choose] = useState<RevisionEntity>("brand");
  const panelId = useId();
  // Built on the panel's generated id, so the tabs and the panel can refer to each other without
  // clashing with another panel on the page.
  const idOf = (one: RevisionEntity) => `${panelId}${one}`;
  const { onKeyDown, tabOf } = tabRow({
    tabs: REVISION_ENTITIES,
    tab: entity,
    onSelect: choose,
    idOf,
    // All tabs share one panel whose content changes, so the answer is the same for each of them.
    panelOf: () => panelId,
  });
  return (
    <div className={styles.panel} data-revisions-panel="">
      <p className={form.hint}>{t.whLede}</p>
      <div role="tablist" onKeyDown={onKeyDown} aria-label={t.webTabHistory} className={styles.tabs}>
        {REVISION_ENTITIES.map((one) => (
          <button key={one} {...tabOf(one)} className={styles.tab} data-revision-entity={one}>
            {t[LABELS[one]]}
          </button>
        ))}
      </div>
      <div role="tabpanel" id={panelId} aria-labelledby={idOf(entity)}>
        <Revisions key={entity} entity={entity} />
      </div>
    </div>
  );
}

/**
 * Rendered with the kind as its key, so another tab starts a new instance: back to eight rows, no
 * open question, and nothing left of the previous kind.
 */
function Revisions({ entity }: { entity: RevisionEntity }) {
  const { showToast, showFailure, refreshSession } = useStaff();
  const whyNotSaved = useWhyNotSaved();
  const t = useSiteTexts();
  const read = useSiteRead<{ revisions: SiteRevision[] }>(revisionsPath(entity));
  const revisions = read.value?.revisions ?? [];
  const [count, setCount] = useState(ROWS);
  // One id for the whole list, so asking about a second version closes the question about the
  // first.
  const [askedId, ask] = useState<Id | null>(null);
  const { busy, save } = useGuardedWrite();
  const title = useRef<HTMLHeadingElement>(null);
  // The heading can take the focus by script through its tabIndex of -1. It is the place to go
  // when a focused button vanishes, as "Show more" does after the last step.
  const lostFocus = useLostFocus(title);

  // Has three ends. A confirmed restore shows the success and reloads, an answer without ok shows
  // the failure and stops, and an error is told by the callback of save and still reloads.
  async function restore({ id: revisionId }: SiteRevision): Promise<void> {
    // Kept outside the callback because save tells whether the request went through, not what the
    // answer said.
    let isRestored = false;
    const isAnswered = await save(
      async () => {
        const answer = await sendSiteContent<{ ok?: boolean }>("POST", "/revisions/revert", { revisionId });
        isRestored = answer?.ok === true;
      },
      (error) => whyNotSaved(error, t.whRestoreFailed),
    );
    // Closes the question whatever came of it, so a failed restore has to be asked for anew.
    ask(null);
    if (isRestored) showToast(t.whRestored);
    else if (isAnswered) return showFailure(t.whRestoreFailed);
    // Also after a failure: perhaps only the answer was lost.
    reloadScreen();
    // The brand's name and logo are also shown around this screen, where the reload doesn't reach
    // them. Both are renewed without waiting, and after a lost answer too.
    if (entity !== "brand") return;
    void refreshSession();
    void announceStoredLogo();
  }

  return (
    <ContentState read={read}>
      {revisions.length === 0 ? (
        <p className={`${form.card} ${form.hint}`}>{t.whEmpty}</p>
      ) : (
        <section className={form.card} {...lostFocus}>
          <header className={styles.head}>
            <h3 ref={title} tabIndex={-1}>
              {t.webTabHistory}
            </h3>
            {revisions.length > ROWS && (
              <span className={form.hint} dir="ltr">
                {Math.min(count, revisions.length)}/{revisions.length}
              </span>
            )}
          </header>
          <ul className={styles.rows}>
            {revisions.slice(0, count).map((revision, index) => (
              <RevisionRow
                key={revision.id}
                revision={revision}
                // The newest of all stands in any case. Of others only the platform knows.
                standsNow={revision.standsNow ?? index === 0}
                entity={entity}
                name={t[LABELS[entity]]}
                isAsked={revision.id === askedId}
                busy={busy}
                onAsk={() => ask(revision.id)}
                onCancel={() => ask(null)}
                onRestore={() => void restore(revision)}
              />
            ))}
          </ul>
          {revisions.length > count && (
            <button
              type="button"
              data-btn="back"
              onClick={() => setCount(count + ROWS)}
              data-revision-show-more=""
            >
              {t.whShowMore}
            </button>
          )}
        </section>
      )}
    </ContentState>
  );
}
