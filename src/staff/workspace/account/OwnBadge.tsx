// The round picture of the signed-in person: their photo, else their initial on the colour they chose.
import { useState } from "react";
import { nameInitial } from "../../../kit/name-initial.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./OwnBadge.module.css";

/** Backgrounds for the initial. The first one is the default. `BadgeEditor` has their names, in this order. */
export const BADGE_COLOURS = [
  "linear-gradient(140deg, #394359 0%, #08142f 100%)",
  "linear-gradient(140deg,#316cc6,#2f5fa8)",
  "linear-gradient(140deg,#3b7868,#2e7a65)",
  "linear-gradient(140deg,#ad5151,#9a4f55)",
  "linear-gradient(140deg,#8258bb,#6f56a8)",
] as const;

type OwnBadgeProps = {
  /** In pixels. */
  size: number;
  name: string;
  nameAr: string;
  avatar?: string;
  photoUrl: string | null;
  /** Data attributes for the photo's element. */
  [mark: `data-${string}`]: unknown;
};

/** Hidden from screen readers, because the name stands beside it. */
export function OwnBadge({ size, name, nameAr, avatar, photoUrl, ...marks }: OwnBadgeProps) {
  const { isAr } = useStaff();
  const [brokenUrl, setBrokenUrl] = useState<string | null>(null);
  const look = { width: size, height: size, fontSize: size * 0.42, background: avatar || BADGE_COLOURS[0] };
  return (
    <span className={styles.badge} style={look} aria-hidden="true">
      {photoUrl && photoUrl !== brokenUrl ? (
        <img src={photoUrl} alt="" onError={() => setBrokenUrl(photoUrl)} {...marks} />
      ) : (
        nameInitial(nameAr, name, isAr)
      )}
    </span>
  );
}
