// Calls every method of the client's data sources, as on a working day, and checks that the platform answers it with
// what the method's type promises. The platform also has to withstand every request with wrong values, and every change
// that comes a second time.
import { afterEach, expect, test, vi } from "vitest";
import { allAreas } from "./all-areas.ts";
import { keepAnswers } from "./answers-fixture.ts";
import { openClinic, origin, PASSWORD } from "./clinic-fixture.ts";
import { pngOf } from "./pictures-fixture.ts";
import { demoBookings } from "./seed/bookings.ts";
import { demoFiles } from "./seed/patient-files.ts";
import { demoPatients } from "./seed/patients.ts";
import { seats } from "./seed/people.ts";
import { demoPortalUsers } from "./seed/portal.ts";
import { demoStock } from "./seed/rooms-and-stock.ts";
import { siteServices, siteTeam } from "./seed/site.ts";
import { failuresOf, sendTwice } from "./wrong-requests-fixture.ts";

// connect puts its own function in place of the global `fetch`. Without this, a test that failed
// halfway would leave that function behind, still bound to its own clinic.
afterEach(() => vi.unstubAllGlobals());

/** An archive that is asked for again gets another key, and every wrong sign-in counts. */
const NEVER_THE_SAME = /\/(staff\/exports|portal\/login)$/;

/**
 * The client's requests reach this clinic, with these headers and with the cookies that it sets. Each is also sent with
 * wrong values, and each change a second time. What the platform got wrong then is added to the returned list.
 */
function connect(clinic: ReturnType<typeof openClinic>, headers: Record<string, string>): string[] {
  // The list is returned while it is still empty and grows with each later request, so a test may
  // compare it only after its last call has been awaited.
  const failures: string[] = [];
  vi.stubGlobal("fetch", async (path: string, init?: RequestInit) => {
    // The client asks for bare paths such as `/api/staff/consent`, but a `Request` outside a
    // browser needs a whole address. A path is therefore resolved against the origin of the
    // clinic.
    const request = new Request(new URL(path, origin), init);
    // The headers are read anew for each request from the object that the caller passed in. A
    // cookie stored below, or a header that the test deletes from its object, counts from the next
    // request on.
    for (const [name, value] of Object.entries(headers)) request.headers.set(name, value);
    // The wrong values go first, so whatever they changed by mistake is already in the store when
    // the right request arrives. The same `Request` is used again afterwards, and its body can be
    // read only once, so the helper has to leave it unread.
    failures.push(...(await failuresOf(clinic, request)));
    // Reading changes nothing that a second sending could spoil, so only other methods are
    // repeated. The pattern is bound to the end of the address: `/api/portal/login` goes out once,
    // `/api/portal/logout` twice.
    const isChange = request.method !== "GET" && !NEVER_THE_SAME.test(request.url);
    // Both branches give a response and a list of failures. A request that is not repeated brings
    // an empty list, and the client sees one response in either case.
    const [response, more] = isChange ? await sendTwice(clinic, request) : [await clinic.fetch(request), []];
    failures.push(...more);
    // Of `name=value; Path=/; HttpOnly` only `name=value` is kept, which is the form that a
    // `cookie` header takes. A newer cookie replaces the one before, and a response that sets none
    // leaves it as it was.
    const cookie = response.headers.get("set-cookie")?.split(";")[0];
    if (cookie) headers.cookie = cookie;
    return response;
  });
  return failures;
}

/**
 * Stops the test at the empty list itself; otherwise it would fail later, at the missing `id` of
 * an undefined item. It also rids the type of `undefined`. It tests for any falsy value, so it
 * suits lists of objects, not of numbers or texts.
 */
function first<Item>(list: Item[]): Item {
  const item = list[0];
  if (!item) throw new Error("the list is empty");
  return item;
}

