// The demonstration clinic as if it had long been at work: what a person finds who tries the app, and what journeys
// run in. Tests of the areas stand on a clinic without it.
import type { Area } from "../core/platform.ts";
import { seedPastVisits } from "../seed/attendance.ts";
import { seedBookings } from "../seed/bookings.ts";
import { writerFor } from "../seed/clinic-writer.ts";
import { seedGuidance } from "../seed/guidance.ts";
import { seedHistorySheets } from "../seed/history-sheets.ts";
import { seedPatientFiles } from "../seed/patient-files.ts";
import { seedPatientFilters } from "../seed/patient-filters.ts";
import { seedPatients } from "../seed/patients.ts";
import { seats } from "../seed/people.ts";
import { seedPortal } from "../seed/portal.ts";
import { seedRoomsAndStock } from "../seed/rooms-and-stock.ts";
import { seedSecondClinic } from "../seed/second-clinic.ts";
import { seedSite } from "../seed/site.ts";
import { seedStaffTalk } from "../seed/staff-talk.ts";
import { seedTeethAndPlans } from "../seed/teeth-and-plans.ts";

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
    seedTeethAndPlans(nakhla);
    seedGuidance(nakhla);
    seedPatientFiles(nakhla);
    seedPortal(nakhla);
    seedStaffTalk(nakhla);
    seedRoomsAndStock(nakhla);
    seedSecondClinic(writerFor(platform, seats.secondOwner, "1002"));
  },
};
