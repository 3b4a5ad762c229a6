// Stands in place of what only the desktop app can do, and leads to it.
import { useWebsiteHref } from "../../shell/routes/use-website-href.ts";
import { ExternalLink } from "../../shell/services/ExternalLink.tsx";
import styles from "./DesktopOnlyLane.module.css";
import { useDataSecurityTexts } from "./use-data-security-texts.ts";

/**
 * Shared by the export and restore places, which differ only in their action and their primary
 * mark.
 */
const ON_PHONE = { title: "dsPhoneTitle", why: "dsPhoneWhy", getApp: "dsArchGetApp" } as const;

/**
 * Holds the names of texts, not the texts, so one table serves whatever language the hook returns.
 * The literal types let each name index the texts. An undefined primary makes React leave that
 * attribute out.
 */
const PLACES = {
  export: { primary: "export", action: "dsRequest", ...ON_PHONE },
  restore: { primary: "restore", action: "dsRkLaneCta", ...ON_PHONE },
  archive: {
    primary: undefined,
    title: "dsArchTitle",
    why: "dsArchWhy",
    action: "dsArchChoose",
    getApp: "dsArchGetApp",
  },
  recovery: {
    primary: "restore",
    title: "dsRkLaneTitle",
    why: "dsRkLaneWhy",
    action: "dsRkLaneCta",
    getApp: "dsRkGetApp",
  },
} as const;

/**
 * Shows the action as a disabled button, so people see what the desktop app offers, and puts the
 * download link below it. The place's name also goes into the data attributes, and the archive
 * gets one more note.
 */
export function DesktopOnlyLane({ which }: { which: keyof typeof PLACES }) {
  const texts = useDataSecurityTexts();
  const downloads = useWebsiteHref("/download");
  const { primary, title, why, action, getApp } = PLACES[which];
  return (
    <div className={styles.lane} data-ds-unavailable={which}>
      <p className={styles.title}>
        <strong>{texts[title]}</strong>
        <span className={styles.tag}>{texts.dsDesktopTag}</span>
      </p>
      <p data-ds-unavailable-why="">{texts[why]}</p>
      <button
        type="button"
        data-btn="back"
        aria-disabled="true"
        disabled
        data-ds-primary={primary}
        data-ds-refused={which}
      >
        {texts[action]}
      </button>
      <ExternalLink href={downloads} className={styles.link} data-ds-desktop-link={which}>
        {texts[getApp]}
      </ExternalLink>
      {which === "archive" && <p data-ds-browser-lane="">{texts.dsBrowserLaneNote}</p>}
    </div>
  );
}
