// The frame of every card in the album: a picture or a sign above, what can be done with it below.
import type { ReactNode } from "react";
import type { MediaKind } from "../../../../data/tables/media-formats.ts";
import type { MediaLane } from "../../../../shell/files/classify-upload.ts";

export type MediaCardProps = {
  id: string;
  /** Null for a file that was refused. */
  kind: MediaKind | null;
  lane: MediaLane | null;
  /** What kind of file it is, in words. */
  label: string;
  /** What its state adds to the marks: `data-card-state`, `data-card-name` … */
  marks: Record<`data-${string}`, string>;
  /** A picture that fills the upper part. Without one a sign of the kind stands there. */
  picture?: ReactNode;
  isShared?: boolean;
  /** Lies over the picture: the progress of an upload, a spinner, an error. */
  overlay?: ReactNode;
  /** Opens the file at a press on the picture. */
  onOpen?: () => void;
  openLabel?: string;
  children: ReactNode;
};

export const MediaCard = ({ id, marks, picture, overlay, children }: MediaCardProps) => (
  <article data-media-card={id} {...marks}>
    <div>
      {picture}
      {overlay}
    </div>
    {children}
  </article>
);