// One working day on one clinic: later calls use the ids that earlier ones answered with, so the
// order matters. Records are archived or removed only after the calls that still need them, and
// one rejected call ends the whole test.
test("the staff's methods", async () => {
  const clinic = openClinic({}, allAreas);
  const failures = connect(clinic, { authorization: `Bearer ${clinic.session("owner").access_token}` });
  const { db, unanswered, faults } = keepAnswers("staff");
  const { sara, ahmed, mustafa } = demoPatients;

  await db.getSession();
  await db.getStaff();
  await db.updateClinician(seats.owner.id, { specialty: "Implants" });

  await db.listPatients();
  await db.getPatient(sara.id);
  const created = await db.addPatient({
    fullName: "علي كاظم",
    mobilePhone: "07005559999",
    sex: "male",
    dentalConditionCategory: "",
  });
  // The answer is either a duplicate or the new patient. The check narrows the type, so that
  // `patient` can be read from it below.
  if (created.duplicate) throw new Error("nobody else has this phone");
  const { id } = created.patient;
  await db.updatePatient(id, { age: 34 });
  await db.getBaseline(sara.id);
  await db.updateBaseline(id, { management: "Scaling" });
  await db.updateBaselineIntake(id, { drugAllergy: "Penicillin" });

  const label = await db.createSectionLabel({
    sectionKey: "endo",
    label: "Cold test",
    scope: "global",
    patientId: null,
  });
  // A global label has no patient, hence the null above. When its scope becomes one patient, the
  // id has to come along in the same change.
  await db.updateSectionLabel(label.id, { scope: "patient", patientId: id });
  await db.listSectionLabels();
  await db.archiveSectionLabel(label.id);

  const visit = await db.addVisit(id, { visitType: "follow_up", clinicianId: seats.dentist.id });
  await db.updateVisit(visit.id, { notes: "Comes back in a week" });
  await db.getVisits(sara.id);
  // There is a step in each of the two stages before the plan is advanced. Only the id of the
  // second is kept, because that one is edited and archived.
  await db.addPlanStep(id, { stage: "current", title: "Scaling", notes: "" });
  const step = await db.addPlanStep(id, { stage: "next", title: "Crown", notes: "" });
  await db.updatePlanStep(step.id, { title: "Bridge" });
  await db.advancePlanSteps(id);
  await db.archivePlanStep(step.id);
  await db.getPlanSteps(id);

  await db.putTooth(id, "18", { condition: "impacted", surfaces: ["O", "M"] });
  await db.clearTooth(id, "18");
  // Read from Sara, because the only tooth recorded for the new patient has just been cleared.
  await db.getTeeth(sara.id);
  await db.getToothNumbering();
  await db.setToothNumbering("universal");

  const note = await db.addAnnotation(id, "Call before he comes", "shared", { forReception: true });
  await db.setAnnotationVisibility(note.id, "pinned");
  await db.updateAnnotation(note.id, "Called");
  await db.getAnnotations(id);
  await db.getAllAnnotations();
  await db.showAnnotationAgain(note.id);
  await db.dismissAnnotation(note.id);
  await db.removeAnnotation(note.id);

  const item = await db.addMxItem(visit.id, "procedure", { name: "Scaling", cost: 25 });
  await db.updateMxItem(item.id, { cost: 27.5 });
  // Asked between the adding and the removing of the item, while the new patient's visit still has
  // it.
  await db.getMx(id);
  await db.getMx(sara.id);
  await db.removeMxItem(item.id);
  const advice = await db.addAdvice(id, { kind: "post_op", bodyAr: "لا تاكل ساعتين" });
  await db.patchAdvice(advice.id, { shareToPatient: true });
  await db.getAdvice(sara.id);
  const regimen = await db.addRegimen(id, { drugName: "Ibuprofen", frequency: "TID" });
  await db.patchRegimen(regimen.id, { status: "stopped" });
  await db.getRegimens(mustafa.id);

  await db.listReservations();
  await db.countRequestedReservations();
  const booking = await db.addReservation({
    patientId: id,
    name: "علي كاظم",
    mobilePhone: "07005559999",
    sex: "male",
    chiefComplaint: "",
    duration: "30 min",
    slotStart: "2025-03-09T10:00:00.000Z",
    slotMinutes: 30,
    assignedClinicianId: null,
    shared: true,
    visitIntent: "follow_up",
  });
  // The assigned clinician and `shared` change together: null goes with true, an id with false.
  // The online booking below makes the opposite change.
  await db.updateReservation(booking.id, { assignedClinicianId: seats.dentist.id, shared: false });
  await db.markArrived(booking.id);
  // Taken back twice: here for the arrival recorded one line above, then for a booking that was
  // already in the demonstration records.
  await db.markUnarrived(booking.id);
  await db.markUnarrived(demoBookings.saraDone.id);
  await db.markArrived(demoBookings.newcomerNext.id);
  await db.linkChart(demoBookings.newcomerNext.id);
  await db.markNoShow(demoBookings.newcomerNext.id);
  // The same start and length as the booking made above, so the question covers exactly its half
  // hour from 10:00 to 10:30.
  await db.listOverlaps("2025-03-09T10:00:00.000Z", 30);
  await db.findByBookingRef("BK-7NM4QX");
  await db.getReservation(booking.id);
  const online = demoBookings.webToReview;
  // The review below sends back the time that this edit answers with. It thus confirms the slot
  // that the booking has in the store, and the test need not know which one that is.
  const { slotStart } = await db.editBookingContact(online.id, {
    name: "علي كاظم",
    mobilePhone: "07005559999",
  });
  await db.reviewBooking(online.id, { slotStart });
  await db.reassignBooking(online.id, { assignedClinicianId: null, shared: true });
  await db.rescheduleBooking(online.id, { slotStart: "2025-03-14T20:00:00.000Z" });
  await db.declineBooking(demoBookings.laythCanceled.id);

  await db.readBookingMode();
  await db.approveRequestRaw(demoBookings.requestOfPatient.id);
  await db.declineRequestRaw(demoBookings.requestOfVisitor.id, "");
  // Written after both requests have been decided, so that those decisions are made under the mode
  // that the clinic started with.
  await db.writeBookingMode("instant");

  const alert = first(await db.getNotifications());
  await db.markNotificationRead(alert.id);
  await db.markNotificationDone(alert.id, true);
  await db.markNotificationPinned(alert.id, true);
  await db.clearNotification(alert.id);
  await db.listNotificationsPage("");
  await db.listNotificationArchive();
  // The highlights can belong to several clinicians. The session is the owner's, so one of the
  // owner's own cards is picked; if there is none, `first` ends the test.
  const card = first((await db.getHighlights()).filter(({ clinicianId }) => clinicianId === seats.owner.id));
  await db.setHighlightVisibility(card.id, "shared");
  await db.dismissHighlight(card.id);

  const message = await db.addComms({ audience: "direct", toId: seats.reception.id, body: "مرحبا" });
  await db.resolveComms(message.id);
  await db.getComms();
  await db.getOlderComms("2024-03-09T08:00:00.000Z");
  await db.getPatientQueries(sara.id);
  await db.getOpenQueryCount(sara.id);
  const answer = await db.answerQuery(sara.id, "بعد شهر");
  await db.setQueryStatus(answer.id, "closed");
  await db.getAllPatientQueries();
  // `as const` keeps `kind` as the literal "note"; as a plain string it would be too wide for a
  // parameter that takes only certain words. The `clientRef` is what the notice is looked up by
  // afterwards.
  const notice = { kind: "note", body: "Closed on Friday", bodyAr: "", clientRef: "notice" } as const;
  const reached = await db.notifyPatients({ ...notice, all: true });
  // The lookup has to give the very value that the sending answered with, although connect sends
  // the notice a second time.
  expect(await db.findNotice(notice.clientRef)).toBe(reached);

  const room = await db.addClinicRoom({ name: "Room 4" });
  await db.updateClinicRoom(room.id, { nameAr: "غرفة ٤" });
  await db.listClinicRooms();
  const entry = await db.addScheduleEntry({
    kind: "room",
    roomId: room.id,
    startsAt: "2025-03-09T10:00:00.000Z",
  });
  await db.updateScheduleEntry(entry.id, { note: "X-ray" });
  await db.listScheduleEntries("2025-03-09");
  // The entry goes before the room that it points to.
  await db.archiveScheduleEntry(entry.id);
  await db.archiveClinicRoom(room.id);

  const stock = await db.addInventoryItem({ name: "Gauze", quantity: 3 });
  await db.updateInventoryItem(stock.id, { unit: "box" });
  await db.listInventoryItems(true);
  await db.archiveInventoryItem(stock.id);
  const use = await db.reportInventoryUsage({ itemId: demoStock.gloves.id, units: 2 });
  await db.decideInventoryUsage(use.id, "confirm");
  await db.listInventoryUsage("all");

  // An upload takes three steps: signing gives a key and an address, the bytes are put at that
  // address, and recordMedia then stores a record under the same key.
  const target = await db.signUpload({
    filename: "x.png",
    contentType: "image/png",
    patientId: sara.id,
    lane: "general",
    bytes: 8,
    ext: "png",
  });
  // Eight bytes, because `bytes: 8` was declared when the upload was signed and is declared again
  // when it is recorded.
  const bytes = Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a);
  await clinic.ask("PUT", target.url, bytes, { "content-type": target.contentType });
  const media = await db.recordMedia({
    key: target.key,
    patientId: sara.id,
    type: "image",
    lane: "general",
    status: "ready",
    videoMode: null,
    bytes: 8,
    posterUrl: null,
    contentType: "image/png",
  });
  await db.getMediaRecord(media.id);
  await db.updateMedia(media.id, { caption: "After", sharedToPatient: true });
  for (const patient of [sara, ahmed, mustafa]) await db.getMedia(patient.id);
  // The platform answers this method with 501, and the client turns that into a rejection. That is
  // why its name is expected among the unanswered ones at the end.
  await expect(db.addMedia(sara.id, "https://x.example/1.jpg", "image")).rejects.toThrow("→ 501");
  await db.reorderMedia(sara.id, [media.id, demoFiles.saraNow.id]);
  await db.getStorageUsage();
  const mark = first(
    await db.addMediaAnnotations(media.id, [
      { kind: "arrow", color: "cta", w: 0.01, from: [0, 0], to: [0.5, 0.5] },
    ]),
  );
  await db.setMediaAnnotationShared(mark.id, true);
  await db.getMediaAnnotations(demoFiles.mustafaPanorama.id);

  const image = await db.addProgressSeriesImage(media.id, sara.id);
  await db.setImageShared(image.id, true);
  await db.updateProgressImage(image.id, { caption: "End" });
  await db.getProgressAlbums(sara.id);
  await db.getProgressImages(image.albumId);
  await db.reorderProgressImages(image.albumId, [image.id]);
  await db.getProgressSeriesStatus(sara.id);
  await db.getPatientImagePreview(sara.id);
  await db.getPatientView(sara.id);
  // Taken down from the outside in: first the mark on the picture and its place in the series,
  // then the media record that both were made from.
  await db.archiveMediaAnnotation(mark.id);
  await db.removeProgressImage(image.id);
  await db.removeMedia(media.id);

  // Asked before any credentials are issued to the new patient. The three changes after it build
  // on each other: issue, reset, suspend.
  await db.getPortalUser(id);
  await db.issuePortalCredentials(id);
  await db.resetPortalPassword(id);
  await db.setPortalUserStatus(id, "suspended");

  await db.getAnalytics({ range: "12m" });
  // The bundle takes its period in two forms, a range or a list of months, and each has to be
  // answered.
  await db.getAnalyticsBundle({ range: "12m" });
  await db.getAnalyticsBundle({ months: ["2024-11", "2025-02"] });
  await db.getPatientBillingLedger({ patient: ahmed.id });
  await db.getBillingItemAggregate();

  const job = await db.requestExport("patient", "zip", { patientId: sara.id });
  await db.requestExport("full", "v4");
  await db.resolveExport(job.id);
  await db.getExportJobs();
  await expect(db.dryRunImport("a;b")).rejects.toThrow("→ 501");
  await expect(db.commitImport("t", "a;b")).rejects.toThrow("→ 501");
  const request = first(await db.getPasswordRequests());
  // The same request is refused and then granted. Neither call may reject, so a request that has
  // already been decided must still take a decision.
  await db.decidePasswordRequest(request.id, false);
  await db.decidePasswordRequest(request.id, true);
  await db.requestMyPasswordChange("Harbour 34 lanterns", PASSWORD);

  const seat = await db.createSeat({
    email: "noor@clinic.example",
    password: "Harbour 34",
    role: "receptionist",
    fullName: "Noor Adil",
  });
  await db.getComingVisits(seat.id);
  await db.resetSeatPassword(seat.id);
  await db.changeSeatRole(seat.id, "clinician");
  await db.revokeSeat(seat.id);
  await db.getSeats();
  // Written straight into the store, so that the invitation on the next line finds a seat that no
  // user holds.
  clinic.platform.store.update("seats", seats.dentist.id, { userId: null });
  await db.inviteToSeat(seats.dentist.id, "ali@clinic.example");
  await db.changeOwnEmail(seats.owner.id, { email: "sarmad@clinic.example", currentPassword: "Garden 12" });
  await db.resolveUsernameRequest(first(await db.getUsernameRequests()).id);

  const price = {
    kind: "drug",
    name: "Amoxicillin",
    nameAr: "",
    unit: "tablet",
    unitPriceIqd: null,
  } as const;
  const tablets = await db.saveBillableItem(price);
  // The same method creates and changes: without an `id` it made the item above, with one it
  // changes it. The price goes from null to 250 on the way.
  await db.saveBillableItem({ ...price, id: tablets.id, unitPriceIqd: 250, sortOrder: 20 });
  await db.archiveBillableItem(tablets.id);
  await db.listBillableItems();
  await db.getPriceList();
  await db.getBillingSettings();
  await db.setDiscountCap(12.5);

  const inMarch = { from: "2025-03-01", to: "2025-03-31", actor: seats.owner.id };
  // The filter asks for changes of specialty, such as the one that updateClinician made near the
  // start. If it finds none, `first` throws and nothing is undone.
  const { rows } = await db.getActivity({ ...inMarch, section: "team", action: "staff.specialty_change" }, 0);
  await db.undoActivity(first(rows).id);

  await db.getGlyphCategories();
  await db.getSpecialtySections();
  await db.removeVisit(visit.id);

  expect(failures).toEqual([]);
  // Just the three methods that were expected to reject with 501 may be left here. Any other name,
  // or one of these missing, fails the test.
  expect(unanswered()).toEqual(["addMedia", "dryRunImport", "commitImport"]);
  expect(faults()).toBe("");
}, 120_000); // Thousands of requests: a shared machine can need more than the usual limit.

