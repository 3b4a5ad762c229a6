// Draws signs that many fonts lack, which would then be an empty box. The character itself stays there, invisible.
import { type IconShape, NavIcon, SCREEN_ICONS } from "../../workspace/layout/NavIcon.tsx";
import styles from "./DrawnSign.module.css";

const SHAPES = {
  "🗑": { paths: ["M5 7h14M9.5 7V4.5h5V7", "M7 7l.8 12.5h8.4L17 7M10.3 10.5v5.5M13.7 10.5v5.5"] },
  "⛭": SCREEN_ICONS.settings,
} satisfies Record<string, IconShape>;

export const DrawnSign = ({ sign }: { sign: keyof typeof SHAPES }) => (
  <span className={styles.sign} aria-hidden="true">
    {sign}
    <NavIcon {...SHAPES[sign]} />
  </span>
);
