// What is stored in a patient's file: photos, films, scans and reports.
import type { ReactNode } from "react";
import type { Id } from "../../../../data/records/session.ts";

/** `uploads`: the cards of what is being added. They stand first, whatever the filter. */
export type MediaGalleryProps = { patientId: Id; uploads: ReactNode };

export const MediaGallery = ({ uploads }: MediaGalleryProps) => <div>{uploads}</div>;
