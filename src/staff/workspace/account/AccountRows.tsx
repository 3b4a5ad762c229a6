// The drawer's rows: to other screens, to an update, and the sign-out.

import type { ReactNode } from "react";
import { Icon, type IconName } from "../../../kit/Icon.tsx";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { UpdateRow } from "../../../shell/updates/UpdateRow.tsx";
import type { ScreenKey } from "../screens/screen-table.ts";
import { SCREENS } from "../screens/screen-table.ts";
import { screenTitle } from "../screens/screen-title.ts";
import { useViewer } from "../screens/use-viewer.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./AccountRows.module.css";
import { signOut } from "./sign-out.ts";

type AccountRowsProps = { goTo: (screen: ScreenKey) => void; onClose: () => void };

export function AccountRows({ goTo, onClose }: AccountRowsProps) {
  const { t, isOwnerView } = useStaff();
  const { isReceptionistView, isSiteEditor } = useViewer();
  const router = useShellRouter();
  // What a row takes from the table of screens. It is spread first, so a `label` written after it
  // wins, as for the chats and the settings.
  const rowTo = (screen: ScreenKey) => ({
    icon: SCREENS[screen].icon,
    label: screenTitle(screen, t),
    onPress: () => goTo(screen),
  });

  // A dentist who can't edit the site gets no row for it, while a receptionist gets it with a
  // lock. Invoices and data security need the owner's view, so they go when the owner switches to
  // another lens.
  return (
    <div className={styles.rows}>
      <Row {...rowTo("chats")} label={t.navChats} data-account-chats="" />
      {(isSiteEditor || isReceptionistView) && (
        <Row {...rowTo("siteadmin")} isLocked={!isSiteEditor} data-account-siteadmin="" />
      )}
      {isOwnerView && <Row {...rowTo("invoices")} data-account-invoices="" />}
      {isOwnerView && <Row {...rowTo("datasec")} data-account-datasec="" />}
      <Row {...rowTo("inventory")} data-account-inventory="" />
      <UpdateRow onOpenSettings={() => goTo("settings")} />
      {/* this label has an arrow of its own */}
      <Row {...rowTo("settings")} label={t.openSettings} end={null} data-account-settings="" />
      <Row
        icon="leave"
        label={t.logout}
        end={null}
        className={styles.logout}
        onPress={() => {
          // Closes first, because the sign-out may have to ask about unsent changes, and that
          // question shouldn't share the screen with the drawer. `signOut` is no hook, so it is
          // handed the router.
          onClose();
          void signOut(router);
        }}
        data-account-logout=""
      />
    </div>
  );
}

type RowProps = {
  icon: IconName;
  label: string;
  onPress: () => void;
  /** The row shows a lock. Its screen tells the person why they have no access. */
  isLocked?: boolean;
  className?: string;
  end?: ReactNode;
  /**
   * Lets a row carry attributes for tests and styles, but no other props of a button.
   */
  [mark: `data-${string}`]: unknown;
};

/**
 * The usual end of a row. It stands in only where `end` is left out; `null` leaves the end empty.
 */
const END = (
  <span className={styles.chevron}>
    <Icon name="onward" size={22} />
  </span>
);

/**
 * A locked row isn't disabled: a press still calls `onPress`, so the screen can explain itself.
 * `marks` takes the remaining `data-` attributes and puts them on the button.
 */
function Row({ icon, label, onPress, isLocked, className, end = END, ...marks }: RowProps) {
  return (
    <button
      type="button"
      className={[styles.row, className].join(" ")}
      onClick={onPress}
      data-nav-locked={isLocked ? "1" : undefined}
      {...marks}
    >
      <Icon name={icon} size={22} />
      <span className={styles.label}>{label}</span>
      {end}
    </button>
  );
}
