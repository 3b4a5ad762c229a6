// The inside of a layer that shows a picture in the whole window: its bars and the picture between them. Keys reach it
// wherever somebody has pressed last.
import { type KeyboardEventHandler, type ReactNode, useEffect, useRef } from "react";
import styles from "./viewer.module.css";

export function ViewerFrame(props: { onKeyDown: KeyboardEventHandler; children: ReactNode }) {
  const frame = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // "Zoom out" is disabled with its last press, and nothing would hear the next key.
    if (document.activeElement?.matches("body, :disabled")) frame.current?.focus({ preventScroll: true });
  });
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys pressed on what is in it
    <div
      ref={frame}
      tabIndex={-1}
      className={styles.viewer}
      onDragStart={(event) => event.preventDefault()}
      {...props}
    />
  );
}
