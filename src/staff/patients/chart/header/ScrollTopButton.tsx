// Leads back to the top of a long chart: shown to whoever has reached its end or scrolls up, because those who read on
// would have it over the beginnings of the next lines. It stands above whatever floats at the bottom of the window in its
// column.

import { useLayoutEffect, useRef, useState } from "react";
import { Icon } from "../../../../kit/Icon.tsx";
import { scrollBehavior } from "../../../../kit/scroll-behavior.ts";
import { observeBottomChrome } from "../../../../shell/boot/bottom-chrome.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { profileScrollEl, profileScrollTo } from "../../profile-scroll.ts";
import styles from "./ScrollTopButton.module.css";

const COPY = { en: "Back to top", ar: "العودة إلى الأعلى" };

const LONG_PX = 200;
/** So much of the room below the last section may still be hidden. */
const END_PX = 8;
const GAP_PX = 10;
/** What floats higher than this isn't at the bottom. */
const BOTTOM_PX = 240;
const FLOATING =
  '[data-sync-status][data-sync-visible="1"], [data-role="bottom-nav"], [data-role="featured-band"]';

export function ScrollTopButton() {
  const { lang } = useStaff();
  const button = useRef<HTMLButtonElement>(null);
  const [isShown, setShown] = useState(false);
  const [bottom, setBottom] = useState<number | undefined>();

  useLayoutEffect(() => {
    let before = 0;
    let isGoingUp = false;
    const follow = () => {
      const { scrollTop, scrollHeight, clientHeight } = profileScrollEl();
      const range = scrollHeight - clientHeight;
      if (scrollTop !== before) isGoingUp = scrollTop < before;
      before = scrollTop;
      const isAtEnd = scrollTop > range - END_PX;
      setShown(range > LONG_PX && scrollTop > range / 2 && (isGoingUp || isAtEnd));
      if (button.current) setBottom(bottomAbove(button.current));
    };
    follow();
    const content = new ResizeObserver(follow);
    const chart = button.current?.previousElementSibling;
    if (chart) content.observe(chart);
    const stop = observeBottomChrome(follow);
    document.addEventListener("scroll", follow, { capture: true, passive: true });
    return () => {
      content.disconnect();
      stop();
      document.removeEventListener("scroll", follow, { capture: true });
    };
  }, []);

  return (
    <button
      ref={button}
      type="button"
      className={isShown ? styles.button : styles.away}
      style={{ bottom }}
      aria-label={COPY[lang]}
      title={COPY[lang]}
      data-role="scroll-top"
      onClick={() => {
        profileScrollTo(0, scrollBehavior());
        // The button goes, and the Tab key goes on from the patient's name.
        document.querySelector<HTMLElement>("[data-role=namepanel] h2")?.focus({ preventScroll: true });
      }}
    >
      <Icon name="upward" />
    </button>
  );
}

/** Undefined where nothing is in the way. */
function bottomAbove(button: Element): number | undefined {
  const { left, right } = button.getBoundingClientRect();
  const tops = [...document.querySelectorAll(FLOATING)]
    .map((element) => element.getBoundingClientRect())
    .filter((box) => box.width >= 1 && box.height >= 1 && box.left < right && box.right > left)
    .filter((box) => window.innerHeight - box.bottom <= BOTTOM_PX)
    .map((box) => box.top);
  return tops.length > 0 ? Math.round(window.innerHeight - Math.min(...tops)) + GAP_PX : undefined;
}
