/*
 * Runs the methods of the clinic source against a scripted fetch and checks what they send and
 * what they make of the answer. Each row of REQUESTS gives two tests: one compares the request and
 * its body, the other the outcome of a 404 and a 503. The table-driven tests go through `call`,
 * which looks a method up by its name, turns a rejection into a value and moves the faked clock
 * past the waits. The later tests cover what a row can't say, such as optional arguments,
 * unwrapped answers, shared reads and the order of sending. In each of them `scriptFetch` has to
 * come before the call, because the requests are read from the list it returns.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { json, scriptFetch, status } from "../requests/fetch-fixture.ts";
import { staffFailure } from "../requests/request-errors.ts";
import { setShellSessionRecovery } from "../requests/session-hooks.ts";
import { type ClinicData, createClinicSource } from "./clinic-source.ts";

const source = createClinicSource();

// Only setTimeout is faked, so a wait between repeats passes when the test moves the clock.
// Everything else, Date included, stays real.
beforeEach(() => vi.useFakeTimers({ toFake: ["setTimeout"] }));
// Puts back the timers, the stubbed globals and the recovery hook, so that no test inherits them
// from the one before.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  setShellSessionRecovery(null);
});

/** What a method makes of a 404. */
const HANDLING = { plain: "→ 404", "or-null": null, "no-body": undefined, "no-body strict": "→ 404" };

/**
 * The request is written as "METHOD /path", without the /api/staff prefix and with {id} where the
 * encoded id goes. A row without `body` expects that no body is sent at all, which differs from an
 * empty object: `findNotice` does send {}. The arguments are `unknown`, so the compiler doesn't
 * compare them with the method's parameters.
 */
type Row = [
  method: keyof ClinicData,
  args: unknown[],
  request: string,
  handling: keyof typeof HANDLING,
  body?: unknown,
];

/** Has characters that an address must encode. */
const id = "a?b";
/**
 * The colons in these times are encoded in an address. The test that uses the range compares
 * decoded values, so it can be written here as it is.
 */
const range = { from: "2025-03-09T00:00:00.000Z", to: "2025-03-10T00:00:00.000Z" };

/**
 * One row for each method, with the fewest arguments that show its request. Several bodies hold
 * "", 0, false or null on purpose: a method that dropped falsy values would fail there, as
 * `updateMxItem` with a cost of 0 or `markNotificationDone` with false. In an address it is the
 * other way round for `getActivity`: the empty `to`, `actor` and `action` vanish, and only from,
 * section, limit and offset are left. Where the id travels in the body the rows use "p1", since
 * nothing is encoded there.
 */