test("the patients' methods", async () => {
  // The headers start empty: a visitor has no token. The sign-in further down sets a cookie, which
  // connect writes into this object, and from then on the requests are the patient's.
  const failures = connect(openClinic({}, allAreas), {});
  const { db, unanswered, faults } = keepAnswers("patient");
  const { id, username, patient } = demoPortalUsers.sara;

  await db.getClinicBrand();
  await db.getServices();
  await db.getBookingSlots();
  const [day] = await db.getBookingSlotsQ(2, siteTeam.dentist.id, 30);
  // If no day came back, the optional chain gives undefined, the list becomes empty and `first`
  // throws. The fallback to an empty `dateKey` below is therefore there for the type and is not
  // reached.
  const free = first(day?.quarters.filter(({ taken }) => !taken) ?? []);
  const wish = { serviceId: siteServices.checkup.id, teamId: null, dateKey: day?.key ?? "", time: free.t };
  // Sent before the sign-in, so the visitor has to give a name and a phone. The booking made after
  // it uses the same `wish` without them.
  await db.createBookingRequest({ ...wish, name: "علي", mobilePhone: "07005559999" });
  await db.getBookingRequests();

  await db.askForUsername(patient.mobilePhone);
  // A sign-in with another phone has to come back as an answer, not as a rejection, and must not
  // keep the right one on the next line from succeeding.
  await db.login(username, "07005550000");
  expect(await db.login(username, patient.mobilePhone)).toMatchObject({ ok: true });
  expect(await db.getUser(id)).toMatchObject({ username });
  await db.getPatientLite();
  await db.createPortalBooking({ ...wish, note: "ألم", clientRef: "booking-1" });
  await db.manageBooking("reschedule", demoBookings.saraLater.id, {
    dateKey: day?.key ?? "",
    dayOffset: 2,
    hour: 17,
  });
  await db.getUpcoming();
  await db.getPlanLite();
  await db.getAdvice();
  await db.getRegimens();
  for (const album of await db.getAlbums()) await db.getSharedImages(album.id);
  await db.sendQuery(patient.id, "شكرًا", "question-1");
  await db.getQueries();
  const alerts = await db.getNotifications();
  // The answer is a count. Above 0 means that there were alerts to mark; an empty list of alerts
  // would not pass.
  expect(await db.markNotificationsRead(alerts.map((alert) => alert.id))).toBeGreaterThan(0);
  await db.requestPasswordChange("");
  await db.getPasswordRequestStatus();

  expect(failures).toEqual([]);
  expect(unanswered()).toEqual([]);
  expect(faults()).toBe("");
});

