// Where staff add photos, films and reports to a patient's file, above what is stored there already.
import type { Id } from "../../../../data/records/session.ts";
import { MediaGallery } from "../gallery/MediaGallery.tsx";

export const MediaUploader = ({ patientId }: { patientId: Id }) => (
  <MediaGallery patientId={patientId} uploads={null} uploadedIds={[]} />
);
