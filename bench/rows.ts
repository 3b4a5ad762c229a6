// What `npm run bench` measures, one row each. The files beside this one measure them.
import type { Browser } from "playwright";
import { book, home, openAfterYears, patientList } from "./after-years.ts";
import { archiveInMemory, downloadArchive, uploadArchive } from "./archive-transfer.ts";
import { openConversation, pressArrived } from "./busy-screens.ts";
import { drawFigures, readFigures } from "./clinic-figures.ts";
import { onDevice } from "./device-store.ts";
import { openDesk, requestsAtDesk } from "./finance-desk.ts";
import { holdUpOthers } from "./held-up.ts";
import { openAgain } from "./next-visit.ts";
import {
  floorWithDay,
  floorWithVisits,
  loadTime,
  patientsHome,
  patientsSignIn,
  scriptSize,
  signInForm,
  staffHome,
} from "./page-load.ts";
import { chartsInMemory, openChart } from "./patient-charts.ts";
import { findPatient, typeInSearch } from "./patient-search.ts";
import { albumInMemory, moveLargePhoto } from "./picture-album.ts";
import type { Site } from "./site.ts";
import { listBesideServer, listOnLine, openAnother } from "./slow-line.ts";

export type Measured = { floor: number; measured: number };

export type Row = {
  what: string;
  unit: string;
  /** At most so many times the floor. */
  aim: number;
  /** How often it is measured; the median is printed. Sizes are the same each time. */
  rounds: number;
  measure: (browser: Browser, site: Site) => Promise<Measured>;
};