test("what the pages send without the data sources", async () => {
  const clinic = openClinic({}, allAreas);
  // Kept in a variable because connect holds the same object: when the token is deleted from it
  // further down, the later requests go out without it.
  const staff = { authorization: `Bearer ${clinic.session("owner").access_token}` };
  const failures = connect(clinic, staff);
  // For changes only. A `Request` with the method GET may not have a body, and this always sends
  // one, so the reads below call `fetch` themselves.
  const send = async (method: string, path: string, body: object = {}) => {
    const response = await fetch(path, { method, body: JSON.stringify(body) });
    // Method and path are compared along with the status, so that a failure names the request.
    // Only 200 passes, not 201 or 204, and the answer must be JSON, as the next line parses it.
    expect([method, path, response.status]).toEqual([method, path, 200]);
    return response.json();
  };
  const { sara } = demoPatients;

  const { filter } = await send("POST", "/api/staff/patient-filters", {
    label: "Braces",
    keywords: ["braces"],
  });
  await send("PATCH", `/api/staff/patient-filters/${filter.id}`, { label: "Aligners" });
  await send("POST", "/api/staff/patient-filters/reorder", { order: [filter.id] });
  await send("DELETE", `/api/staff/patient-filters/${filter.id}`);
  await send("PUT", "/api/staff/patient-filter-sections", { sections: [{ label: "Mine", labelAr: "" }] });

  const booking = `/api/staff/reservations/${demoBookings.saraLater.id}`;
  await send("PATCH", booking, { name: "Sara", mobilePhone: "07701112222" });
  await send("PATCH", booking, { slotStart: "2025-03-12T10:00:00.000Z" });
  // Canceled last, after the contact and the time have been changed on the same booking.
  await send("PATCH", booking, { status: "canceled", canceledReason: "Ill" });
  const { bookingHours, team } = await (await fetch("/api/staff/booking-availability")).json();
  // What was just read is sent back as it is: the platform has to accept its own answer as a
  // change.
  await send("POST", "/api/staff/booking-availability", { bookingHours, team });

  const { invoices } = await (await fetch(`/api/staff/patients/${sara.id}/invoices`)).json();
  // An invoice is addressed by its visit. Sara needs at least one, or `invoices[0]` is undefined
  // and the test ends here.
  const payments = `/api/staff/patients/${sara.id}/invoices/${invoices[0].visitId}/payments`;
  const { payment } = await send("POST", payments, { kind: "payment", amountIqd: 5000, method: "cash" });
  await send("DELETE", `${payments}?paymentId=${payment.id}`);

  const png = pngOf(100);
  for (const path of ["/api/staff/avatar", "/api/staff/clinic-logo"]) {
    // The avatar and the logo take the same path: ask for an address, put the bytes there, then
    // name the key and the media record to put the picture in use. The size declared is that of
    // the bytes sent.
    const { url, key, mediaId } = await send("POST", path, { contentType: "image/png", bytes: png.length });
    await clinic.ask("PUT", url, png, { "content-type": "image/png" });
    await send("PUT", path, { key, mediaId });
    await send("DELETE", path);
  }

  await send("PATCH", "/api/staff/site-content/brand", {
    nameEn: "Palm Dental Clinic",
    nameAr: "عيادة النخيل",
  });

  await send("POST", "/api/staff/consent");
  await send("POST", "/api/staff/superadmin/exit");
  await send("POST", "/api/auth/email-exists", { email: "nobody@example.com" });
  const device = { token: "phone", platform: "android", prefs: {}, detail: "full" };
  await send("POST", "/api/staff/push/register", device);
  // Only the token and the changed detail are sent; the platform and the preferences are left out.
  await send("PATCH", "/api/staff/push/register", { token: "phone", detail: "brief" });

  // From here on as a patient, who has no token.
  Reflect.deleteProperty(staff, "authorization");
  const { username, patient } = demoPortalUsers.sara;
  // The cookie of this sign-in lands in the same headers object, which no longer has a token, so
  // the requests below are the patient's.
  await send("POST", "/api/portal/login", { username, phone: patient.mobilePhone });
  await send("POST", "/api/portal/consent");
  await send("POST", "/api/portal/push/register", device);
  await send("PATCH", "/api/portal/push/register", { token: "phone", detail: "brief" });
  await send("POST", "/api/portal/account/delete", { confirm: true });
  // The account has just been deleted, and signing out must still answer with 200.
  await send("POST", "/api/portal/logout", { scope: "local" });
  expect(failures).toEqual([]);
});
