// What is stored in a patient's file: photos, films, scans and reports.
import type { ReactNode } from "react";
import type { Id } from "../../../../data/records/session.ts";

export type MediaGalleryProps = {
  patientId: Id;
  /** The cards of what is being added. They stand first, whatever the filter. */
  uploads: ReactNode;
  /** Stored items that one of these cards still shows, so the gallery leaves them out. */
  uploadedIds: readonly Id[];
};

export const MediaGallery = ({ uploads }: MediaGalleryProps) => <div>{uploads}</div>;
