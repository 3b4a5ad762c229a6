// The operator's way into their console.
import { Icon } from "../../../kit/Icon.tsx";
import { useShellRouter } from "../../../shell/routes/router.ts";
import badge from "../../staff-kit/sections/badge.module.css";
import { SCREENS } from "../../workspace/screens/screen-table.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { SettingsBlock } from "../parts/SettingsBlock.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";

/**
 * Decides by the view and not by the session whether the card appears. The button does no more
 * than go to the console's path.
 */
export function PlatformSection() {
  const { isPlatformSuperView, t } = useStaff();
  const texts = useSettingsTexts();
  const router = useShellRouter();
  // Must stay below the hooks. React needs the same hooks in the same order at each rendering, and
  // `isPlatformSuperView` may change while this is mounted.
  if (!isPlatformSuperView) return null;
  return (
    <SettingsBlock
      isCard
      icon="star"
      title={texts.saCardTitle}
      tag={<span className={badge.badge}>{t.saConsoleKicker}</span>}
      hint={texts.saCardNote}
      data-settings-superadmin=""
    >
      <button
        type="button"
        data-btn="solid"
        onClick={() => router.push(SCREENS.superadmin.path)}
        data-settings-superadmin-btn=""
      >
        <span>
          {texts.saOpenConsole} <Icon name="go" />
        </span>
      </button>
    </SettingsBlock>
  );
}
