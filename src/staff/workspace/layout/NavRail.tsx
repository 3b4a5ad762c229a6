// The navigation of wide windows, beside the page.
import { inLanguage } from "../../../data/tables/in-language.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import type { ScreenKey } from "../screens/screen-table.ts";
import { useStaff } from "../staff-context.tsx";
import { ClinicTile } from "./ClinicTile.tsx";
import { NavButton } from "./NavButton.tsx";
import styles from "./NavRail.module.css";
import { NAV_NAME, type NavItem } from "./nav-items.ts";
import type { ClinicLogo } from "./use-clinic-logo.ts";
import type { Navigation } from "./use-navigation.ts";

export type NavProps = { items: NavItem[]; screen: ScreenKey; navigation: Navigation };

/**
 * Every item gets a button, also one that isn't shown, since `NavButton` does the hiding. The item
 * whose `screen` equals the open one is marked as active. The screen is the React key too, so it
 * may occur only once in `items`. The clinic's tile is a second way to the home screen.
 */
export function NavRail({ items, screen, navigation, logo }: NavProps & { logo: ClinicLogo }) {
  const { isAr, lang, session } = useStaff();
  // Chosen once for the current language, so that the paragraph and its `title` can't differ.
  const name = inLanguage(session.clinic.name, session.clinic.nameAr, isAr);
  return (
    <nav className={styles.rail} aria-label={NAV_NAME[lang]}>
      <ClinicTile size="rail" logo={logo} isHome={screen === "home"} goHome={() => navigation.goTo("home")} />
      <p className={styles.clinic} title={name} {...AUTO_DIR}>
        {name}
      </p>
      {items.map((item) => (
        <NavButton
          key={item.screen}
          item={item}
          label={item.railLabel}
          isActive={item.screen === screen}
          navigation={navigation}
          className={styles.item}
        />
      ))}
    </nav>
  );
}