export const ROWS: Row[] = [
  {
    what: "script until the sign-in form works",
    unit: "kB",
    aim: 1.5,
    rounds: 1,
    measure: scriptSize(signInForm),
  },
  {
    what: "script until the patients' sign-in works",
    unit: "kB",
    aim: 1.5,
    rounds: 1,
    measure: scriptSize(patientsSignIn),
  },
  {
    what: "script until patients can read their visits",
    unit: "kB",
    aim: 2,
    rounds: 1,
    measure: scriptSize(patientsHome),
  },
  {
    what: "script until the staff home works",
    unit: "kB",
    aim: 3,
    rounds: 1,
    measure: scriptSize(staffHome),
  },
  {
    what: "time until the sign-in form takes input",
    unit: "ms",
    aim: 1.3,
    rounds: 11,
    measure: loadTime(signInForm),
  },
  {
    what: "time until the staff home can be used",
    unit: "ms",
    aim: 2,
    rounds: 5,
    measure: loadTime(staffHome, floorWithDay),
  },
  {
    // The floor is the same without a service worker.
    what: "time until the staff home can be used on a device that has kept the app",
    unit: "ms",
    aim: 1.1,
    rounds: 7,
    measure: openAgain,
  },
  {
    what: "time until patients can read their visits",
    unit: "ms",
    aim: 1.5,
    rounds: 5,
    measure: loadTime(patientsHome, floorWithVisits),
  },
  {
    // One second more than the screen's own requests take.
    what: "another screen on a slow phone, pressed as soon as the home shows",
    unit: "ms",
    aim: 1,
    rounds: 3,
    measure: openAnother(0),
  },
  {
    // The code of all other screens is on its way then.
    what: "the same, pressed 3 seconds later",
    unit: "ms",
    aim: 1,
    rounds: 3,
    measure: openAnother(3000),
  },
  {
    what: "the same, pressed 25 seconds later",
    unit: "ms",
    aim: 1,
    rounds: 3,
    measure: openAnother(25_000),
  },
  {
    // Two seconds more than in a new clinic.
    what: "home of a clinic after years until today's list can be used",
    unit: "ms",
    aim: 1,
    rounds: 3,
    measure: openAfterYears(home),
  },
  {
    what: "appointment book of a clinic after years until the day can be used",
    unit: "ms",
    aim: 1,
    rounds: 3,
    measure: openAfterYears(book),
  },
  {
    what: "list of patients of a clinic after years until its first rows can be used",
    unit: "ms",
    aim: 1,
    rounds: 3,
    measure: openAfterYears(patientList),
  },
  {
    what: "list of 20,000 patients on the line",
    unit: "MB",
    aim: 0.2,
    rounds: 1,
    measure: listOnLine,
  },
  {
    what: "the same list read beside the server",
    unit: "ms",
    aim: 1.3,
    rounds: 11,
    measure: listBesideServer,
  },
  {
    what: "5,000 patients read from the device's copy",
    unit: "ms",
    aim: 1.3,
    rounds: 11,
    measure: onDevice("patientList"),
  },
  {
    what: "500 waiting writes sent",
    unit: "ms",
    aim: 1.3,
    rounds: 5,
    measure: onDevice("replay"),
  },
  {
    // A write reads the device's copy, changes it, and joins the queue: that costs about six bare puts. Eight take a
    // few milliseconds, which nobody notices, even on a device ten times as slow.
    what: "500 quick writes without a network",
    unit: "ms",
    aim: 8,
    rounds: 5,
    measure: onDevice("quickWrites"),
  },
  {
    what: "key press in the search of 20,000 patients until the next frame",
    unit: "ms",
    aim: 1,
    rounds: 3,
    measure: typeInSearch,
  },
  {
    what: "one of 20,000 patients found",
    unit: "ms",
    aim: 1.3,
    rounds: 3,
    measure: findPatient,
  },
  {
    what: "from the press on a patient until the history can be read",
    unit: "ms",
    aim: 1.5,
    rounds: 5,
    measure: openChart,
  },
  {
    what: "memory after 100 charts",
    unit: "MB",
    aim: 1.2,
    rounds: 1,
    measure: chartsInMemory,
  },
  {
    what: "billing desk with 300 arrivals until its list can be used",
    unit: "ms",
    aim: 1.5,
    rounds: 5,
    measure: openDesk,
  },
  {
    what: "requests of the billing desk at once",
    unit: "",
    aim: 1,
    rounds: 1,
    measure: requestsAtDesk,
  },
  {
    what: "memory after scrolling through 200 photos again",
    unit: "MB",
    aim: 1.2,
    rounds: 1,
    measure: albumInMemory,
  },
  {
    what: "longest work between frames while a photo of 20 megapixels is moved",
    unit: "ms",
    aim: 1,
    rounds: 5,
    measure: moveLargePhoto,
  },
  {
    what: "press on “arrived” among 400 bookings until the next frame, processor 4 × slower",
    unit: "ms",
    aim: 1,
    rounds: 1,
    measure: pressArrived,
  },
  {
    what: "conversation with 5,000 messages until it shows",
    unit: "ms",
    aim: 1.5,
    rounds: 5,
    measure: openConversation,
  },
  {
    what: "figures of 12 months of a clinic with 40,000 visits until the page has them",
    unit: "ms",
    aim: 1,
    rounds: 5,
    measure: readFigures,
  },
  {
    what: "from the answer with other months' figures until they are drawn",
    unit: "ms",
    aim: 1,
    rounds: 5,
    measure: drawFigures,
  },
  {
    // Of processor time: what else the machine does doesn't count.
    what: "any read of the platform with 20,000 patients, 200,000 bookings, 500,000 bill lines: others wait",
    unit: "ms",
    aim: 1,
    rounds: 1,
    measure: holdUpOthers,
  },
  {
    // The floor copies the same bytes in the same pieces along the same way, and checks nothing.
    what: "archive of 1 GB downloaded by the desktop app",
    unit: "ms",
    aim: 1.5,
    rounds: 1,
    measure: downloadArchive,
  },
  {
    what: "archive of 1 GB sent to the platform by the desktop app",
    unit: "ms",
    aim: 1.5,
    rounds: 1,
    measure: uploadArchive,
  },
  {
    what: "memory during the whole download against its first half",
    unit: "MB",
    aim: 1.2,
    rounds: 1,
    measure: archiveInMemory,
  },
];
