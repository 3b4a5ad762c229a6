// A patient's media album: what is uploaded and stored, and below it the progress series.
import type { Id } from "../../../../data/records/session.ts";
import { ProgressSeriesPanel } from "./series/ProgressSeriesPanel.tsx";
import { MediaUploader } from "./upload/MediaUploader.tsx";

export const MediaPanel = ({ patientId }: { patientId: Id }) => (
  <>
    <MediaUploader patientId={patientId} />
    <ProgressSeriesPanel patientId={patientId} />
  </>
);
