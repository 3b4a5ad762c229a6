// The text of a message. A very long one shows its beginning until somebody wants more: browsers need seconds to draw it.
import { Fragment, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { beginningOf, partsOf } from "../../data/tables/message-length.ts";
import styles from "./Message.module.css";

type MessageTextProps = {
  text: string;
  /** The button that shows the rest. */
  more: string;
  /** Of the text, if it may differ from the page's. */
  lang?: string;
  dir?: "ltr" | "rtl";
};

export function MessageText({ text, more, lang, dir }: MessageTextProps) {
  const [isWhole, setWhole] = useState(false);
  const paragraph = useRef<HTMLParagraphElement>(null);
  const rest = useRef<HTMLSpanElement>(null);
  const beginning = beginningOf(text);
  const isLong = beginning !== text;

  function showRest(): void {
    const top = () => paragraph.current?.getBoundingClientRect().top ?? 0;
    const before = top();
    flushSync(() => setWhole(true));
    // The conversation counts its scroll position from its end, so the text would grow upwards.
    const area = paragraph.current?.closest("[data-conv-scroll]");
    if (area) area.scrollTop += top() - before;
    // The button is gone. Screen readers go on where the text broke off.
    rest.current?.focus({ preventScroll: true });
  }

  return (
    <>
      <p ref={paragraph} lang={lang} dir={dir} className={styles.text}>
        {beginning}
        {isLong && !isWhole && "…"}
        {isLong && isWhole && (
          <span ref={rest} tabIndex={-1}>
            <Parts of={text.slice(beginning.length)} />
          </span>
        )}
      </p>
      {isLong && !isWhole && (
        <button type="button" className={styles.more} onClick={showRest} data-msg-more="">
          {more}
        </button>
      )}
    </>
  );
}

/** Each part is drawn by itself: the time for one long word grows with the square of its length. */
const Parts = ({ of }: { of: string }) =>
  partsOf(of).map((part, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the text of a message never changes
    <Fragment key={index}>
      <wbr />
      {part}
    </Fragment>
  ));