const REQUESTS: Row[] = [
  ["getSession", [], "GET /session", "plain"],
  ["getStaff", [], "GET /staff", "plain"],
  ["updateClinician", [id, { fullName: "سارة" }], "PATCH /staff/{id}", "plain", { fullName: "سارة" }],

  ["listPatients", [], "GET /patients", "plain"],
  ["getPatient", [id], "GET /patients/{id}", "plain"],
  ["updatePatient", [id, { age: "٣٠" }], "PATCH /patients/{id}", "plain", { age: "٣٠" }],
  ["getBaseline", [id], "GET /patients/{id}/baseline", "plain"],
  ["updateBaseline", [id, { management: "" }], "PATCH /patients/{id}/baseline", "plain", { management: "" }],
  [
    "updateBaselineIntake",
    ["p1", { drugAllergy: "none" }],
    "POST /baselines/intake",
    "plain",
    { patientId: "p1", drugAllergy: "none" },
  ],
  ["listSectionLabels", [], "GET /section-labels", "plain"],
  ["createSectionLabel", [{ label: "Bite" }], "POST /section-labels", "plain", { label: "Bite" }],
  ["updateSectionLabel", [id, { label: "Bite" }], "PATCH /section-labels/{id}", "plain", { label: "Bite" }],
  ["archiveSectionLabel", [id], "DELETE /section-labels/{id}", "no-body"],

  ["getVisits", [id], "GET /patients/{id}/visits", "plain"],
  [
    "addVisit",
    [id, { visitType: "follow_up" }],
    "POST /patients/{id}/visits",
    "plain",
    { visitType: "follow_up" },
  ],
  ["updateVisit", [id, { visitDate: "" }], "PATCH /visits/{id}", "plain", { visitDate: "" }],
  ["removeVisit", [id], "DELETE /visits/{id}", "no-body"],
  ["getPlanSteps", [id], "GET /patients/{id}/plan-steps", "plain"],
  ["addPlanStep", [id, { stage: "next" }], "POST /patients/{id}/plan-steps", "plain", { stage: "next" }],
  ["updatePlanStep", [id, { title: "Crown" }], "PATCH /plan-steps/{id}", "plain", { title: "Crown" }],
  ["advancePlanSteps", [id], "POST /patients/{id}/plan-steps/advance", "or-null"],
  ["archivePlanStep", [id], "DELETE /plan-steps/{id}", "no-body"],

  ["getTeeth", [id], "GET /patients/{id}/teeth", "plain"],
  ["putTooth", [id, "18", { condition: null }], "PUT /patients/{id}/teeth/18", "plain", { condition: null }],
  ["clearTooth", [id, "18"], "DELETE /patients/{id}/teeth/18", "no-body strict"],
  ["getToothNumbering", [], "GET /tooth-numbering", "plain"],
  ["setToothNumbering", ["palmer"], "PATCH /tooth-numbering", "plain", { system: "palmer" }],

  ["getAnnotations", [id], "GET /patients/{id}/annotations", "plain"],
  ["getAllAnnotations", [], "GET /annotations", "plain"],
  [
    "addAnnotation",
    [id, "call back", "shared", { forReception: true }],
    "POST /patients/{id}/annotations",
    "plain",
    { body: "call back", visibility: "shared", forReception: true },
  ],
  ["setAnnotationVisibility", [id, "pinned"], "PATCH /annotations/{id}", "plain", { visibility: "pinned" }],
  ["updateAnnotation", [id, "called"], "PATCH /annotations/{id}", "plain", { body: "called" }],
  ["removeAnnotation", [id], "DELETE /annotations/{id}", "no-body"],
  ["dismissAnnotation", [id], "POST /annotations/{id}/dismiss", "or-null"],
  ["showAnnotationAgain", [id], "DELETE /annotations/{id}/dismiss", "plain"],

  ["getMx", [id], "GET /patients/{id}/mx", "plain"],
  [
    "addMxItem",
    [id, "drug", { name: "Amoxicillin", cost: 2.5, clientRef: "mine" }],
    "POST /visits/{id}/mx",
    "plain",
    { kind: "drug", name: "Amoxicillin", cost: 2.5, clientRef: "mine" },
  ],
  ["updateMxItem", [id, { cost: 0 }], "PATCH /mx/{id}", "plain", { cost: 0 }],
  ["removeMxItem", [id], "DELETE /mx/{id}", "no-body"],

  ["getAdvice", [id], "GET /advice?patientId={id}", "plain"],
  ["addAdvice", ["p1", { kind: "post_op" }], "POST /advice", "plain", { patientId: "p1", kind: "post_op" }],
  ["patchAdvice", [id, { archivedAt: null }], "PATCH /advice/{id}", "or-null", { archivedAt: null }],
  ["getRegimens", [id], "GET /regimens?patientId={id}", "plain"],
  [
    "addRegimen",
    ["p1", { drugName: "Ibuprofen" }],
    "POST /regimens",
    "plain",
    { patientId: "p1", drugName: "Ibuprofen" },
  ],
  ["patchRegimen", [id, { status: "stopped" }], "PATCH /regimens/{id}", "or-null", { status: "stopped" }],

  ["listReservations", [], "GET /reservations", "plain"],
  ["countRequestedReservations", [], "GET /reservations?count=requested", "plain"],
  ["addReservation", [{ name: "Ali" }], "POST /reservations", "plain", { name: "Ali" }],
  ["getReservation", [id], "GET /reservations?id=a%3Fb", "or-null"],
  [
    "updateReservation",
    [id, { status: "completed" }],
    "PATCH /reservations/{id}",
    "plain",
    { status: "completed" },
  ],
  ["markArrived", [id], "POST /reservations/{id}/arrive", "or-null"],
  ["markUnarrived", [id], "POST /reservations/{id}/unarrive", "or-null"],
  ["markNoShow", [id], "POST /reservations/{id}/no-show", "plain"],
  ["linkChart", [id], "POST /reservations/{id}/link-chart", "plain"],
  [
    "listOverlaps",
    ["T", 30, { clinicianId: "d1", excluded: "b1" }],
    "GET /reservations?overlapStart=T&overlapMinutes=30&clinician=d1&exclude=b1&taken=1",
    "plain",
  ],
  ["findByBookingRef", ["BK-1"], "GET /reservations?ref=BK-1", "plain"],
  ["reviewBooking", [id], "POST /reservations/{id}/accept", "plain"],
  ["declineBooking", [id], "POST /reservations/{id}/decline", "plain"],
  [
    "rescheduleBooking",
    [id, { slotStart: "T" }],
    "POST /reservations/{id}/reschedule",
    "plain",
    { slotStart: "T" },
  ],
  ["reassignBooking", [id, { shared: true }], "POST /reservations/{id}/reassign", "plain", { shared: true }],
  ["editBookingContact", [id, { name: "Ali" }], "POST /reservations/{id}/contact", "plain", { name: "Ali" }],

  ["getNotifications", [], "GET /notifications", "plain"],
  ["markNotificationRead", [id], "PATCH /notifications/{id}", "no-body"],
  ["markNotificationDone", [id, false], "PATCH /notifications/{id}", "no-body", { done: false }],
  ["markNotificationPinned", [id, true], "PATCH /notifications/{id}", "no-body", { pinned: true }],
  ["clearNotification", [id], "POST /notifications/{id}/clear", "or-null"],
  ["listNotificationsPage", [""], "GET /notifications?cursor=", "plain"],
  ["listNotificationArchive", [], "GET /notifications?state=archived", "plain"],
  ["getHighlights", [], "GET /highlights", "plain"],
  ["setHighlightVisibility", [id, "private"], "PATCH /highlights/{id}", "plain", { visibility: "private" }],
  ["dismissHighlight", [id], "POST /highlights/{id}/dismiss", "or-null"],

  ["getComms", [], "GET /comms", "plain"],
  ["getOlderComms", ["T"], "GET /comms?before=T", "plain"],
  ["addComms", [{ body: "hello" }], "POST /comms", "plain", { body: "hello" }],
  ["resolveComms", [id], "PATCH /comms/{id}", "plain"],
  [
    "notifyPatients",
    [{ kind: "note", body: "Closed", bodyAr: "", all: true }],
    "POST /notify-patients",
    "plain",
    { kind: "note", body: "Closed", bodyAr: "", all: true },
  ],
  ["findNotice", ["mine"], "POST /notify-patients", "plain", {}],
  ["getPatientQueries", [id], "GET /patients/{id}/queries?limit=500", "plain"],
  ["getAllPatientQueries", [], "GET /queries", "plain"],
  ["getOpenQueryCount", [id], "GET /patients/{id}/queries?count=open", "plain"],
  ["answerQuery", [id, "yes"], "POST /patients/{id}/queries/answer", "plain", { body: "yes", replyTo: null }],
  ["setQueryStatus", [id, "closed"], "PATCH /queries/{id}", "or-null", { status: "closed" }],

  ["listClinicRooms", [], "GET /clinic-rooms", "plain"],
  ["addClinicRoom", [{ name: "2" }], "POST /clinic-rooms", "plain", { name: "2" }],
  ["updateClinicRoom", [id, { name: "2" }], "PATCH /clinic-rooms/{id}", "plain", { name: "2" }],
  ["archiveClinicRoom", [id], "DELETE /clinic-rooms/{id}", "no-body strict"],
  ["listScheduleEntries", ["2025-03-09"], "GET /schedule-entries?day=2025-03-09", "plain"],
  ["addScheduleEntry", [{ kind: "room" }], "POST /schedule-entries", "plain", { kind: "room" }],
  ["updateScheduleEntry", [id, { units: 1 }], "PATCH /schedule-entries/{id}", "plain", { units: 1 }],
  ["archiveScheduleEntry", [id], "DELETE /schedule-entries/{id}", "no-body strict"],

  ["listInventoryItems", [], "GET /inventory", "plain"],
  [
    "addInventoryItem",
    [{ name: "Gloves", quantity: 0 }],
    "POST /inventory",
    "plain",
    { name: "Gloves", quantity: 0 },
  ],
  ["updateInventoryItem", [id, { unit: "" }], "PATCH /inventory/{id}", "plain", { unit: "" }],
  ["archiveInventoryItem", [id], "DELETE /inventory/{id}", "no-body"],
  ["listInventoryUsage", ["pending"], "GET /inventory/usage", "plain"],
  ["reportInventoryUsage", [{ units: 2 }], "POST /inventory/usage", "plain", { units: 2 }],
  ["decideInventoryUsage", [id, "confirm"], "PATCH /inventory/usage/{id}", "plain", { action: "confirm" }],

  ["getMedia", [id], "GET /patients/{id}/media", "plain"],
  [
    "addMedia",
    [id, "https://x.example/1.jpg", "image"],
    "POST /patients/{id}/media",
    "plain",
    { sourceUrl: "https://x.example/1.jpg", mediaType: "image" },
  ],
  ["updateMedia", [id, { caption: "" }], "PATCH /media/{id}", "plain", { caption: "" }],
  [
    "reorderMedia",
    [id, ["2", "1"]],
    "POST /patients/{id}/media/reorder",
    "plain",
    { orderedIds: ["2", "1"] },
  ],
  ["removeMedia", [id], "DELETE /media/{id}", "no-body"],
  ["recordMedia", [{ key: "clinic/1" }], "POST /media", "plain", { key: "clinic/1" }],
  ["getMediaRecord", [id], "GET /media/{id}", "plain"],
  ["getStorageUsage", [], "GET /storage-usage", "plain"],
  ["getMediaAnnotations", [id], "GET /media/{id}/annotations", "plain"],
  [
    "addMediaAnnotations",
    [id, [{ kind: "arrow" }]],
    "POST /media/{id}/annotations",
    "plain",
    { shapes: [{ kind: "arrow" }] },
  ],
  [
    "setMediaAnnotationShared",
    [id, false],
    "PATCH /media-annotations/{id}",
    "or-null",
    { sharedToPatient: false },
  ],
  ["archiveMediaAnnotation", [id], "DELETE /media-annotations/{id}", "no-body"],
  ["getProgressAlbums", [id], "GET /patients/{id}/albums", "plain"],
  ["getProgressImages", [id], "GET /albums/{id}/images", "plain"],
  ["setImageShared", [id, "yes"], "PATCH /progress-images/{id}", "or-null", { sharedToPatient: true }],
  ["updateProgressImage", [id], "PATCH /progress-images/{id}", "or-null", {}],
  [
    "reorderProgressImages",
    [id, ["2", "1"]],
    "POST /albums/{id}/reorder",
    "plain",
    { orderedIds: ["2", "1"] },
  ],
  ["getProgressSeriesStatus", [id], "GET /progress-images?patientId={id}", "plain"],
  [
    "addProgressSeriesImage",
    ["m1", "p1", { caption: "after" }],
    "POST /progress-images",
    "plain",
    { mediaId: "m1", patientId: "p1", caption: "after" },
  ],
  ["removeProgressImage", [id], "DELETE /progress-images/{id}", "no-body"],
  ["getPatientImagePreview", [id], "GET /progress-images/preview?patientId={id}", "plain"],

  ["getPatientView", [id], "GET /patients/{id}/patient-view", "plain"],
  ["getPortalUser", [id], "GET /patients/{id}/portal", "or-null"],
  ["issuePortalCredentials", [id], "POST /patients/{id}/portal", "plain"],
  ["resetPortalPassword", [id], "POST /patients/{id}/portal/reset", "or-null"],
  ["setPortalUserStatus", [id, "active"], "PATCH /patients/{id}/portal", "or-null", { status: "active" }],

  ["getAnalytics", [{ range: "3m" }], "GET /analytics?range=3m", "plain"],
  ["getAnalyticsBundle", [], "GET /analytics/bundle", "plain"],
  ["getPatientBillingLedger", [{ patient: "p1" }], "GET /analytics/billing/patient?patient=p1", "plain"],
  ["getBillingItemAggregate", [{ range: "ytd" }], "GET /analytics/billing/items?range=ytd", "plain"],

  ["getPriceList", [], "GET /billable-items", "plain"],
  ["listBillableItems", [], "GET /billable-items?includeArchived=1", "plain"],
  ["saveBillableItem", [{ name: "Wax" }], "POST /billable-items", "plain", { name: "Wax" }],
  ["archiveBillableItem", [id], "DELETE /billable-items/{id}", "plain"],
  ["getBillingSettings", [], "GET /billing-settings", "plain"],
  ["setDiscountCap", [12.5], "PUT /billing-settings", "plain", { discountCapPct: 12.5 }],
  ["getSeats", [], "GET /seats", "plain"],
  ["createSeat", [{ fullName: "Ali" }], "POST /seats", "plain", { fullName: "Ali" }],
  ["getComingVisits", [id], "GET /seats/{id}/coming-visits", "plain"],
  ["inviteToSeat", [id, "a@b.example"], "POST /seats/{id}/invite", "plain", { email: "a@b.example" }],
  ["resetSeatPassword", [id], "POST /seats/{id}/reset-credential", "plain"],
  [
    "changeSeatRole",
    [id, "clinician"],
    "PATCH /seats/{id}",
    "no-body strict",
    { action: "reassign", role: "clinician" },
  ],
  ["revokeSeat", [id], "PATCH /seats/{id}", "no-body strict", { action: "revoke" }],
  [
    "changeOwnEmail",
    [id, { email: "a@b.example", currentPassword: "p" }],
    "PATCH /staff/{id}",
    "plain",
    { email: "a@b.example", currentPassword: "p" },
  ],
  ["getUsernameRequests", [], "GET /username-requests", "plain"],
  ["resolveUsernameRequest", [id], "POST /username-requests/{id}/resolve", "no-body strict"],

  ["getExportJobs", [], "GET /exports", "plain"],
  [
    "requestExport",
    ["patient", "zip", { patientId: "p1" }],
    "POST /exports",
    "plain",
    { scope: "patient", format: "zip", patientId: "p1" },
  ],
  ["resolveExport", [id], "POST /exports/{id}/resolve", "plain"],
  ["dryRunImport", ["a;b"], "POST /import/dry-run", "plain", { text: "a;b" }],
  ["commitImport", ["t", "a;b"], "POST /import/commit", "plain", { token: "t", text: "a;b" }],
  ["getPasswordRequests", [], "GET /password-requests", "plain"],
  ["requestMyPasswordChange", ["new"], "POST /password-requests", "plain", { newPassword: "new" }],
  [
    "getActivity",
    [{ from: "2026-12-01", to: "", actor: "", section: "team", action: "" }, 25],
    "GET /activity?from=2026-12-01&section=team&limit=25&offset=25",
    "plain",
  ],
  ["undoActivity", [id], "POST /activity/{id}/undo", "plain"],
  ["decidePasswordRequest", [id, false], "POST /password-requests/{id}", "plain", { approve: false }],

  ["addPatient", [{ fullName: "Ali" }], "POST /patients", "plain", { fullName: "Ali" }],
];

