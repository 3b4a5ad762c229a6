// The forms of everything on the public site, behind a row of tabs. All of them stay mounted, so that each keeps what is
// typed in it while another one shows.
import { useCallback, useId, useState } from "react";
import { tabForKey } from "../../kit/tab-keys.ts";
import hidden from "../../kit/visually-hidden.module.css";
import { type IconShape, NavIcon } from "../workspace/layout/NavIcon.tsx";
import { BrandEditor } from "./brand/BrandEditor.tsx";
import { type OnDirtyChange, useTellDirty } from "./parts/unsaved.ts";
import { useSiteTexts } from "./parts/use-site-texts.ts";
import { PostsEditor } from "./posts/PostsEditor.tsx";
import { ResultsEditor } from "./results/ResultsEditor.tsx";
import { ServicesEditor } from "./services/ServicesEditor.tsx";
import { BESIDE, PEOPLE, PICTURE, STAR, TABLE } from "./site-icons.ts";
import { TeamEditor } from "./team/TeamEditor.tsx";
import styles from "./WebsiteEditor.module.css";

const TABS = ["brand", "services", "team", "results", "posts"] as const;
type Tab = (typeof TABS)[number];

const EDITORS = {
  brand: BrandEditor,
  services: ServicesEditor,
  team: TeamEditor,
  results: ResultsEditor,
  posts: PostsEditor,
};
const ICONS: Record<Tab, IconShape> = {
  brand: STAR,
  services: TABLE,
  team: PEOPLE,
  results: BESIDE,
  posts: PICTURE,
};

export function WebsiteEditor({ onDirtyChange }: { onDirtyChange?: OnDirtyChange }) {
  const t = useSiteTexts();
  const id = useId();
  const [chosen, choose] = useState<Tab | null>(null);
  const tab = chosen ?? "brand";
  /** What throws away the unsaved texts, for each tab that has some. */
  const [unsaved, setUnsaved] = useState<Partial<Record<Tab, () => void>>>({});
  const isDirty = Object.keys(unsaved).length > 0;
  const discardAll = () => {
    for (const discard of Object.values(unsaved)) discard();
  };
  useTellDirty(isDirty, discardAll, onDirtyChange);
  const note = useCallback((key: Tab, isUnsaved: boolean, discard: () => void) => {
    setUnsaved(({ [key]: _before, ...others }) => (isUnsaved ? { ...others, [key]: discard } : others));
    // Whoever comes back finds the text that they left.
    if (isUnsaved) choose((now) => now ?? key);
  }, []);
  const labels: Record<Tab, string> = {
    brand: t.webTabBrand,
    services: t.webTabServices,
    team: t.webTabTeam,
    results: t.webTabResults,
    posts: t.webTabPosts,
  };
  const idOf = (key: Tab) => `${id}-${key}`;

  return (
    <section className={styles.editor} data-screen-label="Website" data-admin-density="">
      <div
        role="tablist"
        aria-label={t.webTitle}
        className={styles.tabs}
        onKeyDown={(event) => {
          const next = tabForKey(event, TABS, tab);
          if (!next) return;
          event.preventDefault();
          choose(next);
          document.getElementById(idOf(next))?.focus();
        }}
        data-website-tabs=""
      >
        {TABS.map((key) => (
          <button
            key={key}
            type="button"
            role="tab"
            id={idOf(key)}
            aria-selected={key === tab}
            aria-controls={`${idOf(key)}-panel`}
            tabIndex={key === tab ? 0 : -1}
            onClick={() => choose(key)}
            data-website-tab={key}
          >
            <NavIcon {...ICONS[key]} />
            {labels[key]}
            {unsaved[key] && (
              <span role="img" aria-label={t.webUnsaved} title={t.webUnsaved} className={styles.unsaved} />
            )}
          </button>
        ))}
      </div>
      {TABS.map((key) => (
        <Panel key={key} tab={key} id={idOf(key)} isShown={key === tab} onDirtyChange={note} />
      ))}
      <p aria-live="polite" className={hidden.hidden}>
        {isDirty && t.webUnsaved}
      </p>
    </section>
  );
}

type PanelProps = {
  tab: Tab;
  id: string;
  isShown: boolean;
  onDirtyChange: (tab: Tab, isDirty: boolean, discard: () => void) => void;
};

function Panel({ tab, id, isShown, onDirtyChange }: PanelProps) {
  const Editor = EDITORS[tab];
  const note = useCallback(
    (isDirty: boolean, discard = () => {}) => onDirtyChange(tab, isDirty, discard),
    [tab, onDirtyChange],
  );
  return (
    <div role="tabpanel" id={`${id}-panel`} aria-labelledby={id} hidden={!isShown}>
      <Editor onDirtyChange={note} />
    </div>
  );
}
