// The sections of the settings in the order of the deck: who sees them, and what is in them. All of them are mounted for
// everybody, so the cards decide by themselves whom they show themselves to.

import type { ComponentType } from "react";
import type { IconName } from "../../../kit/Icon.tsx";
import { NotificationPrefsCard } from "../../../shell/notify/NotificationPrefsCard.tsx";
import { PushNotificationsCard } from "../../../shell/notify/PushNotificationsCard.tsx";
import { UpdateCard } from "../../../shell/updates/UpdateCard.tsx";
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
import { SettingsCrossLink } from "./SettingsCrossLink.tsx";
import styles from "./sections.module.css";

/**
 * An id from the address is plain text that this type can't check at run time, so `useOpenSection`
 * compares it with the sections shown before it opens one.
 */
export type SectionId = "platform" | "admin" | "site" | "team" | "billing" | "appearance" | "app" | "account";

export type SectionProps = {
  /** Shows another section in place of this one, or the deck again. */
  onOpen: (id: SectionId | null) => void;
};

/**
 * Taken from the hook's result, so a text added there can be used as a title or hint without a
 * change here.
 */
type Texts = ReturnType<typeof useSettingsTexts>;
/** Not those that take a number or a name. */
type PlainText = { [Key in keyof Texts]: Texts[Key] extends string ? Key : never }[keyof Texts];

/**
 * Titles and hints are keys rather than words, because the list is built once when the module
 * loads, while the texts come from a hook that only works during rendering.
 */
type Section = {
  id: SectionId;
  title: PlainText;
  hint: PlainText;
  icon: IconName;
  /**
   * Decides about the card on the deck, not about the content. A card inside `Body` that isn't for
   * everybody needs its own check, as `DiscountCapCard` has with `isOwnerView`.
   */
  isShown: (staff: StaffContext) => boolean;
  Body: ComponentType<SectionProps>;
};

const always = () => true;

export const SETTINGS_SECTIONS: Section[] = [
  {
    id: "platform",
    title: "saCardTitle",
    hint: "setSecPlatformHint",
    icon: "star",
    // Depends on this flag alone, so the owner's view by itself doesn't bring the card.
    isShown: (staff) => staff.isPlatformSuperView,
    Body: PlatformSection,
  },
  {
    id: "admin",
    title: "setSecAdmin",
    hint: "setSecAdminHint",
    icon: "sliders",
    isShown: always,
    Body: AdminSection,
  },
  {
    id: "site",
    title: "setSecSite",
    hint: "setSecSiteHint",
    icon: "globe",
    isShown: always,
    Body: SiteSection,
  },
  {
    id: "team",
    title: "setSecTeam",
    hint: "setSecTeamHint",
    icon: "people",
    // A receptionist gets this section without the owner's view, but not the billing section
    // below, which asks for `isOwnerView` only.
    isShown: ({ isOwnerView, role }) => isOwnerView || role === "receptionist",
    // Created once with the list, so React sees the same component at each render. Made anew while
    // rendering, it would be mounted again each time and its cards would lose their state.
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
    icon: "card",
    // The same flag that `DiscountCapCard` checks, so whoever sees this section on the deck also
    // finds the cap in it.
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
    icon: "contrast",
    isShown: always,
    // This link and the one in `AppSection` lead to each other. Both sections are shown to
    // everybody, so neither link can name one that `useOpenSection` refuses to open.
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
    icon: "phone",
    isShown: always,
    Body: AppSection,
  },
  {
    id: "account",
    title: "setSecAccount",
    hint: "setSecAccountHint",
    icon: "person",
    isShown: always,
    Body: AccountSection,
  },
];

/**
 * Has to stay a function declaration: `SETTINGS_SECTIONS` above refers to it while the module
 * loads, when a `const` down here would not be initialised yet and would throw.
 */
function AppSection({ onOpen }: SectionProps) {
  // The clinician's id tells `NotificationPrefsCard` whose preferences these are. The push card
  // gets its words as props, picked from the settings texts here.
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
