// What a screen is for, at its top. The app's header has the screen's name; a title here is one that the header doesn't say.
import styles from "./ScreenHead.module.css";

type ScreenHeadProps = { title?: string; lede?: string | false };

export const ScreenHead = ({ title, lede }: ScreenHeadProps) =>
  (title || lede) && (
    <header className={styles.head}>
      {title && <h2>{title}</h2>}
      {lede && <p>{lede}</p>}
    </header>
  );
