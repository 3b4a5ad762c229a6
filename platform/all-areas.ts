// The table of the platform's subjects. Each is one file in `areas/` with its tables and routes, and one row here.
import { alerts } from "./areas/alerts/alerts.ts";
import { patientAlerts } from "./areas/alerts/patient-alerts.ts";
import { push } from "./areas/alerts/push.ts";
import { analytics } from "./areas/analytics/analytics.ts";
import { billingSettings } from "./areas/billing/billing-settings.ts";
import { invoiceDocuments } from "./areas/billing/documents/documents.ts";
import { invoiceTemplate } from "./areas/billing/documents/invoice-template.ts";
import { invoices } from "./areas/billing/invoices.ts";
import { ledger } from "./areas/billing/ledger.ts";
import { priceList } from "./areas/billing/price-list.ts";
import { arrivals } from "./areas/bookings/arrivals.ts";
import { bookingDecisions } from "./areas/bookings/booking-decisions.ts";
import { bookingHours } from "./areas/bookings/booking-hours.ts";
import { bookings } from "./areas/bookings/bookings.ts";
import { noShows } from "./areas/bookings/no-shows.ts";
import { visitReminders } from "./areas/bookings/reminders.ts";
import { staffSlots } from "./areas/bookings/staff-slots.ts";
import { websiteReviews } from "./areas/bookings/website-reviews.ts";
import { advice } from "./areas/chart/advice.ts";
import { notes } from "./areas/chart/notes.ts";
import { plan } from "./areas/chart/plan.ts";
import { prescriptions } from "./areas/chart/prescriptions.ts";
import { sectionLabels } from "./areas/chart/section-labels.ts";
import { teeth } from "./areas/chart/teeth.ts";
import { visits } from "./areas/chart/visits.ts";
import { clinicLogo } from "./areas/clinic/clinic-logo.ts";
import { printHeader } from "./areas/clinic/print-header.ts";
import { rooms } from "./areas/clinic/rooms.ts";
import { stock } from "./areas/clinic/stock.ts";
import { exports } from "./areas/exports/exports.ts";
import { restore } from "./areas/exports/restore.ts";
import { releases } from "./areas/installed-apps/releases.ts";
import { media } from "./areas/media/media.ts";
import { mediaMarks } from "./areas/media/media-marks.ts";
import { progress } from "./areas/media/progress.ts";
import { sharedMedia } from "./areas/media/shared-media.ts";
import { messages } from "./areas/messages/messages.ts";
import { patientQueries } from "./areas/messages/patient-queries.ts";
import { phoneMessages } from "./areas/messages/phone-messages.ts";
import { operatorConsole } from "./areas/operator/console.ts";
import { portalPreview } from "./areas/operator/portal-preview.ts";
import { siteThemes } from "./areas/operator/site-theme.ts";
import { operatorSwitch } from "./areas/operator/switch.ts";
import { patientFilters } from "./areas/patients/patient-filters.ts";
import { patients } from "./areas/patients/patients.ts";
import { portalAccountDeletion } from "./areas/portal/account-deletion.ts";
import { portalAccounts } from "./areas/portal/accounts.ts";
import { portalFiles } from "./areas/portal/files.ts";
import { portalGuidance } from "./areas/portal/guidance.ts";
import { portalMessages } from "./areas/portal/messages.ts";
import { patientView } from "./areas/portal/patient-view.ts";
import { portalSignIn } from "./areas/portal/sign-in.ts";
import { usernameRequests } from "./areas/portal/username-requests.ts";
import { portalVisits } from "./areas/portal/visits.ts";
import { profileDocument } from "./areas/profile-document/profile-document.ts";
import { siteBrand } from "./areas/site/brand.ts";
import { siteContent } from "./areas/site/content.ts";
import { contentAdmins } from "./areas/site/content-admins.ts";
import { publicSite } from "./areas/site/public-site.ts";
import { siteMedia } from "./areas/site/site-media.ts";
import { sitePages } from "./areas/site/site-pages.ts";
import { versionHistory } from "./areas/site/version-history.ts";
import { accountDeletion } from "./areas/staff/account-deletion.ts";
import { activity } from "./areas/staff/activity.ts";
import { activityLog } from "./areas/staff/activity-log.ts";
import { consent } from "./areas/staff/consent.ts";
import { highlights } from "./areas/staff/highlights.ts";
import { ownEmail } from "./areas/staff/own-email.ts";
import { ownPhoto } from "./areas/staff/own-photo.ts";
import { passwordRequests, withdrawRequest } from "./areas/staff/password-requests.ts";
import { passwordReset } from "./areas/staff/password-reset.ts";
import { seatAdministration } from "./areas/staff/seats.ts";
import { staff } from "./areas/staff/staff.ts";
import type { Area } from "./core/platform.ts";
import { uploads } from "./core/uploads.ts";
import { hostedAuth } from "./hosted-auth/service.ts";
import { demonstration } from "./seed/demonstration.ts";
import { seedPeople } from "./seed/people.ts";

/** Tables, demonstration records and routes come in this order: an area stands after those it needs. */
export const allAreas: Area[] = [
  hostedAuth(withdrawRequest),
  uploads,
  // Tests of the areas need these people, but none of the records in `demonstration`.
  { ...staff, seed: seedPeople },
  activity,
  alerts,
  consent,
  ownPhoto,
  passwordRequests,
  passwordReset,
  seatAdministration,
  ownEmail,
  accountDeletion,
  patients,
  patientFilters,
  patientAlerts,
  sectionLabels,
  visits,
  plan,
  teeth,
  notes,
  advice,
  prescriptions,
  ledger,
  invoices,
  publicSite,
  bookingHours,
  bookings,
  staffSlots,
  arrivals,
  bookingDecisions,
  websiteReviews,
  noShows,
  visitReminders,
  phoneMessages,
  highlights,
  messages,
  patientQueries,
  stock,
  rooms,
  media,
  mediaMarks,
  progress,
  sharedMedia,
  clinicLogo,
  siteMedia,
  siteBrand,
  siteContent,
  versionHistory,
  contentAdmins,
  sitePages,
  printHeader,
  invoiceDocuments,
  invoiceTemplate,
  priceList,
  billingSettings,
  portalAccounts,
  portalSignIn,
  usernameRequests,
  portalAccountDeletion,
  portalVisits,
  portalGuidance,
  portalFiles,
  portalMessages,
  patientView,
  profileDocument,
  push,
  analytics,
  activityLog,
  operatorConsole,
  operatorSwitch,
  portalPreview,
  siteThemes,
  exports,
  restore,
  releases,
  ...demonstration,
];