/** Returns the answer or the error, and skips the waits between repeats. */
async function call(method: keyof ClinicData, args: unknown[]): Promise<unknown> {
  // The cast lets one function call every method with a list of arguments. It also takes the
  // method off its object, so a method that relied on `this` would fail here.
  const run = source[method] as (...args: unknown[]) => Promise<unknown>;
  // The catch is attached before the clock moves. A rejection that comes while the timers run is
  // then already handled, and the caller gets the error as a plain value to compare.
  const outcome = run(...args).catch((error) => error);
  // Moves the clock by 300 ms and lets promises settle on the way, so that a repeat after a wait
  // is sent. A method that waits longer than that leaves `outcome` pending, unless the test itself
  // moves the clock further.
  await vi.advanceTimersByTimeAsync(300);
  return outcome;
}

test("every method that makes a request is in this table, once", () => {
  // These three have no row. The two tables are answered from modules of the app without a
  // request, and `signUpload` loads its own code when it is called.
  const own = ["signUpload", "getGlyphCategories", "getSpecialtySections"];
  // Both lists are sorted and compared as lists, not as sets, so a method that is missing and a
  // method with two rows both fail. A new method in the source therefore needs a row.
  expect([...REQUESTS.map(([method]) => method), ...own].sort()).toEqual(Object.keys(source).sort());
});

