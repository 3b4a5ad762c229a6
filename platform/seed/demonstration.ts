// The demonstration clinic, as if it had long been at work: people who try the app find it, and journeys run in it.
// Tests of the areas start without it.
import type { Area } from "../core/platform.ts";
import { seedPastVisits } from "./attendance.ts";
import { seedBillableItems } from "./billable-items.ts";
import { seedBookings } from "./bookings.ts";
import { writerFor } from "./clinic-writer.ts";
import { seedGuidance } from "./guidance.ts";
import { seedHistorySheets } from "./history-sheets.ts";
import { seedPatientFiles } from "./patient-files.ts";
import { seedPatientFilters } from "./patient-filters.ts";
import { seedPatients } from "./patients.ts";
import { seats } from "./people.ts";
import { seedPhoneMessages } from "./phone-messages.ts";
import { seedPortal } from "./portal.ts";
import { seedRoomsAndStock } from "./rooms-and-stock.ts";
import { seedSecondClinic } from "./second-clinic.ts";
import { seedSite } from "./site.ts";
import { seedStaffTalk } from "./staff-talk.ts";
import { seedTeethAndPlans } from "./teeth-and-plans.ts";

export const demonstration: Area = {
  name: "demonstration",
  seed(platform) {
    const nakhla = writerFor(platform, seats.reception, "1001");
    seedSite(nakhla);
    seedPatients(nakhla);
    seedPatientFilters(nakhla);
    seedHistorySheets(nakhla);
    seedPastVisits(nakhla);
    seedBookings(nakhla);
    seedPhoneMessages(nakhla);
    seedTeethAndPlans(nakhla);
    seedGuidance(nakhla);
    seedPatientFiles(nakhla);
    seedPortal(nakhla);
    seedStaffTalk(nakhla);
    seedRoomsAndStock(nakhla);
    seedBillableItems(nakhla);
    seedSecondClinic(writerFor(platform, seats.secondOwner, "1002"));
  },
};
