// What the clinic has shared about the treatment: the plan, the dentist's guidance, photos and reports.
import type { SharedAdvice, SharedImage, SharedPlan, SharedRegimen } from "../../data/records/portal.ts";
import { asWritten } from "../../kit/text-language.ts";
import hidden from "../../kit/visually-hidden.module.css";
import type { PortalTexts } from "../dictionary/en.ts";
import { PP_RADIUS_CTRL, PP_RHYTHM, ppCard, ppChip, ppType } from "../look/style-tokens.ts";
import { CompareCard } from "./CompareCard.tsx";
import { Gallery } from "./Gallery.tsx";
import { Guidance } from "./Guidance.tsx";
import styles from "./PlanTab.module.css";
import { PortalReports } from "./PortalReports.tsx";
import type { OpenPhotos } from "./SharedPhoto.tsx";
import { Timeline } from "./Timeline.tsx";

/**
 * Everything here is handed down from the parent, which also owns the reading of albums and the
 * state of the comparison; the tab itself keeps no state.
 */
export type PlanTabProps = {
  isAr: boolean;
  t: PortalTexts;
  /**
   * Null leaves out the card of the plan altogether.
   */
  planLite: SharedPlan | null;
  regimens: SharedRegimen[];
  advice: SharedAdvice[];
  /** The progress series, the oldest photo first. */
  shownAlbumImages: SharedImage[];
  /**
   * Shown by the gallery alone; the comparison and the timeline draw on the progress series
   * instead.
   */
  galleryImages: SharedImage[];
  /** How many albums could not be read. */
  failedAlbumReads: number;
  /**
   * About the albums, and only the gallery is told. The reports keep their own state of reading.
   */
  isReading: boolean;
  onReadAgain: () => void;
  /** How much of the comparison shows the latest photo, in percent. */
  compareSplit: number;
  onCompareSplit: (split: number) => void;
  onZoom: OpenPhotos;
};

/**
 * Puts the sections in order and decides which have enough to show. The comparison needs two
 * photos, so a series of one appears in the timeline only. Guidance, gallery and reports are drawn
 * even without content, as they have messages of their own for that. The reports get nothing but
 * the language, since they fetch their list themselves.
 */
export function PlanTab(props: PlanTabProps) {
  const { isAr, t, planLite, regimens, advice, shownAlbumImages, galleryImages, failedAlbumReads } = props;
  const { isReading, onReadAgain, onZoom } = props;
  return (
    <div className={styles.sections} style={{ gap: PP_RHYTHM }}>
      <h1 className={hidden.hidden}>{t.navPlan}</h1>
      {planLite && <Plan isAr={isAr} t={t} plan={planLite} />}
      <Guidance isAr={isAr} t={t} regimens={regimens} advice={advice} />
      {shownAlbumImages.length > 1 && (
        <CompareCard
          isAr={isAr}
          t={t}
          images={shownAlbumImages}
          split={props.compareSplit}
          onSplit={props.onCompareSplit}
          onZoom={onZoom}
        />
      )}
      <Gallery
        {...{ isAr, t, isReading, onReadAgain, onZoom }}
        images={galleryImages}
        failedReads={failedAlbumReads}
      />
      <PortalReports isAr={isAr} />
      {/* Nobody reads that there are no photos yet when these couldn't be loaded: the gallery says so. */}
      {(shownAlbumImages.length > 0 || failedAlbumReads === 0) && (
        <Timeline isAr={isAr} t={t} images={shownAlbumImages} onZoom={onZoom} />
      )}
    </div>
  );
}

/**
 * The texts are typed by staff, so each is marked with its own language, which may differ from the
 * page's.
 */
function Plan({ isAr, t, plan }: { isAr: boolean; t: PortalTexts; plan: SharedPlan }) {
  // Taken strictly in the page's language, with no fallback: on an English page, a plan with only
  // planAr shows the title of the card and no text below it.
  const now = isAr ? plan.planAr : plan.planEn;
  const next = isAr ? plan.nextAr : plan.nextEn;
  return (
    <section className={styles.plan} style={ppCard()} data-clay="">
      <h2 style={ppType.h2}>{t.planTitle}</h2>
      {now && (
        <p className={styles.typed} style={ppType.body} {...asWritten(now)}>
          {now}
        </p>
      )}
      {next && (
        <p
          className={styles.typed}
          style={ppChip({ whiteSpace: "pre-line", borderRadius: PP_RADIUS_CTRL, lineHeight: 1.6 })}
          {...asWritten(next)}
        >
          {next}
        </p>
      )}
    </section>
  );
}