describe.each(REQUESTS)("%s", (method, args, request, handling, body) => {
  test(`sends ${request}`, async () => {
    // An empty list is enough as an answer for every method here, because this test looks only at
    // what was sent.
    const sent = scriptFetch(() => json([]));
    await call(method, args);
    // Comparing the whole list also proves that there was exactly one request. For `getVisits`,
    // "GET /patients/{id}/visits" becomes "GET /api/staff/patients/a%3Fb/visits"; a question mark
    // left as it is would have started a query and cut the path short.
    expect(sent.map(({ method, url }) => `${method} ${url}`)).toEqual([
      request.replace(" ", " /api/staff").replace("{id}", "a%3Fb"),
    ]);
    // A missing body is kept apart from an empty one, as JSON.parse can't read undefined. Parsing
    // makes the order of the keys irrelevant.
    const text = sent[0]?.init?.body;
    expect(text === undefined ? undefined : JSON.parse(String(text))).toEqual(body);
  });

  test(`is ${handling}`, async () => {
    // A string here is part of the expected error's message; null and undefined are the very
    // values that the method resolves to.
    const gone = HANDLING[handling];
    scriptFetch(() => status(404));
    const outcome = await call(method, args);
    // `call` returns errors as values, so a method that swallowed the 404 would give null or
    // undefined here and fail the match. The other branch uses toBe, which tells null from
    // undefined.
    if (typeof gone === "string") expect(outcome).toMatchObject({ message: expect.stringContaining(gone) });
    else expect(outcome).toBe(gone);

    // Scripts fetch anew, so this list starts empty and doesn't count the request of the 404
    // above.
    const sent = scriptFetch(() => status(503));
    // Whatever a method makes of a 404, a 503 has to surface as an error. Otherwise a server that
    // is down would look like a record that is gone, or like a deletion that worked.
    expect(await call(method, args)).toMatchObject({ message: expect.stringMatching(/→ 503$/) });
    // The first attempt and one repeat: the methods give up after the second 503.
    expect(sent).toHaveLength(2);
    // A change has a name, and keeps it when it is sent again.
    const names = sent.map(
      ({ clientRef, init }) => clientRef ?? /"clientRef":"(.*?)"/.exec(`${init?.body}`)?.[1],
    );
    // Everything but a GET changes something, and so needs a name by which a repeat can be
    // recognised. A read has none in either attempt.
    const isNamed = !request.startsWith("GET");
    // The first name may be any string, but the second has to equal it. With a fresh name for each
    // attempt the two would differ and the test would fail.
    expect(names).toEqual(isNamed ? [expect.any(String), names[0]] : [undefined, undefined]);
  });
});

