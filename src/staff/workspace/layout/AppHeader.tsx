// The header of every staff screen: back button, title, notifications, and who is signed in.

import { useRef } from "react";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { joinParts } from "../../../kit/join-parts.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useStore } from "../../../kit/store.ts";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import type { OwnPhoto } from "../account/use-own-photo.ts";
import { bannerHeight } from "../operator-session/banner-height.ts";
import { SuperadminIdentityChip } from "../operator-session/SuperadminIdentityChip.tsx";
import type { OperatorSwitch } from "../operator-session/use-operator-switch.ts";
import type { ScreenKey } from "../screens/screen-table.ts";
import { screenTag, screenTitle } from "../screens/screen-title.ts";
import { useNotifications, useStaff } from "../staff-context.tsx";
import { AccountButton } from "./AccountButton.tsx";
import styles from "./AppHeader.module.css";
import { ClinicTile } from "./ClinicTile.tsx";
import type { ClinicLogo } from "./use-clinic-logo.ts";
import { useHeaderHeight, usePublishedHeaderHeight } from "./use-header-height.ts";
import type { Navigation } from "./use-navigation.ts";

/**
 * The last two phrases are appended to the bell's label, hence their leading comma. `{n}` is
 * replaced by the count, as in ", 3 unread", and has to stay in both languages.
 */
const COPY = {
  en: { back: "Back", unread: ", {n} unread", failed: ", couldn’t be loaded" },
  ar: { back: "رجوع", unread: "، غير المقروءة: {n}", failed: "، تعذّر تحميلها" },
};

type AppHeaderProps = {
  screen: ScreenKey;
  isWide: boolean;
  navigation: Navigation;
  logo: ClinicLogo;
  photo: OwnPhoto;
  /**
   * Null where there is no operator switch. The identity chip needs one that is also active.
   */
  operator: OperatorSwitch | null;
  /**
   * Both toggles are called for opening and for closing; the layout keeps track of which drawer is
   * open.
   */
  toggleNotifications: () => void;
  toggleAccount: () => void;
};

export function AppHeader(props: AppHeaderProps) {
  const { screen, isWide, navigation, logo, photo, operator, toggleNotifications, toggleAccount } = props;
  const { session } = useStaff();
  const header = useRef<HTMLElement>(null);
  const measured = useHeaderHeight(header);
  // Zero means that the header is not fixed: the attribute below becomes "0" and the spacer is
  // left out. The measuring hook still runs in a low window, because hooks can't be skipped
  // between renders.
  const height = usePhoneTier().isLow ? 0 : measured;
  // Gets the adjusted height, not the measured one, so in a low window it is told 0 even though
  // the header is still drawn.
  usePublishedHeaderHeight(height, bannerHeight(operator));
  // Its presence decides what stands first in the header: the back button where there is a way
  // back, else the clinic tile in a narrow window. In a wide one the place stays empty, as the
  // layout shows the navigation rail there.
  const { goBack } = navigation;
  return (
    <>
      <header
        ref={header}
        className={styles.header}
        data-role="app-header"
        data-app-header-fixed={height > 0 ? "1" : "0"}
      >
        {goBack && <BackButton goBack={goBack} />}
        {!goBack && !isWide && (
          <ClinicTile
            size="header"
            logo={logo}
            isHome={screen === "home"}
            goHome={() => navigation.goTo("home")}
          />
        )}
        <Title screen={screen} operator={operator} />
        <NotificationsButton onClick={toggleNotifications} />
        {isWide && session.isSuperAdmin && <LensButton switchLens={navigation.switchLens} />}
        <AccountButton isWide={isWide} photo={photo} onClick={toggleAccount} />
      </header>
      {height > 0 && <div style={{ flex: "none", height }} data-role="app-header-spacer" />}
    </>
  );
}

/**
 * The button holds only an icon, so the same word serves as its accessible name and its tooltip. A
 * click that counts as a second press stops at the `||` and doesn't go back again.
 */
function BackButton({ goBack }: { goBack: () => void }) {
  const label = COPY[useStaff().lang].back;
  return (
    <button
      type="button"
      className={styles.back}
      aria-label={label}
      title={label}
      onClick={(event) => void (isSecondPress(event) || goBack())}
      data-role="app-back"
      data-btn="back"
    >
      <Icon name="back" size={22} />
    </button>
  );
}

function Title({ screen, operator }: Pick<AppHeaderProps, "screen" | "operator">) {
  const { t, isAr, session, stores } = useStaff();
  // While this store holds a name, it takes the place of the clinic and city in the line under the
  // title. It is set in `bdi` so that a name in the other script doesn't disturb the direction of
  // the text around it.
  const patientName = useStore(stores.patientName);
  const { name, nameAr, city, cityAr } = session.clinic;
  // The home's heading is its greeting.
  const ScreenName = screen === "home" ? "strong" : "h1";
  // May be empty, and then no tag is drawn.
  const tag = screenTag(screen, t);
  return (
    <div className={styles.title}>
      <ScreenName data-header-title="">{screenTitle(screen, t)}</ScreenName>
      {tag && <span className={styles.tag}>{tag}</span>}
      <p data-header-sub="">
        {patientName ? (
          <bdi className={styles.patient}>{patientName}</bdi>
        ) : (
          joinParts([inLanguage(name, nameAr, isAr), inLanguage(city, cityAr, isAr)])
        )}
      </p>
      {operator?.active && (
        <SuperadminIdentityChip
          seatName={inLanguage(operator.seatName, operator.seatNameAr, isAr)}
          role={operator.role}
          isAr={isAr}
          t={t}
        />
      )}
    </div>
  );
}

function NotificationsButton({ onClick }: { onClick: () => void }) {
  const { t, lang } = useStaff();
  const { notifications, hasFailed } = useNotifications();
  const copy = COPY[lang];
  // A notification without `readAt` counts as unread.
  const unread = notifications.filter(({ readAt }) => !readAt).length;
  // Unread ones come before a failure: with 3 unread and a failed load, the label says 3 and so
  // does the mark. With none unread and a failure, the count of 0 is falsy and the mark falls back
  // to `unknownMark`. With neither, the empty text also removes the mark.
  const news = unread > 0 ? copy.unread.replace("{n}", `${unread}`) : hasFailed ? copy.failed : "";
  return (
    <button
      type="button"
      className={styles.bell}
      aria-label={t.notifications + news}
      aria-haspopup="dialog"
      onClick={onClick}
    >
      <Icon name="bell" size={22} />
      {news && <span className={styles.unread}>{unread || t.unknownMark}</span>}
    </button>
  );
}

/**
 * Names the view that is on now, while a click goes to the other one. The header offers it just to
 * super admins in wide windows.
 */
function LensButton({ switchLens }: Pick<Navigation, "switchLens">) {
  const { t, role } = useStaff();
  // Any role but receptionist counts as the clinician's view, so the switch has two positions.
  const isReceptionist = role === "receptionist";
  const shown = isReceptionist ? t.lensReceptionist : t.lensClinician;
  return (
    <button
      type="button"
      className={styles.lens}
      aria-label={`${t.lensSwitch}: ${shown}`}
      title={t.lensSwitch}
      onClick={() => switchLens(isReceptionist ? "clinician" : "receptionist")}
    >
      <Icon name="swap" size={22} />
      {shown}
    </button>
  );
}
