// The sections of the settings in the order of the deck: who sees them, and what is in them. All of them are mounted for
// everybody, so the cards decide by themselves whom they show themselves to.
import type { ComponentType } from "react";
import { NotificationPrefsCard } from "../../../shell/notify/NotificationPrefsCard.tsx";
import { PushNotificationsCard } from "../../../shell/notify/PushNotificationsCard.tsx";
import { UpdateCard } from "../../../shell/updates/UpdateCard.tsx";
import type { IconShape } from "../../workspace/layout/NavIcon.tsx";
import { type StaffContext, useStaff } from "../../workspace/staff-context.tsx";
import { AccessControlCard } from "../access/AccessControlCard.tsx";
import { AccountSection } from "../account/AccountSection.tsx";
import { AdminSection } from "../admin/AdminSection.tsx";
import { PlatformSection } from "../admin/PlatformSection.tsx";
import { ClinicLogoCard } from "../appearance/ClinicLogoCard.tsx";
import { LanguagePicker } from "../appearance/LanguagePicker.tsx";
import { ThemePaletteCard } from "../appearance/ThemePaletteCard.tsx";
import { DiscountCapCard } from "../discount-cap/DiscountCapCard.tsx";
import { InstallAppCard } from "../install/InstallAppCard.tsx";
import { InvoiceTemplateCard } from "../invoice-template/InvoiceTemplateCard.tsx";
import { BillableItemsCard } from "../price-list/BillableItemsCard.tsx";
import { TwoFactorCard } from "../second-factor/TwoFactorCard.tsx";
import { SiteSection } from "../site/SiteSection.tsx";
import { ToothNumberingCard } from "../tooth-numbering/ToothNumberingCard.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import { RestoreRequestsCard } from "../username-requests/RestoreRequestsCard.tsx";
import { GLOBE, PHONE } from "./icons.ts";
import { SettingsCrossLink } from "./SettingsCrossLink.tsx";
import styles from "./sections.module.css";

export type SectionId = "platform" | "admin" | "site" | "team" | "billing" | "appearance" | "app" | "account";

export type SectionProps = {
  /** Shows another section in place of this one, or the deck again. */
  onOpen: (id: SectionId | null) => void;
};

type Texts = ReturnType<typeof useSettingsTexts>;
/** Not those that take a number or a name. */
type PlainText = { [Key in keyof Texts]: Texts[Key] extends string ? Key : never }[keyof Texts];

type Section = {
  id: SectionId;
  title: PlainText;
  hint: PlainText;
  icon: IconShape;
  isShown: (staff: StaffContext) => boolean;
  Body: ComponentType<SectionProps>;
};

const always = () => true;

export const SETTINGS_SECTIONS: Section[] = [
  {
    id: "platform",
    title: "saCardTitle",
    hint: "setSecPlatformHint",
    icon: { paths: ["M12 3.5l2.6 5.4 5.9.8-4.3 4.1 1 5.9-5.2-2.8-5.2 2.8 1-5.9-4.3-4.1 5.9-.8Z"] },
    isShown: (staff) => staff.isPlatformSuperView,
    Body: PlatformSection,
  },
  {
    id: "admin",
    title: "setSecAdmin",
    hint: "setSecAdminHint",
    icon: { paths: ["M4 6.5h3M11 6.5h9M4 12h9M17 12h3M4 17.5h2M10 17.5h10", "M9 4.5v4M15 10v4M8 15.5v4"] },
    isShown: always,
    Body: AdminSection,
  },
  {
    id: "site",
    title: "setSecSite",
    hint: "setSecSiteHint",
    icon: GLOBE,
    isShown: always,
    Body: SiteSection,
  },
  {
    id: "team",
    title: "setSecTeam",
    hint: "setSecTeamHint",
    icon: {
      circle: { cx: 9, cy: 8, r: 3.5 },
      paths: ["M2.5 19.5a6.5 6.5 0 0 1 13 0", "M15.5 4.7a3.5 3.5 0 0 1 0 6.6M18 13.8a6.5 6.5 0 0 1 3.5 5.7"],
    },
    isShown: ({ isOwnerView, role }) => isOwnerView || role === "receptionist",
    Body: () => (
      <>
        <RestoreRequestsCard />
        <AccessControlCard />
        <TwoFactorCard />
      </>
    ),
  },
  {
    id: "billing",
    title: "setSecBilling",
    hint: "setSecBillingHint",
    icon: { rect: { x: 3, y: 5.5, width: 18, height: 13, rx: 2.5 }, paths: ["M3 10h18M6.5 14.5h4"] },
    isShown: (staff) => staff.isOwnerView,
    Body: () => (
      <>
        <BillableItemsCard />
        <DiscountCapCard />
      </>
    ),
  },
  {
    id: "appearance",
    title: "setSecAppearance",
    hint: "setSecAppearanceHint",
    icon: {
      circle: { cx: 12, cy: 12, r: 8.5 },
      paths: ["M12 3.5v17", "M12 7h6.7M12 10.3h8.2M12 13.7h8.2M12 17h6.7"],
    },
    isShown: always,
    Body: ({ onOpen }) => (
      <div className={styles.card}>
        <LanguagePicker />
        <ThemePaletteCard />
        <ToothNumberingCard />
        <ClinicLogoCard />
        <InvoiceTemplateCard />
        <SettingsCrossLink label="setCrossToApp" testId="to-app" onGo={() => onOpen("app")} />
      </div>
    ),
  },
  {
    id: "app",
    title: "setSecApp",
    hint: "setSecAppHint",
    icon: PHONE,
    isShown: always,
    Body: AppSection,
  },
  {
    id: "account",
    title: "setSecAccount",
    hint: "setSecAccountHint",
    icon: { circle: { cx: 12, cy: 8, r: 3.75 }, paths: ["M5 20a7 7 0 0 1 14 0"] },
    isShown: always,
    Body: AccountSection,
  },
];

function AppSection({ onOpen }: SectionProps) {
  const { session } = useStaff();
  const texts = useSettingsTexts();
  return (
    <div className={styles.card}>
      <InstallAppCard />
      <UpdateCard />
      <PushNotificationsCard
        surface="staff"
        strings={{
          title: texts.pushCardTitle,
          hint: texts.pushCardHint,
          enableBtn: texts.pushEnableBtn,
          disableBtn: texts.pushDisableBtn,
          enabledTag: texts.pushEnabledTag,
          deniedHint: texts.pushDeniedHint,
          unsupportedHint: texts.pushUnsupportedHint,
          errorHint: texts.pushErrorHint,
        }}
      />
      <NotificationPrefsCard surface="staff" identity={session.clinician.id} />
      <SettingsCrossLink label="setCrossToTheme" testId="to-theme" onGo={() => onOpen("appearance")} />
    </div>
  );
}
