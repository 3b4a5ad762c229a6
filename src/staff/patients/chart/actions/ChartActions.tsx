// What staff open from a patient's chart: papers to print, the media album, the chat, and what the patient sees.

import { useState } from "react";
import { isPendingId } from "../../../../data/offline/read-policy.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { useShellRouter } from "../../../../shell/routes/router.ts";
import { PrintPapers } from "../../../staff-kit/papers/PrintPapers.tsx";
import { SegmentCluster } from "../../../staff-kit/papers/SegmentCluster.tsx";
import { type AnyRead, useClinicReadWhen } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import { isSettled } from "../chart-records.ts";
import { ProfileDocxExportButton } from "../profile-export/ProfileDocxExportButton.tsx";
import styles from "./ChartActions.module.css";
import { PANEL_ID, type PanelKind, TriggerPanel } from "./TriggerPanel.tsx";

/**
 * Only the words that `t` isn't used for here; the other labels come from the shared texts.
 */
const COPY = {
  en: { tools: "Patient file tools", chat: "Chat" },
  ar: { tools: "أدوات ملف المريض", chat: "المحادثة" },
};

/**
 * Two of the buttons, media and portal, open the TriggerPanel below them and share one state, so
 * one kind at most is open. The chat button leaves the chart for another route instead and takes
 * the patient along in the query, encoded.
 */
export function ChartActions() {
  const { t, lang } = useStaff();
  const { patientId, records } = useChart();
  const { push } = useShellRouter();
  // Null means that the panel is closed.
  const [open, setOpen] = useState<PanelKind | null>(null);
  // They come after the history, which shows first.
  const isNext = isSettled(records.baseline) && !isPendingId(patientId);
  // Both counts wait for `isNext`, so neither is asked for while the history is still loading, nor
  // for a patient whose id is still pending.
  const media = useClinicReadWhen(isNext, "getMedia", patientId);
  const questions = useClinicReadWhen(isNext, "getOpenQueryCount", patientId);
  // Both triggers name the same PANEL_ID, and only while something is open, since TriggerPanel may
  // draw nothing at other times.
  const trigger = (kind: PanelKind) => ({
    type: "button" as const,
    "data-btn": "bar",
    "data-trigger-tab": kind,
    "aria-haspopup": "dialog" as const,
    "aria-expanded": open === kind,
    "aria-controls": open ? PANEL_ID : undefined,
    // A second click on the same button closes the panel. With "media" open, a click on the portal
    // button goes straight to "portal" without closing in between.
    onClick: () => setOpen(open === kind ? null : kind),
  });
  return (
    <div className={styles.actions} data-role="profile-actions" data-row="">
      <PrintPapers patientId={patientId} equal extra={<ProfileDocxExportButton patientId={patientId} />} />
      <SegmentCluster equal label={COPY[lang].tools} data-role="profile-places">
        <button {...trigger("media")}>
          <Icon name="picture" /> {t.mediaAlbumTitle}
          <Count read={media} count={media.value?.length} className={styles.count} />
        </button>
        <button
          type="button"
          data-btn="bar"
          data-trigger-tab="chat"
          onClick={() => push(`/app/chats?patient=${encodeURIComponent(patientId)}`)}
        >
          <Icon name="speech" /> {COPY[lang].chat}
          <Count read={questions} count={questions.value} className={styles.questions} />
        </button>
        <button {...trigger("portal")}>
          <Icon name="phone" /> {t.portalTitle}
        </button>
      </SegmentCluster>
      <TriggerPanel open={open} onClose={() => setOpen(null)} />
    </div>
  );
}

/**
 * `count` stands apart from `read` because one caller counts a list and the other reads a number
 * as it is.
 */
type CountProps = { read: AnyRead; count: number | undefined; className: string | undefined };

/** Nothing stands for none, so a count that can't be read says so. */
const Count = ({ read, count, className }: CountProps) => {
  // A count of 3 shows "3" and 0 shows nothing. Without a count, a failed read shows "…", while
  // one that is still loading shows nothing.
  const isUnread = count === undefined && read.failure !== undefined;
  return isUnread || count ? <small className={className}>{count ?? "…"}</small> : null;
};
