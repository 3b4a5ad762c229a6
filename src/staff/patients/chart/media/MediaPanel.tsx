// A patient's media album: what is uploaded and stored, and below it the progress series.
import type { Id } from "../../../../data/records/session.ts";
import { ProgressSeriesPanel } from "./series/ProgressSeriesPanel.tsx";
import { MediaUploader } from "./upload/MediaUploader.tsx";

type MediaPanelProps = { patientId: Id; isOpen: boolean };

export const MediaPanel = ({ patientId, isOpen }: MediaPanelProps) => (
  <>
    <MediaUploader patientId={patientId} isOpen={isOpen} />
    <ProgressSeriesPanel patientId={patientId} />
  </>
);