// The long range and the full patient list are asked for before the short ones, yet have to be
// sent after them and with low priority. Six calls make five requests, because `listPatients`
// without a search and with an empty one share the same read.
test("whatever somebody asks for goes before thousands of rows, which are read once for all who need them", async () => {
  const sent = scriptFetch(() => json([]));
  // Gives two ranges from the same first day: `today` ends on 2026-01-02, `weeks` on 2026-01-28.
  const [today, weeks] = ["02", "28"].map((end) => ({ from: "2026-01-01", to: `2026-01-${end}` }));
  const asked = [
    ...[[weeks], [today]].map((args) => call("listReservations", args)),
    ...[[], [""], ["ali"], ["", undefined, 100]].map((args) => call("listPatients", args)),
  ];
  // Each `call` moves the clock by only 300 ms. This runs whatever timers are left, since a faked
  // timer never fires by itself and the await below would hang on it.
  await vi.runAllTimersAsync();
  await Promise.all(asked);
  // Keeps the last part of each address and its priority, in the order of sending. A request
  // without a priority shows as "undefined".
  expect(sent.map(({ url, init }) => `${url.split("/").at(-1)} ${init?.priority}`)).toEqual([
    "reservations?from=2026-01-01&to=2026-01-02 undefined",
    "patients?q=ali undefined",
    "patients?limit=100 undefined",
    "reservations?from=2026-01-01&to=2026-01-28 low",
    "patients low",
  ]);
});

