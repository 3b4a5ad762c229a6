// The demonstration clinic, as if it had long been at work: people who try the app find it, and journeys run in it.
// Tests of the areas start without it.
import type { Area } from "../core/platform.ts";
import { seedActivity } from "./activity.ts";
import { seedPastVisits } from "./attendance.ts";
import { seedBillableItems } from "./billable-items.ts";
import { seedBookings } from "./bookings.ts";
import { type ClinicWriter, writerFor } from "./clinic-writer.ts";
import { seedGuidance } from "./guidance.ts";
import { seedHistorySheets } from "./history-sheets.ts";
import { seedPatientFiles } from "./patient-files.ts";
import { seedPatientFilters } from "./patient-filters.ts";
import { seedPatients } from "./patients.ts";
import { seats } from "./people.ts";
import { seedPhoneMessages } from "./phone-messages.ts";
import { seedPortal, seedUsernameRequests } from "./portal.ts";
import { seedRoomsAndStock } from "./rooms-and-stock.ts";
import { seedSecondClinic } from "./second-clinic.ts";
import { seedSite } from "./site.ts";
import { seedSiteContent } from "./site-content.ts";
import { seedStaffTalk } from "./staff-talk.ts";
import { seedTeethAndPlans } from "./teeth-and-plans.ts";

const firstPart: Area = {
  name: "demonstration",
  seed(platform) {
    const nakhla = writerFor(platform, seats.reception, "1001");
    seedSite(nakhla);
    seedPatients(nakhla);
    seedPatientFilters(nakhla);
    seedHistorySheets(nakhla);
    seedPastVisits(nakhla);
    seedBookings(nakhla);
    seedActivity(nakhla);
    seedPhoneMessages(nakhla);
    seedTeethAndPlans(nakhla);
    seedGuidance(nakhla);
    seedPatientFiles(nakhla);
    seedPortal(nakhla);
    seedStaffTalk(nakhla);
    seedRoomsAndStock(nakhla);
    seedSecondClinic(writerFor(platform, seats.secondOwner, "1002"));
  },
};

/** An area of its own, so that older data folders get it as well. A list that the clinic has begun stays as it is. */
const laterPart = (table: string, seed: (nakhla: ClinicWriter) => void): Area => ({
  name: `demonstration of ${table}`,
  seed(platform) {
    const isBegun = platform.store.get(`select 1 from ${table}`) !== undefined;
    if (!isBegun) seed(writerFor(platform, seats.reception, "1003"));
  },
});

export const demonstration: Area[] = [
  firstPart,
  laterPart("billableItems", seedBillableItems),
  laterPart("usernameRequests", seedUsernameRequests),
  laterPart("sitePosts", seedSiteContent),
];
