/*
 * Checks how the chats screen chooses a conversation from its link and in which order it lists the
 * conversations. The first test runs `threadOf` on query strings with "me" as the viewer. The
 * other two give small records to `patientThreads` and `teamThreads` and compare the whole list,
 * so order, names and counts are checked together. The records carry only some of their fields and
 * are cast to the full types.
 */
import { expect, test } from "vitest";
import type { CommsMessage, PatientQuery } from "../../data/records/messages.ts";
import type { Patient } from "../../data/records/patients.ts";
import type { StaffMember } from "../../data/records/session.ts";
import { patientThreads, teamThreads } from "./threads.ts";
import { threadOf } from "./use-thread.ts";

// A patient in the link wins over a patient's thread, but not over a team thread. An unknown kind,
// the viewer's own id and an empty id all open nothing.
test.each([
  ["?thread=all", "all"],
  ["?thread=team:hala&patient=ali", "team:hala"],
  ["?thread=patient:ali", "patient:ali"],
  ["?thread=patient:ali&patient=sara", "patient:sara"],
  ["?patient=sara", "patient:sara"],
  ["?thread=everybody", ""],
  ["?thread=team:me", ""],
  ["?thread=team:&patient=", ""],
  ["", ""],
])("the link %j opens %j", (search, thread) => {
  expect(threadOf(search, "me")).toBe(thread);
});

test("patients who wrote last come first, also those without a name, with the number of their open questions", () => {
  const query = (patientId: string, hour: number, fields: Partial<PatientQuery> = {}) =>
    ({
      ...{ patientId, createdAt: `2025-03-09T0${hour}:00:00.000Z`, authorRole: "patient", status: "open" },
      ...fields,
    }) as PatientQuery;
  // Oldest first, because `patientThreads` takes `lastAt` from the last query it meets. Ali has
  // two open questions, while Sara has none: one is answered, and the open one is a clinician's.
  const queries = [
    query("ali", 1),
    query("sara", 2, { status: "answered" }),
    query("ali", 3),
    query("gone", 4),
    query("sara", 5, { authorRole: "clinician", status: "open" }),
  ];
  const patients = [
    { id: "ali", fullName: "Ali", fullNameAr: "علي" },
    { id: "sara", fullName: "Sara", fullNameAr: "" },
    { id: "silent", fullName: "Silent", fullNameAr: "" },
  ] as Patient[];
  const threads = patientThreads(queries, patients).map(({ pid, name, openCount }) => [pid, name, openCount]);
  expect(threads).toEqual([
    ["sara", "Sara", 0],
    ["gone", "", 1],
    ["ali", "Ali", 2],
  ]);
});

test("everybody's conversation comes first, then colleagues by newest message or name, then those who have left", () => {
  const message = (
    fromId: string,
    toId: string | null,
    hour: number,
    audience = toId ? "direct" : "everyone",
  ) => ({ fromId, toId, audience, createdAt: `2025-03-09T0${hour}:00:00.000Z` }) as CommsMessage;
  const former = { id: "left", fullName: "left", fullNameAr: "" };
  // the newest first, as the clinic sends them
  const comms = [
    { ...message("left", null, 9), former: { ...former, id: "wrote only to all" } },
    { ...message("me", "left", 8), former },
    // has come back since
    { ...message("amal", "me", 0), former: { ...former, id: "amal" } },
    message("hala", "omar", 7),
    message("omar", "me", 6),
    message("omar", null, 5, "some"),
    message("me", "hala", 4),
    message("me", "omar", 3),
    message("hala", null, 1),
  ];
  // Hala's message to Omar counts for nobody, since the viewer has no part in it. Amal is on the
  // staff again, so her `former` record adds no second thread.
  const staff = ["me", "ziad", "hala", "amal", "omar"].map((id) => ({ id, fullName: id })) as StaffMember[];
  const threads = teamThreads(comms, staff, "me", "All staff", false);
  expect(threads.map(({ key, name, count }) => `${key} ${name} ${count}`)).toEqual([
    "all All staff 3",
    "team:omar omar 2",
    "team:hala hala 1",
    "team:amal amal 1",
    "team:ziad ziad 0",
    "team:left left 1",
  ]);
});
