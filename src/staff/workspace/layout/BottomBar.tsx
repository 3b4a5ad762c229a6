// The navigation of narrow windows. It hides while the on-screen keyboard is open. In a low window it stands below the
// header and scrolls away with it.

import type { CSSProperties } from "react";
import { useKeyboardOpen } from "../../../kit/keyboard/use-keyboard-open.ts";
import { NAV_BAR_PAD_V, NAV_ICON_BOX, NAV_ITEM_H, NAV_LABEL_H } from "../../../shell/boot/bottom-chrome.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./BottomBar.module.css";
import { clinicInitial } from "./ClinicTile.tsx";
import { NavButton } from "./NavButton.tsx";
import type { NavProps } from "./NavRail.tsx";
import { NAV_NAME } from "./nav-items.ts";

/**
 * The sizes come from the module that also works out the clearance under the content, so change
 * them there and not in the stylesheet. The cast is needed because React's style type doesn't know
 * custom properties.
 */
const MEASURES = {
  "--pad": `${NAV_BAR_PAD_V}px`,
  "--item": `${NAV_ITEM_H}px`,
  "--icon": `${NAV_ICON_BOX}px`,
  "--label": `${NAV_LABEL_H}px`,
} as CSSProperties;

/**
 * Items without a `barLabel` are left out of the bar. `scrollsAway` is checked before the
 * keyboard, so a bar below the header stays while somebody types; only the one at the bottom gives
 * way.
 */
export function BottomBar({ items, screen, navigation, scrollsAway }: NavProps & { scrollsAway: boolean }) {
  const { isAr, lang, session } = useStaff();
  const isTyping = useKeyboardOpen();
  // Stands in for the home item's icon. Other items pass undefined and leave the icon to
  // `NavButton`.
  const initial = <span className={styles.initial}>{clinicInitial(session.clinic, isAr)}</span>;
  return (
    <nav
      className={scrollsAway ? styles.above : isTyping ? styles.away : styles.bar}
      style={MEASURES}
      aria-label={NAV_NAME[lang]}
      data-role={scrollsAway ? "app-header-nav" : "bottom-nav"}
    >
      {items.map(
        (item) =>
          item.barLabel && (
            <NavButton
              key={item.screen}
              item={item}
              label={item.barLabel}
              isActive={item.screen === screen}
              navigation={navigation}
              className={styles.item}
              icon={item.screen === "home" ? initial : undefined}
            />
          ),
      )}
    </nav>
  );
}
