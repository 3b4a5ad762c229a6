import { expect, test } from "vitest";
import type { Reservation } from "../../../../data/records/bookings.ts";
import type { Visit } from "../../../../data/records/patients.ts";
import { NO_TEXTS } from "../../../../data/tables/visit-texts.ts";
import { visitPages } from "./visit-pages.ts";

const arrival = { ...NO_TEXTS, visitType: "new_category", chiefComplaint: "Pain" } as Visit;
const bookings = [{ chiefComplaint: "Pain" }, { chiefComplaint: "" }] as Reservation[];

test.each<[string, Partial<Visit>, boolean]>([
  ["says only what the booking said", {}, false],
  ["says nothing at all", { chiefComplaint: "" }, false],
  ["has another complaint", { chiefComplaint: "Pain, upper left" }, true],
  ["has notes", { notes: "16: opened" }, true],
  ["is an invoice alone", { visitType: "follow_up", chiefComplaint: "" }, false],
])("the first visit, when it %s", (_, first, isShown) => {
  const visits = [
    { ...arrival, id: "3" },
    { ...arrival, id: "2" },
    { ...arrival, ...first },
  ];
  const numbers = visitPages(visits, bookings).map(({ pageNo }) => pageNo);
  expect(numbers).toEqual(isShown ? [3, 2, 1] : [3, 2]);
});
