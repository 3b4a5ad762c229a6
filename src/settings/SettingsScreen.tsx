// What people set for themselves and, for the clinic's owner, the way into the clinic's administration.
import { NotificationPrefsCard } from "../shell/notify/NotificationPrefsCard.tsx";
import { UpdateCard } from "../shell/updates/UpdateCard.tsx";
import { useStaff } from "../workspace/staff-context.tsx";
import { AccessControlCard } from "./access/AccessControlCard.tsx";
import { ClinicLogoCard } from "./appearance/ClinicLogoCard.tsx";
import { LanguagePicker } from "./appearance/LanguagePicker.tsx";
import { ThemePaletteCard } from "./appearance/ThemePaletteCard.tsx";
import { DiscountCapCard } from "./discount-cap/DiscountCapCard.tsx";
import { InstallAppCard } from "./install/InstallAppCard.tsx";
import { InvoiceTemplateCard } from "./invoice-template/InvoiceTemplateCard.tsx";
import { BillableItemsCard } from "./price-list/BillableItemsCard.tsx";
import styles from "./SettingsScreen.module.css";
import { TwoFactorCard } from "./second-factor/TwoFactorCard.tsx";
import { ToothNumberingCard } from "./tooth-numbering/ToothNumberingCard.tsx";
import { RestoreRequestsCard } from "./username-requests/RestoreRequestsCard.tsx";

/**
 * Only lays out the cards: the first five stand directly in the column, the others share two
 * framed groups. No role is checked here, so each card is mounted for whoever opens the screen,
 * and a card meant for some people only has to decide that itself. One that returns null leaves no
 * gap of its own, but the frame around a group stays.
 */
export function SettingsScreen() {
  // The session is needed for the notification preferences alone, which are tied to the id of the
  // person signed in. It is read without a check, so the screen must be rendered only with a
  // session present.
  const { session } = useStaff();
  return (
    <div className={styles.column}>
      <RestoreRequestsCard />
      <AccessControlCard />
      <TwoFactorCard />
      <BillableItemsCard />
      <DiscountCapCard />
      <div className={styles.card}>
        <LanguagePicker />
        <ThemePaletteCard />
        <ToothNumberingCard />
        <ClinicLogoCard />
        <InvoiceTemplateCard />
      </div>
      <div className={styles.card}>
        <InstallAppCard />
        <UpdateCard />
        <NotificationPrefsCard surface="staff" identity={session.clinician.id} />
      </div>
    </div>
  );
}
