/*
 * Checks when a patient's oldest visit gets a page of its own. Each row changes that visit and the
 * history's complaint, while two newer visits keep their pages, so the numbers are 3, 2, 1 or just
 * 3, 2.
 */
import { expect, test } from "vitest";
import type { Visit } from "../../../../data/records/patients.ts";
import { NO_TEXTS } from "../../../../data/tables/visit-texts.ts";
import { visitPages } from "./visit-pages.ts";

/**
 * Written with a hamza and Arabic digits. The first row's history has neither, so it matches only
 * after folding.
 */
const booked = { ...NO_TEXTS, visitType: "new_category", chiefComplaint: "ألم ٤٦" } as Visit;

test.each<[string, string | undefined, Partial<Visit>, boolean]>([
  ["says what the history says", "الم 46 منذ يومين", {}, false],
  ["says more than the history", "ألم 46", { chiefComplaint: "ألم 46، ياخذ مميع دم" }, true],
  ["has a complaint and the history none", undefined, {}, true],
  ["has notes", "ألم 46", { notes: "46: opened" }, true],
  ["is an invoice alone", undefined, { visitType: "follow_up", chiefComplaint: "" }, false],
])("the first visit, when it %s", (_, chiefComplaint, first, isShown) => {
  const visits = [
    { ...booked, id: "3" },
    { ...booked, id: "2" },
    { ...booked, ...first },
  ];
  const numbers = visitPages(visits, { patientId: "p1", chiefComplaint }).map(({ pageNo }) => pageNo);
  expect(numbers).toEqual(isShown ? [3, 2, 1] : [3, 2]);
});