// Optional arguments and the address they lead to. A search is trimmed, so "  " sends no `q`. In
// the third row `sectionKey` isn't sent beside `filterId`, while in the fourth, without a filter,
// it is. `saveBillableItem` with an id goes to the item's own address, and without one to the
// list, as its row in REQUESTS shows. The cursor "c+1" has a plus because an unencoded one would
// be read back as a space.
test.each<[keyof ClinicData, unknown[], string]>([
  ["getStaff", [true], "/staff?includeArchived=1"],
  ["listPatients", ["  "], "/patients"],
  ["listPatients", [" علي ", { filterId: "f1", sectionKey: "endo" }], "/patients?q=علي&filterId=f1"],
  ["listPatients", ["", { sectionKey: "-", from: "2025-03-01" }], "/patients?sectionKey=-&from=2025-03-01"],
  ["listPatients", ["", undefined, 100], "/patients?limit=100"],
  ["listReservations", [range], `/reservations?from=${range.from}&to=${range.to}`],
  ["listReservations", [{ status: "requested" }], "/reservations?status=requested"],
  ["listNotificationArchive", ["c+1"], "/notifications?state=archived&cursor=c+1"],
  ["listNotificationsPage", ["c+1"], "/notifications?cursor=c+1"],
  ["listClinicRooms", [true], "/clinic-rooms?includeArchived=1"],
  ["listInventoryItems", [true], "/inventory?includeArchived=1"],
  ["listInventoryUsage", ["all"], "/inventory/usage?status=all"],
  ["saveBillableItem", [{ id: "i1" }], "/billable-items/i1"],
])("%s of %j asks for %s", async (method, args, address) => {
  const sent = scriptFetch(() => json([]));
  await call(method, args);
  // The base is only there because URL can't parse a path alone. Reading the parameters decodes
  // them, so the rows can hold readable text such as علي instead of its escapes.
  const asked = new URL(sent[0]?.url ?? "", "https://x.example");
  const query = [...asked.searchParams].map(([name, value]) => `${name}=${value}`).join("&");
  // The question mark is added only when there is a query, so "/patients" also proves that no
  // parameter was sent.
  expect(asked.pathname + (query && `?${query}`)).toBe(`/api/staff${address}`);
});

