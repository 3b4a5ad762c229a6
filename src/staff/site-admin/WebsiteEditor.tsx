// The forms of everything on the public site, behind a row of tabs. All of them stay mounted, so that each keeps what is
// typed in it while another one shows.

import { useId, useState } from "react";
import { Icon, type IconName } from "../../kit/Icon.tsx";
import { tabRow } from "../../kit/tab-row.ts";
import hidden from "../../kit/visually-hidden.module.css";
import { BrandEditor } from "./brand/BrandEditor.tsx";
import { type OnDirtyChange, useInside, useTellDirty } from "./parts/unsaved.ts";
import { useSiteTexts } from "./parts/use-site-texts.ts";
import { PostsEditor } from "./posts/PostsEditor.tsx";
import { ResultsEditor } from "./results/ResultsEditor.tsx";
import { ServicesEditor } from "./services/ServicesEditor.tsx";
import { TeamEditor } from "./team/TeamEditor.tsx";
import styles from "./WebsiteEditor.module.css";

/**
 * The order here is that of the tabs and of their panels. `Tab` is derived from it, so a new name
 * also calls for an entry in `ICONS` and `labels`, or the types don't fit.
 */
const TABS = ["brand", "services", "team", "results", "posts"] as const;
type Tab = (typeof TABS)[number];

const EDITORS = {
  brand: BrandEditor,
  services: ServicesEditor,
  team: TeamEditor,
  results: ResultsEditor,
  posts: PostsEditor,
};
const ICONS: Record<Tab, IconName> = {
  brand: "star",
  services: "table",
  team: "people",
  results: "beside",
  posts: "picture",
};

/**
 * Collects what the five editors report. Each calls `tell` with its key, `editors` puts the
 * reports together, and the sum goes on to `onDirtyChange`. The portal passes no such function
 * when the forms stand on top.
 */
export function WebsiteEditor({ onDirtyChange }: { onDirtyChange?: OnDirtyChange }) {
  const t = useSiteTexts();
  const id = useId();
  // Null means that nobody has chosen yet, which is not the same as having chosen "brand": a left
  // text may still pick the tab.
  const [chosen, choose] = useState<Tab | null>(null);
  const tab = chosen ?? "brand";
  const editors = useInside();
  useTellDirty(editors.isDirty, editors.discard, onDirtyChange);
  // The first editor with an unsaved text picks the tab, if none is chosen. With a left post, null
  // becomes "posts". Somebody who has already clicked "brand" stays there, whatever is reported
  // later.
  const tell = (key: Tab, ...[isDirty, discard]: Parameters<OnDirtyChange>) => {
    editors.tellOf(key, isDirty, discard);
    // Whoever comes back finds the text that they left.
    if (isDirty) choose((now) => now ?? key);
  };
  const labels: Record<Tab, string> = {
    brand: t.webTabBrand,
    services: t.webTabServices,
    team: t.webTabTeam,
    results: t.webTabResults,
    posts: t.webTabPosts,
  };
  // Built on `useId`, so that the ids stay unique on the page. Tab and panel point at each other
  // with them.
  const idOf = (key: Tab) => `${id}-${key}`;
  const panelOf = (key: Tab) => `${id}-${key}-panel`;
  const { onKeyDown, tabOf } = tabRow({ tabs: TABS, tab, onSelect: choose, idOf, panelOf });

  return (
    <section className={styles.editor} data-screen-label="Website" data-admin-density="">
      <h2 className={hidden.hidden}>{t.webTitle}</h2>
      <div
        role="tablist"
        onKeyDown={onKeyDown}
        aria-label={t.webTitle}
        className={styles.tabs}
        data-website-tabs=""
      >
        {TABS.map((key) => (
          <button key={key} {...tabOf(key)} data-website-tab={key}>
            <Icon name={ICONS[key]} size={22} />
            {labels[key]}
            {editors.isDirtyIn(key) && (
              <span role="img" aria-label={t.webUnsaved} title={t.webUnsaved} className={styles.unsaved} />
            )}
          </button>
        ))}
      </div>
      {TABS.map((key) => {
        // The capital letter matters: JSX takes a lower-case name for an HTML element.
        const Editor = EDITORS[key];
        return (
          <div key={key} role="tabpanel" id={panelOf(key)} aria-labelledby={idOf(key)} hidden={key !== tab}>
            <Editor onDirtyChange={(...told) => tell(key, ...told)} />
          </div>
        );
      })}
      <p aria-live="polite" className={hidden.hidden}>
        {editors.isDirty && t.webUnsaved}
      </p>
    </section>
  );
}
