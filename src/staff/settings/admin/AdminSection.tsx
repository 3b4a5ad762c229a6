// The way to the screens of the clinic's administration.
import { Icon } from "../../../kit/Icon.tsx";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { SCREENS } from "../../workspace/screens/screen-table.ts";
import { useViewer } from "../../workspace/screens/use-viewer.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import arrows from "../deck/arrows.module.css";
import { CardRow } from "../parts/CardRow.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import styles from "./AdminSection.module.css";

type AdminRow = {
  /**
   * Must be a key of `SCREENS`, where the row finds its icon and path. It is also the row's React
   * key, so no two rows may share it.
   */
  id: "analytics" | "siteadmin" | "datasec";
  title: string;
  hint: string;
  /**
   * Marks the row with a lock but doesn't disable it: pressing it still leads to the screen.
   */
  isLocked?: boolean;
};

export function AdminSection() {
  const { t, isOwnerView } = useStaff();
  const texts = useSettingsTexts();
  const { isReceptionistView, isSiteEditor } = useViewer();
  // The order here is the order on the screen, and a condition that fails leaves `false` in its
  // place. Somebody in the receptionist's view who isn't a site editor gets "siteadmin" with a
  // lock and no "analytics". A site editor outside that view gets both, without a lock. "datasec"
  // depends on the owner's view alone.
  const rows: (AdminRow | false)[] = [
    !isReceptionistView && { id: "analytics", title: t.navAnalytics, hint: texts.setSecAdminAnalyticsHint },
    (isSiteEditor || isReceptionistView) && {
      id: "siteadmin",
      title: t.setSecAdminSite,
      hint: texts.setSecAdminSiteHint,
      // The screen itself tells them why they have no access.
      isLocked: !isSiteEditor,
    },
    isOwnerView && { id: "datasec", title: t.dsTitle, hint: texts.setSecAdminDatasecHint },
  ];
  // A `false` passes through as it is, and React draws nothing for it.
  return rows.map((row) => row && <SettingsAdminRow key={row.id} {...row} />);
}

function SettingsAdminRow({ id, title, hint, isLocked }: AdminRow) {
  const router = useShellRouter();
  return (
    <CardRow
      icon={SCREENS[id].icon}
      badge={
        isLocked && (
          <span className={styles.lock}>
            <Icon name="lock" />
          </span>
        )
      }
      title={title}
      hint={hint}
      className={`${styles.row} ${arrows.onward}`}
      onPress={() => router.push(SCREENS[id].path)}
      data-settings-admin={id}
      data-nav-locked={isLocked ? "1" : undefined}
    >
      <Icon name="onward" size={22} />
    </CardRow>
  );
}