// The server's answer and what the method makes of it. Some methods take the value out of its
// wrapper, and some replace a value they can't use: the system "palmer " with its trailing space
// gives null, and a count of "3", being a string, gives 0. `notifyPatients` keeps two cases apart:
// ok without a number is 0 sent, not ok is null.
test.each<[keyof ClinicData, unknown, unknown]>([
  ["getTeeth", { teeth: ["18"] }, ["18"]],
  ["getToothNumbering", { system: "fdi" }, "fdi"],
  ["getToothNumbering", { system: "palmer " }, null],
  ["getToothNumbering", {}, null],
  ["setToothNumbering", { system: "palmer" }, "palmer"],
  ["countRequestedReservations", { count: 3 }, 3],
  ["countRequestedReservations", { count: "3" }, 0],
  ["getOpenQueryCount", { count: 2 }, 2],
  ["listClinicRooms", { rooms: ["r"] }, ["r"]],
  ["listInventoryItems", { items: ["i"] }, ["i"]],
  ["listInventoryUsage", { events: ["e"] }, ["e"]],
  ["addProgressSeriesImage", { image: "i" }, "i"],
  ["notifyPatients", { ok: true, sent: 2 }, 2],
  ["notifyPatients", { ok: true }, 0],
  ["notifyPatients", { ok: false, sent: 2 }, null],
  ["getVisits", ["v"], ["v"]],
  ["getPriceList", { items: ["i"] }, ["i"]],
  ["listBillableItems", { items: ["i"] }, ["i"]],
  // The clinic may refuse with a status of success.
  ["archiveBillableItem", { error: "denied" }, staffFailure("/billable-items", 400, { error: "denied" })],
])("%s answered %j gives %j", async (method, answer, result) => {
  scriptFetch(() => json(answer));
  // The arguments are left out since only the answer matters here. A refusal comes back from
  // `call` as an error value, which is why an error can stand among the results.
  expect(await call(method, [])).toEqual(result);
});

