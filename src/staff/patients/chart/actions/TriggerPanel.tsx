// The panel over a chart with the patient's media, or with what the patient sees in their app. The media stay as they
// were left, and uploads go on, while the panel is closed.
import { useEffect, useEffectEvent, useState } from "react";
import { Layer } from "../../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../../kit/layers/LayerFrame.tsx";
import { Spinner } from "../../../../kit/Spinner.tsx";
import { tellMissingPart } from "../../../../shell/boot/old-page.ts";
import { useLatePart } from "../../../../shell/boot/use-late-part.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import { usePatientName } from "../header/patient-name.ts";
import { notifyMediaChanged } from "../media/media-changed.ts";
import styles from "./TriggerPanel.module.css";

export type PanelKind = "media" | "portal";

/**
 * ChartActions points the `aria-controls` of its buttons at this id.
 */
export const PANEL_ID = "trigger-panel";

/**
 * Imported at run time, so the code of each panel is loaded apart from the chart.
 */
const loadMedia = async () => (await import("../media/MediaPanel.tsx")).MediaPanel;
const loadPatientView = async () => (await import("../patient-view/PatientViewPanel.tsx")).PatientViewPanel;

type TriggerPanelProps = { open: PanelKind | null; onClose: () => void };

/**
 * Once the media have been opened, the layer stays mounted and is merely hidden on closing, which
 * keeps the album's state. The patient's view is taken out whenever another kind, or none, is
 * open.
 */
export function TriggerPanel({ open, onClose }: TriggerPanelProps) {
  const staff = useStaff();
  const { t, isAr, closeFailure } = staff;
  const { patientId } = useChart();
  const name = usePatientName();
  // Goes from false to true at the first opening of the media and isn't set back here.
  const [hasMedia, setHasMedia] = useState(false);
  // As an effect event it reads the latest `hasMedia` without making the effect below depend on
  // it. Otherwise setting it to true would run the effect again and announce a change at the very
  // first opening.
  const showMedia = useEffectEvent(() => {
    // A colleague may have changed the album since it was closed.
    if (hasMedia) notifyMediaChanged(patientId);
    setHasMedia(true);
  });
  useEffect(() => {
    if (open) closeFailure();
    if (open === "media") showMedia();
  }, [open, closeFailure]);
  // Closes as well as tells, because the part is still missing and the panel would go on showing
  // its spinner.
  const giveUp = (isOldPage: boolean) => {
    tellMissingPart(staff, isOldPage, staff.t.staffLoadFailed);
    onClose();
  };
  // Each part is asked for when its own kind is open, so opening the media doesn't load the
  // patient's view.
  const MediaPanel = useLatePart(loadMedia, open === "media", giveUp);
  const PatientViewPanel = useLatePart(loadPatientView, open === "portal", giveUp);
  // After only the portal was open, closing ends here and nothing stays mounted.
  if (!open && !hasMedia) return null;
  return (
    <Layer
      kind="dialog"
      hidden={!open}
      onClose={onClose}
      className={styles.panel}
      id={PANEL_ID}
      data-role="trigger-panel"
    >
      <LayerFrame
        title={open === "portal" ? t.portalTitle : t.mediaAlbumTitle}
        lede={name && <bdi>{name}</bdi>}
        close={{ "aria-label": t.triggerClose, title: t.triggerClose }}
      >
        {MediaPanel && hasMedia && (
          <div hidden={open !== "media"}>
            <MediaPanel patientId={patientId} isOpen={open === "media"} />
          </div>
        )}
        {PatientViewPanel && open === "portal" && <PatientViewPanel patientId={patientId} />}
        {!(open === "portal" ? PatientViewPanel : MediaPanel) && (
          <div className={styles.waiting}>
            <Spinner isAr={isAr} />
          </div>
        )}
      </LayerFrame>
    </Layer>
  );
}
