// Leads back to the top of a long chart. It stands above whatever floats at the bottom of the window in its column.

import { useLayoutEffect, useRef, useState } from "react";
import { Icon } from "../../../../kit/Icon.tsx";
import { scrollBehavior } from "../../../../kit/scroll-behavior.ts";
import { observeBottomChrome } from "../../../../shell/boot/bottom-chrome.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { profileScrollEl, profileScrollTo } from "../../profile-scroll.ts";
import styles from "./ScrollTopButton.module.css";

const COPY = { en: "Back to top", ar: "العودة إلى الأعلى" };

const LONG_PX = 200;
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
    const follow = () => {
      const { scrollTop, scrollHeight, clientHeight } = profileScrollEl();
      const range = scrollHeight - clientHeight;
      setShown(range > LONG_PX && scrollTop > range / 2);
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
      onClick={() => profileScrollTo(0, scrollBehavior())}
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