// Both calls start before either has an answer, which is what lets them share one request.
test("two screens that ask for the staff at once make one request", async () => {
  const sent = scriptFetch(() => json([]));
  await Promise.all([source.getStaff(), source.getStaff()]);
  expect(sent).toHaveLength(1);
});

// `map` also passes the index and the whole list. If the method took its second argument for a
// body, the requests would carry 0 and 1; it also has to work when it is taken off the source.
test("a method passed to a list's `map` ignores the extra arguments", async () => {
  const sent = scriptFetch(() => json({}));
  await Promise.all(["1", "2"].map(source.clearNotification));
  expect(sent.map(({ init }) => init?.body)).toEqual([undefined, undefined]);
});

test("a creation is sent again with the same reference when the session had to be renewed", async () => {
  setShellSessionRecovery(async () => "refreshed");
  // `before` is 0 for the first request only, so that one is refused with 401 and the next one
  // succeeds.
  const sent = scriptFetch(({ before }) => (before === 0 ? status(401) : json({ id: "p1" })));
  expect(await source.addPatient({ fullName: "Ali" } as never)).toEqual({
    duplicate: false,
    patient: { id: "p1" },
  });
  expect(sent).toHaveLength(2);
  // The two bodies have to be the same text, so nothing in them may be made anew for the second
  // attempt.
  expect(sent[1]?.init?.body).toBe(sent[0]?.init?.body);
});

test("deciding a stock report that a colleague has decided says so", async () => {
  scriptFetch(() => json({ error: "already_decided" }, 409));
  // The pattern is anchored at both ends, because toThrow with a string would accept any message
  // that contains it.
  await expect(source.decideInventoryUsage("u1", "confirm")).rejects.toThrow(/^already-handled$/);
});

// Empties a list inside the first answer and then asks again. Copying only the outer list wouldn't
// be enough, as its sections and categories would still be the table's own objects.
test("changing a built-in table's answer doesn't change the table", async () => {
  const sections = await source.getSpecialtySections();
  const glyphs = await source.getGlyphCategories();
  const [section, category] = [sections[0], glyphs[0]];
  // Without this check an empty table would pass: the optional chaining below gives undefined,
  // which isn't equal to [] either.
  if (!section || !category) throw new Error("the tables are empty");
  section.fields.length = 0;
  category.glyphs.length = 0;
  expect((await source.getSpecialtySections())[0]?.fields).not.toEqual([]);
  expect((await source.getGlyphCategories())[0]?.glyphs).not.toEqual([]);
});
