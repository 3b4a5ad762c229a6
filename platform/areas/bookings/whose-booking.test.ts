/*
 * Follows a booking from the portal, the public site or the reception desk until it is settled
 * whose file it belongs to. `patientId` is the file it has, `perhapsOf` the file it may belong to
 * while nobody has said so, and `refusedPatientId` the one that staff have ruled out. Each test
 * opens its own clinic through `openForAhmed` and acts through the routes of staff and patients,
 * writing to the store only for what no request could set up. Time passes only when a test moves
 * the clock, so a miss or a reminder comes after such a step.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { alertParts } from "../../../src/data/tables/alert-parts.ts";
import { type Ask, openClinic } from "../../clinic-fixture.ts";
import { writeClinicValue } from "../../core/clinic-values.ts";
import { putBooking, putColleague, putPatient, putService, putVisit } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { putPhone, sentPushes } from "../alerts/devices-fixture.ts";
import { archiveOf } from "../exports/archive-fixture.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";

const HOUR = 60 * 60_000;

/** Ahmed has signed in to his portal, where the clinic offers a visit. Its phone is 0770 123 4567, as in all bookings here. */
async function openForAhmed(settings = {}) {
  const clinic = openClinic(settings);
  const { platform } = clinic;
  const ahmed = putPortalPatient(platform, { fullName: "Ahmed Hassan", fullNameAr: "أحمد حسن", sex: "male" });
  const [serviceId, teamId] = [putService(platform), putColleague(platform)];
  // It says "for my son Yusuf, 7 years old, he has an abscess". These words are what leaves a
  // booking under Ahmed's name without a file and with `perhapsOf` set. A test that wants his file
  // to be taken at once must pass another note.
  const note = "لابني يوسف، ٧ سنوات، عنده خراج";
  const portal = await signIn(clinic);
  // A day passes in some tests, and a session ends before.
  const reception: Ask = (...request) => clinic.as("reception")(...request);
  const path = (id: string) => `/api/staff/reservations/${id}`;
  return {
    ...{ ...clinic, ahmed, portal, reception, note, serviceId },
    /** Answers the booking's id. Ahmed writes that it is for his son. */
    async book(wanted = {}): Promise<string> {
      // `wanted` is spread last in the request, so a test can replace the time, the note or any
      // other field. Two bookings in one test need different times.
      const day = { dateKey: "2025-03-10", time: "10:00" };
      const wish = { op: "create", serviceId, teamId, note, ...day, ...wanted };
      // A refused booking has no id in its answer, so this gives undefined instead of throwing.
      // The test of how many visits a patient may book relies on that.
      return (await portal("POST", "/api/portal/booking", wish)).body.id;
    },
    read: async (id: string) => (await reception("GET", `/api/staff/reservations?id=${id}`)).body,
    act: async (id: string, step: string, body?: object) =>
      (await reception("POST", `${path(id)}/${step}`, body)).body,
    change: async (id: string, changes: object) => (await reception("PATCH", path(id), changes)).body,
    upcoming: async () =>
      (await portal("GET", "/api/portal/upcoming")).body.map((visit: { id: string }) => visit.id),
    /** How many visits the file has, and whether its patient has ever come. */
    async fileOf(patientId: string) {
      const file = `/api/staff/patients/${patientId}`;
      const { firstArrivedAt } = (await reception("GET", file)).body;
      // The two parts are separate facts. A file can hold a visit in which something was written
      // although its patient never came, which gives [1, false].
      return [(await reception("GET", `${file}/visits`)).body.length, firstArrivedAt !== null];
    },
  };
}

type Clinic = Awaited<ReturnType<typeof openForAhmed>>;

const NEVER_CAME = [0, false];
const CAME_ONCE = [1, true];

test("a child who was booked in his father's portal gets his own file, and one press still records the arrival", async () => {
  const { platform, ahmed, book, act, change, upcoming, fileOf } = await openForAhmed();
  const id = await book();
  // The arrival is recorded on the booking alone. As long as the question is open there is no
  // visit, because it would have to be in somebody's file.
  expect(await act(id, "arrive")).toMatchObject({
    reservation: { status: "arrived", patientId: null, perhapsOf: ahmed, name: "Ahmed Hassan" },
    patient: null,
    visit: null,
  });
  const dentistReads = () => {
    // Reads the alert anew on each call, because its text follows the booking. After staff have
    // changed the name and refused the father's file, the same alert no longer has the remark
    // about somebody else.
    const alert = platform.store.get<{ body: string }>("select body from alerts where type = 'arrived'");
    return alertParts(`${alert?.body}`, false);
  };
  expect(dentistReads()).toEqual(["Ahmed Hassan", "arrived, and may have booked for somebody else"]);
  expect([await fileOf(ahmed), await upcoming()]).toEqual([NEVER_CAME, [id]]);
  // `isSamePatient: false` answers the question with no. The father's id goes from `perhapsOf` to
  // `refusedPatientId`, where it keeps later look-ups from finding him again.
  expect(await change(id, { name: "يوسف أحمد", isSamePatient: false })).toMatchObject({
    ...{ patientId: null, perhapsOf: null, refusedPatientId: ahmed, name: "يوسف أحمد" },
  });
  expect(dentistReads()).toEqual(["يوسف أحمد", "arrived"]);
  // Of all who have the phone number, only his father has a file.
  const { patient } = await act(id, "link-chart", { isNew: true, isFirst: true });
  // Making the file is enough for the visit to be recorded, since the booking has arrived already.
  // No second `arrive` is sent.
  expect([patient.fullName, await fileOf(patient.id)]).toEqual(["يوسف أحمد", CAME_ONCE]);
  // What his file holds and what his portal lists are decided apart: the visit is the son's, but
  // the father who booked it still sees it.
  expect([await fileOf(ahmed), await upcoming()]).toEqual([NEVER_CAME, [id]]);
});

test("the dentist reads whose file it is when a booking leads to that of somebody with another name", async () => {
  const { platform, ahmed, act, change } = await openForAhmed();
  const mustafa = putPatient(platform, { fullName: "Mustafa Ali", fullNameAr: "مصطفى علي" });
  const reads = (id: string) => {
    const alert = platform.store.get<{ body: string }>("select body from alerts where ref = ?", id);
    return [true, false].map((isAr) => alertParts(`${alert?.body}`, isAr).join(" · "));
  };
  const named = { name: "Ahmed Hassan", nameAr: "أحمد حسن" };
  // First the name on the booking, then what happened, then the name on the file. The last part is
  // there only while the two names differ.
  const inOther = [
    "أحمد حسن · وصل، والملف باسم آخر · مصطفى علي",
    "Ahmed Hassan · arrived, and the file has another name · Mustafa Ali",
  ];
  const known = putBooking(platform, { ...named, patientId: mustafa });
  await act(known, "arrive");
  expect(reads(known)).toEqual(inOther);

  const chosenLater = putBooking(platform, { ...named, patientId: ahmed });
  await act(chosenLater, "arrive");
  expect(reads(chosenLater)).toEqual(["أحمد حسن · وصل", "Ahmed Hassan · arrived"]);
  // `instead` names the file that the booking has had up to now; it is null where there was none.
  // The alert was written at the arrival, and must change when the file does.
  await act(chosenLater, "link-chart", { patientId: mustafa, instead: ahmed });
  expect(reads(chosenLater)).toEqual(inOther);
  // Capitals don't make it another name, so the remark goes away. The Arabic text shows the Latin
  // name too, because the Arabic name on the booking belonged to the person before.
  await change(chosenLater, { name: "mustafa ali" });
  expect(reads(chosenLater)).toEqual(["mustafa ali · وصل", "mustafa ali · arrived"]);
});

test("somebody else's name finds the one file that is certain, also later, and never the father's", async () => {
  const { platform, book, act, change } = await openForAhmed();
  const yusuf = putPatient(platform, { fullName: "Yusuf Ahmed", fullNameAr: "" });
  const [first, namesake, later] = [
    await book(),
    await book({ time: "11:00" }),
    await book({ time: "12:00" }),
  ];
  // Only the first two arrive before their names are changed. The third stays booked, to show that
  // a file made later is found at the arrival.
  for (const id of [first, namesake]) await act(id, "arrive");
  const { patientId, perhapsOf } = await change(first, { name: "Yusuf Ahmed", isSamePatient: false });
  expect([patientId, perhapsOf]).toEqual([yusuf, null]);
  // Many a son is called like his father.
  for (const name of ["Ahmed Hassan", "أحمد حسن"]) {
    // Either spelling is exactly the father's name, and yet his file is neither taken nor
    // suggested: `isSamePatient: false` weighs more than a name that fits.
    const renamed = await change(namesake, { name, isSamePatient: false });
    expect([renamed.patientId, renamed.perhapsOf]).toEqual([null, null]);
  }
  await act(namesake, "unarrive");
  expect((await act(namesake, "arrive")).patient).toBeNull();
  // Staff called before the visit, and his brother's file was made since.
  await change(later, { name: "Ali Ahmed", isSamePatient: false });
  // There was no such file when the name was changed, so nothing could be found then. The arrival
  // looks once more, and this time one file has the name.
  const ali = putPatient(platform, { fullName: "Ali Ahmed", fullNameAr: "" });
  expect((await act(later, "arrive")).patient.id).toBe(ali);
});

test("once staff have said that it is Ahmed himself, nobody is asked again", async () => {
  const { ahmed, book, act, read, fileOf } = await openForAhmed();
  const id = await book();
  await act(id, "arrive");
  await act(id, "link-chart", { patientId: ahmed, instead: null });
  // `foundFileSince` is null because staff picked the file themselves. It has a value only for a
  // file that the platform found and nobody has confirmed.
  expect([await read(id), await fileOf(ahmed)]).toMatchObject([
    { patientId: ahmed, perhapsOf: null, foundFileSince: null },
    CAME_ONCE,
  ]);
  // Taking back the arrival doesn't take back the choice of the file, so the next arrival leads
  // straight to Ahmed.
  await act(id, "unarrive");
  expect((await act(id, "arrive")).patient.id).toBe(ahmed);
});

// Each row does something to the booking or to the file that says nothing about who the patient
// is. `isSamePatient: true` belongs here as well: it says that the person is the same as before
// the change, not that it is the owner of the file. After each of them an arrival must still give
// no patient and suggest Ahmed.
test.each<[string, (id: string, clinic: Clinic) => unknown]>([
  ["the phone number is corrected", (id, { change }) => change(id, { mobilePhone: "07705550000" })],
  ["the name is written differently", (id, { change }) => change(id, { name: "Ahmed Hassan Ali" })],
  ["it is only the same name", (id, { change }) => change(id, { name: "Ahmad", isSamePatient: true })],
  ["staff look at it", (id, { act }) => act(id, "accept")],
  ["staff move it", (id, { change }) => change(id, { slotStart: "2025-03-11T08:00:00.000Z" })],
  [
    "Ahmed moves it",
    (reservationId, { portal }) =>
      portal("POST", "/api/portal/booking", { op: "reschedule", reservationId, dayOffset: 2, hour: 11 }),
  ],
  [
    "his file is corrected",
    (_id, { reception, ahmed }) =>
      reception("PATCH", `/api/staff/patients/${ahmed}`, {
        ...{ fullName: "Ahmed Hussein", fullNameAr: "", mobilePhone: "07801112222" },
      }),
  ],
  [
    "an arrival is taken back",
    async (id, { act }) => {
      await act(id, "arrive");
      await act(id, "unarrive");
    },
  ],
  [
    "a miss is taken back",
    async (id, { act, change, platform }) => {
      platform.clock.advance(24 * HOUR);
      await act(id, "no-show");
      await change(id, { status: "booked" });
    },
  ],
])("it stays open whose the booking is when %s", async (_what, happen) => {
  const clinic = await openForAhmed();
  const id = await clinic.book();
  await happen(id, clinic);
  const { patient, reservation } = await clinic.act(id, "arrive");
  expect([patient, reservation.perhapsOf]).toEqual([null, clinic.ahmed]);
  // He still sees it, and signs in with the phone number that his file has now.
  const { mobilePhone } = (await clinic.reception("GET", `/api/staff/patients/${clinic.ahmed}`)).body;
  // He signs in anew because one row lets a day pass, which ends his session, and the phone number
  // is read from the file because another row changes it there. The user name stays the same
  // throughout.
  const portal = await signIn(clinic, "sara1", mobilePhone);
  expect((await portal("GET", "/api/portal/upcoming")).body).toMatchObject([{ id }]);
});

test("a request that waits for an answer is no different", async () => {
  const { platform, ahmed, book, act, read } = await openForAhmed();
  writeClinicValue(platform, clinics.nakhla.id, "bookingMode", "request");
  const id = await book();
  // Approving settles the time and not the person, so the booking becomes `booked` while
  // `perhapsOf` stays.
  expect(await act(id, "approve")).toMatchObject({ status: "booked", patientId: null, perhapsOf: ahmed });
  const told = platform.store.all("select patientId, body from patientAlerts");
  // Nobody else has his phone, so he knows whose visit it is.
  expect(told).toEqual([
    { patientId: ahmed, body: "Your appointment is confirmed: Monday 10 March · 10:00" },
  ]);
  expect(await read(id)).toMatchObject({ patientId: null, perhapsOf: ahmed });
});

test("a father who has booked for his son never reads his own name as the patient's", async () => {
  const clinic = await openForAhmed();
  const { platform, ahmed, book, act, change, reception, portal } = clinic;
  writeClinicValue(platform, clinics.nakhla.id, "bookingMode", "request");
  await putPhone(portal, "portal", "ahmed");
  const yusuf = putPortalPatient(platform, { username: "yusuf1", fullName: "Yusuf Ahmed", fullNameAr: "" });
  /** Who has been told what since. */
  const news = () => {
    const told = platform.store.all<{ patientId: string; body: string }>(
      "select patientId, body from patientAlerts",
    );
    // Emptied after each reading, so that the next call tells only what came since. As the result
    // is keyed by patient, two messages to the same one would show as the later one only.
    platform.store.run("delete from patientAlerts");
    // Keeps the words before the first colon, so the dates and times don't matter to the
    // comparisons below.
    return Object.fromEntries(told.map(({ patientId, body }) => [patientId, body.split(":")[0]]));
  };
  const id = await book();
  // `minutes` goes into the time as it stands and must have two digits. Each call needs another
  // number than the one before, or nothing would be moved.
  const moveTo = (minutes: number) => change(id, { slotStart: `2025-03-12T08:${minutes}:00.000Z` });

  await act(id, "approve");
  expect(news()).toEqual({ [ahmed]: "Your appointment is confirmed" });
  // Nobody has said yet whose it is.
  await change(id, { name: "Ahmed Hassan Ali" });
  await moveTo(10);
  expect(news()).toEqual({ [ahmed]: "Your appointment was moved to" });
  await change(id, { name: "Ahmed Hassan" });
  // The booking now has Yusuf's file but still his father's name. Both are told of the move, in
  // words that name nobody.
  await act(id, "link-chart", { patientId: yusuf, instead: null });
  await moveTo(20);
  const moved = "Your appointment was moved to";
  expect(news()).toEqual({ [ahmed]: moved, [yusuf]: moved });
  // This is 23 hours and 59 minutes before the visit at 08:20 on 12 March, so the reminder is due
  // when the waiting work is done. 12 March 2025 is a Wednesday, as the text says.
  platform.clock.set(Date.parse("2025-03-11T08:21:00.000Z"));
  clinic.doWhatIsDue();
  const reminder = sentPushes(platform).find(({ data }) => data.kind === "reminder");
  expect(reminder?.data.body).toContain("A reminder of your appointment: Wednesday");

  await change(id, { name: "Yusuf", isSamePatient: true });
  await moveTo(30);
  // Now that the name on the booking is the son's, the message can say for whom it is. It takes
  // "Yusuf Ahmed" from the file, not the short "Yusuf" that staff typed.
  const movedFor = "Your appointment for Yusuf Ahmed was moved to";
  expect(news()).toEqual({ [ahmed]: movedFor, [yusuf]: movedFor });

  // Nobody came, and staff book it again under the name of whoever answers the phone.
  platform.clock.advance(48 * HOUR);
  // The clock stood at 08:21 on 11 March and is now at 08:21 on 13 March, a day after the visit at
  // 08:30 on the 12th.
  await act(id, "no-show");
  const again = { name: "Ahmed Hassan", mobilePhone: "07701234567", sex: "male", visitIntent: "follow_up" };
  const slot = { slotStart: "2025-03-15T08:00:00.000Z", slotMinutes: 30 };
  const { body } = await reception("POST", "/api/staff/reservations", {
    ...{ ...again, ...slot, rebookedFromId: id, patientId: yusuf },
  });
  await change(body.id, { status: "canceled" });
  // The father's name is back on the new booking, so the message is without a name again. Both
  // still get it, because the new booking keeps its tie to the portal it came from.
  const canceled = "The clinic canceled your appointment";
  expect(news()).toEqual({ [ahmed]: canceled, [yusuf]: canceled });
});

// The second column is what staff send, the third what the new booking must have. The files don't
// exist yet when this table is read, so `true` stands for Ahmed's id and "yusuf" for Yusuf's;
// `idOf` puts in the real ones.
test.each([
  ["without a file", {}, { patientId: null, perhapsOf: true }],
  [
    "for the father's file, by a page that had it before",
    { patientId: true },
    { patientId: null, perhapsOf: true },
  ],
  ["for another file", { patientId: "yusuf" }, { patientId: "yusuf", perhapsOf: null }],
  ["with another name", { name: "Yusuf Ahmed" }, { patientId: "yusuf", perhapsOf: null }],
  ["with an unknown name", { name: "Zaid Ahmed" }, { patientId: null, perhapsOf: null }],
])(
  "what the patient wrote goes along when staff book the missed visit again: %s",
  async (_how, wanted, expected) => {
    const { platform, ahmed, book, act, reception, upcoming } = await openForAhmed();
    const yusuf = putPatient(platform, { fullName: "Yusuf Ahmed", fullNameAr: "" });
    const idOf = (of: unknown) => (of === true ? ahmed : of === "yusuf" ? yusuf : of);
    const missed = await book();
    platform.clock.advance(24 * HOUR);
    await act(missed, "no-show");
    const { body } = await reception("POST", "/api/staff/reservations", {
      ...{ name: "Ahmed Hassan", mobilePhone: "07701234567", sex: "male", visitIntent: "follow_up" },
      ...{ slotStart: "2025-03-12T08:00:00.000Z", slotMinutes: 30, rebookedFromId: missed, ...wanted },
      ...("patientId" in wanted && { patientId: idOf(wanted.patientId) }),
    });
    // Sending the father's file doesn't settle the question in the second row, because a page
    // could have had it from before. Another file or another name does settle it.
    expect(body).toMatchObject({
      patientId: idOf(expected.patientId),
      perhapsOf: idOf(expected.perhapsOf),
    });
    // He sees the new time in any case.
    expect(await upcoming()).toEqual([body.id]);
    const { patient, reservation } = await act(body.id, "arrive");
    // The arrival must agree with what the booking said when it was made: the same file, or none
    // and the same suggestion.
    expect([patient?.id ?? null, reservation.perhapsOf]).toEqual([body.patientId, body.perhapsOf]);
  },
);

test("however often staff book a missed visit again, they say only once whose it is", async () => {
  const { platform, book, act, change, reception } = await openForAhmed();
  let missed = await book();
  // Yusuf has no file yet, so this only refuses the father's. The file made next is found when the
  // visit is booked again.
  await change(missed, { name: "Yusuf Ahmed", isSamePatient: false });
  const yusuf = putPatient(platform, { fullName: "Yusuf Ahmed", fullNameAr: "" });
  // The page may name the file that the missed booking had, or leave it to the platform.
  for (const patientId of [null, yusuf, null, yusuf]) {
    // Each new booking starts at the present moment of the clock, so two days later it has been
    // missed in its turn.
    platform.clock.advance(48 * HOUR);
    await act(missed, "no-show");
    const { body } = await reception("POST", "/api/staff/reservations", {
      ...{ name: "Yusuf Ahmed", mobilePhone: "07701234567", sex: "male", visitIntent: "follow_up" },
      ...{ slotStart: platform.clock.iso(), slotMinutes: 30, rebookedFromId: missed, patientId },
    });
    expect(body).toMatchObject({ patientId: yusuf, perhapsOf: null });
    // The next round starts from the booking just made. The refusal is therefore handed on four
    // times, and not read from the first booking each time.
    missed = body.id;
  }
});

test.each(["an older data folder", "an older archive"])(
  "bookings of an earlier version lose the father's file, unless staff have chosen it or he has come: %s",
  async (where) => {
    const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-whose-"));
    onTestFinished(() => rmSync(dataFolder, { recursive: true }));
    let clinic = await openForAhmed({ dataFolder });
    const { ahmed, note, platform } = clinic;
    const asBefore = (row: object) => {
      const id = putBooking(platform, { channel: "website", ...row });
      // Puts the row into the state that the earlier version left: the father's file is entered as
      // if it were certain, and nothing tells that the booking came from his portal. Only the note
      // still speaks of a son.
      platform.store.update("reservations", id, {
        ...{ patientId: ahmed, perhapsOf: null, bookedInPortalOf: null, note },
      });
      return id;
    };
    const open = [asBefore({}), asBefore({ status: "requested" })];
    const [arrived, missed] = [asBefore({ status: "arrived" }), asBefore({ status: "no_show" })];
    const chosen = asBefore({ fileFoundBy: "staff" });
    const again = asBefore({ createdBy: seats.reception.id, rebookedFromId: chosen });
    // The note says "pain for 3 years". The number of years is about the pain and not the age of a
    // child, so this booking must keep his file.
    const hisOwn = putBooking(platform, { patientId: ahmed, note: "ألم من 3 سنوات" });

    if (where === "an older archive") {
      // The archive is read back into the same running clinic, whereas the other way closes it and
      // opens its folder again. The old bookings must come out alike by both.
      const order = await archiveOf(clinic);
      expect((await clinic.as("owner")("POST", "/api/staff/import/v4", order)).body).toEqual({
        outcome: "ok",
      });
    } else {
      await clinic.close();
      // Only what `openClinic` returns is replaced; `ahmed` and `note` stay. The helpers from
      // `openForAhmed` still speak to the closed clinic, which is why a new `reception` is taken
      // below.
      clinic = { ...clinic, ...openClinic({ dataFolder }) };
    }
    const reception = clinic.as("reception");
    const filesOf = async (...ids: string[]) =>
      Promise.all(
        ids.map(async (id) => {
          const { body } = await reception("GET", `/api/staff/reservations?id=${id}`);
          return [body.patientId, body.perhapsOf];
        }),
      );
    const [isAsked, isHis] = [
      [null, ahmed],
      [ahmed, null],
    ];
    // Booked and requested visits are still to come, so there is time to ask. The other five keep
    // the file: he came or was missed, staff chose it, or the words are about himself.
    expect(await filesOf(...open)).toEqual([isAsked, isAsked]);
    expect(await filesOf(arrived, missed, chosen, again, hisOwn)).toEqual(Array(5).fill(isHis));
    // They are expected again.
    await reception("POST", `/api/staff/reservations/${arrived}/unarrive`);
    await reception("PATCH", `/api/staff/reservations/${missed}`, { status: "booked" });
    // Once the arrival and the miss are taken back, the reason to keep the file is gone. Both
    // bookings are then open questions like the first two.
    expect(await filesOf(arrived, missed)).toEqual([isAsked, isAsked]);
    await clinic.close();
  },
);

test("after some days with the version before, a daughter whose name staff wrote there isn't taken for her father", async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-whose-"));
  onTestFinished(() => rmSync(dataFolder, { recursive: true }));
  const { platform, ahmed, book, close } = await openForAhmed({ dataFolder });
  const noor = putPatient(platform, { fullName: "Noor Ahmed", fullNameAr: "" });
  // That version knows neither the question nor who was refused, and corrects the name alone.
  const inVersionBefore = async (time: string, changes: Record<string, string>) => {
    const id = await book({ time });
    // Writes to the store directly, since today's route would also record the answer to the
    // question. `perhapsOf` stays as the portal set it unless `changes` says otherwise.
    platform.store.update("reservations", id, { nameAr: "", ...changes });
    return id;
  };
  const ids = [
    await inVersionBefore("10:00", { name: "Noor Ahmed" }),
    await inVersionBefore("11:00", { name: "Noor Ahmed", patientId: ahmed, fileFoundBy: "staff" }),
    await inVersionBefore("12:00", { name: "Ahmed Hassan Ali" }),
  ];
  await close();

  const { as, close: closeAgain } = openClinic({ dataFolder });
  const reception = as("reception");
  const readTraces = async (id = "") => {
    const { body } = await reception("GET", `/api/staff/reservations?id=${id}`);
    return [body.patientId, body.perhapsOf, body.refusedPatientId];
  };
  // "Noor Ahmed" is another person, so the father counts as refused. In the second row staff had
  // chosen his file, and that stands in spite of the name. "Ahmed Hassan Ali" is his own name
  // written longer, so the question stays open.
  expect(await Promise.all(ids.map(readTraces))).toEqual([
    [null, null, ahmed],
    [ahmed, null, null],
    [null, ahmed, null],
  ]);
  const { body } = await reception("POST", `/api/staff/reservations/${ids[0]}/arrive`);
  // With her father refused, the arrival looks for the name on the booking and finds the
  // daughter's file.
  expect(body.patient.id).toBe(noor);
  await closeAgain();
});

test("as long as nobody has said whose it is, it counts as the father's", async () => {
  const { platform, ahmed, ask, book, act, change, read, reception, upcoming, serviceId } =
    await openForAhmed({
      rateLimits: true,
    });
  const flagged = async () =>
    (await reception("GET", `/api/staff/patients/${ahmed}`)).body.noShowFlaggedAt !== null;
  const first = await book();
  // 20 bookings that nobody has looked at close the public site to a whole network, but not those of patients who have signed in.
  const { unseenFrom } = platform.store.get("select unseenFrom from reservations") as { unseenFrom: string };
  const canceled = { status: "canceled", canceledByPatient: true, perhapsOf: ahmed, bookedInPortalOf: ahmed };
  for (let others = 0; others < 20; others++) putBooking(platform, { unseenFrom, ...canceled });
  const wish = { serviceId, teamId: null, dateKey: "2025-03-11", time: "10:00" };
  const visitor = { name: "Zainab", mobilePhone: "07705550000" };
  expect((await ask("POST", "/api/site/booking", { ...wish, ...visitor })).status).toBe(200);
  // With the first booking these make five, and the next one is refused. They count although none
  // of them has his file, only the suggestion of it.
  for (const hour of [11, 12, 13, 14]) expect(await book({ time: `${hour}:00` })).toBeDefined();
  expect(await book({ time: "15:00" })).toBeUndefined();

  expect((await upcoming()).length).toBe(5);
  platform.clock.advance(24 * HOUR);
  await act(first, "no-show");
  expect(await flagged()).toBe(true);
  // Another miss is taken back, and this one has another phone number by now.
  const other = putBooking(platform, { patientId: ahmed });
  // Two misses count against him here. When this one is taken back the flag must stay, because the
  // first still counts as his, even with another phone number on it.
  await act(other, "no-show");
  await change(first, { mobilePhone: "07809998888" });
  await change(other, { status: "booked" });
  expect(await flagged()).toBe(true);
  await reception("PATCH", `/api/staff/patients/${ahmed}`, { fullName: "Ahmed Hussein" });
  // A corrected name in the file reaches this booking too, although it is tied to the file only by
  // `perhapsOf`.
  expect((await read(first)).name).toBe("Ahmed Hussein");
  // The miss was his only as long as nobody had said otherwise. With the refusal it is no longer
  // counted, and the flag goes.
  await change(first, { name: "Yusuf", isSamePatient: false });
  expect(await flagged()).toBe(false);
});

test("a father's name with his son's complaint asks staff whose the booking is, unless they have picked the file", async () => {
  const { platform, ahmed, act, change, read, reception, fileOf } = await openForAhmed();
  const book = async (chiefComplaint: string, more = {}) => {
    const wish = {
      name: "Ahmed Hassan",
      mobilePhone: "07701234567",
      sex: "male",
      visitIntent: "new_patient",
    };
    const slot = { slotStart: platform.clock.iso(), slotMinutes: 30, chiefComplaint };
    return (await reception("POST", "/api/staff/reservations", { ...wish, ...slot, ...more })).body;
  };
  // "His tooth hurts" speaks of the patient himself, so name and phone number are enough. "His son
  // Karam" in the next ones raises the question, except where staff send the file along and have
  // thereby answered it.
  expect(await book("ضرسه يوجعه")).toMatchObject({ patientId: ahmed, perhapsOf: null });
  expect(await book("ابنه كرم", { patientId: ahmed })).toMatchObject({ patientId: ahmed, perhapsOf: null });
  const { id, ...booked } = await book("ابنه كرم");
  expect(booked).toMatchObject({ patientId: null, perhapsOf: ahmed });
  expect((await act(id, "arrive")).patient).toBeNull();
  await act(id, "unarrive");

  // Nobody came, and the new complaint says nothing of a son.
  platform.clock.advance(HOUR);
  await act(id, "no-show");
  const again = await book("متابعة", { rebookedFromId: id });
  // The new complaint only says "follow-up". The doubt comes from the missed booking through
  // `rebookedFromId`; without that, the name would lead straight into the father's file.
  expect(again).toMatchObject({ patientId: null, perhapsOf: ahmed });
  await act(again.id, "arrive");
  await act(again.id, "link-chart", { patientId: ahmed, instead: null });
  expect([await read(again.id), await fileOf(ahmed)]).toMatchObject([{ patientId: ahmed }, CAME_ONCE]);

  const short = await book("ابنه كرم", { name: "Ahmed" });
  // "Ahmed" alone fits no file. Once the name is complete it does, and the complaint about a son
  // must still keep the booking out of it.
  expect((await change(short.id, { name: "Ahmed Hassan" })).patientId).toBeNull();
  // The file was made after the booking.
  const early = await book("ابنه كرم", { name: "Mazin Ali" });
  const mazin = putPatient(platform, { fullName: "Mazin Ali", fullNameAr: "" });
  expect((await act(early.id, "arrive")).reservation).toMatchObject({ patientId: null, perhapsOf: mazin });
});

test("a visit that staff cancel and book again for the same time shows once in the father's portal", async () => {
  const { reception, book, change, upcoming } = await openForAhmed();
  const canceled = await book();
  const { slotStart } = await change(canceled, { status: "canceled" });
  const { body } = await reception("POST", "/api/staff/reservations", {
    ...{ name: "Ahmed Hassan", mobilePhone: "07701234567", sex: "male", visitIntent: "follow_up" },
    ...{ slotStart, slotMinutes: 30, rebookedFromId: canceled },
  });
  // If the canceled visit were listed as well, he would see two entries for the same hour, one of
  // them saying that it is off.
  expect(await upcoming()).toEqual([body.id]);
});

test("on the public site, too, a father's words keep his child out of his file", async () => {
  const { ahmed, ask, act, change, read, serviceId } = await openForAhmed();
  const book = async (note: string, time: string, mobilePhone = "07701234567") => {
    const visitor = { name: "Ahmed Hassan", mobilePhone, note };
    const wish = { serviceId, teamId: null, dateKey: "2025-03-10", time };
    return (await ask("POST", "/api/site/booking", { ...wish, ...visitor })).body.id;
  };
  expect((await act(await book("Toothache", "10:00"), "arrive")).patient.id).toBe(ahmed);
  // The last digit of the phone number differs, so no file fits at first. The correction makes
  // name and number fit, and the daughter in the note must be heeded then too.
  const id = await book("my daughter has a toothache", "11:00", "07701234568");
  expect((await change(id, { mobilePhone: "07701234567" })).patientId).toBeNull();
  const { patient, reservation } = await act(id, "arrive");
  expect([patient, reservation.perhapsOf]).toEqual([null, ahmed]);
  await act(id, "unarrive");
  // `perhapsOf` was there after the arrival, and goes when the arrival is taken back.
  expect((await read(id)).perhapsOf).toBeNull();
});

const YESTERDAY = -24 * HOUR;

// The third column is the time of an earlier visit in the file, counted from now: null for no
// visit, 0 for one at this very moment. What a patient chose online gives way to what the file
// has. What staff chose is corrected only when they said "new" and the patient has been there
// before.
test.each<[string, object, number | null, string]>([
  ["booked online, like everybody with a family's phone", { visitIntent: "follow_up" }, null, "new_patient"],
  ["booked online as new, with another phone", { visitIntent: "new_patient" }, YESTERDAY, "follow_up"],
  ["typed by staff as new", { channel: null, visitIntent: "new_patient" }, YESTERDAY, "follow_up"],
  ["new, and the dentist has written already", { visitIntent: "new_patient" }, 0, "new_patient"],
  ["a follow-up for staff", { channel: null, visitIntent: "follow_up" }, null, "follow_up"],
  ["another complaint for staff", { channel: null, visitIntent: "new_category" }, YESTERDAY, "new_category"],
])(
  "a booking that gets a file is for a first or a later visit, as the file has it: %s",
  async (_what, row, seenAfter, expected) => {
    const { platform, act } = await openForAhmed();
    const noor = putPatient(platform, { fullName: "Noor Hassan", fullNameAr: "" });
    // Compares with null because 0 is a real value here. The visit that the dentist has just
    // written belongs to today, and doesn't make the patient one who was there before.
    if (seenAfter !== null) {
      const visitDate = new Date(platform.clock.now() + seenAfter).toISOString();
      putVisit(platform, noor, { visitDate, visitType: "new_category" });
    }
    const book = (name: string) => putBooking(platform, { channel: "website", name, nameAr: "", ...row });
    // Visits have no type of their own for a new patient. A booking with the intent `new_patient`
    // therefore expects a visit of the type `new_category`.
    const visitType = expected === "follow_up" ? "follow_up" : "new_category";
    const found = await act(book("Noor Hassan"), "arrive");
    expect(found).toMatchObject({ reservation: { visitIntent: expected }, visit: { visitType } });

    // The same by the other way: this name fits no file, so staff choose one after the arrival.
    // The repeated `arrive` serves to read the booking and its visit together.
    const chosen = book("Somebody");
    await act(chosen, "arrive");
    await act(chosen, "link-chart", { patientId: noor });
    expect(await act(chosen, "arrive")).toMatchObject({
      reservation: { visitIntent: expected },
      visit: { visitType },
    });
  },
);

test("an empty visit that goes along into a child's own file becomes the first there", async () => {
  const { platform, ahmed, book, act } = await openForAhmed();
  putVisit(platform, ahmed, { visitDate: new Date(platform.clock.now() + YESTERDAY).toISOString() });
  // "Pain" replaces the usual note about the son, so the arrival takes the father's file at once.
  // With his visit of yesterday, this one begins as a follow-up.
  const id = await book({ note: "ألم" });
  expect((await act(id, "arrive")).visit).toMatchObject({ patientId: ahmed, visitType: "follow_up" });
  const { patient } = await act(id, "link-chart", { isNew: true, instead: ahmed });
  // The visit has moved to a file without any others, so both its type and the intent of the
  // booking are worked out again.
  expect(await act(id, "arrive")).toMatchObject({
    reservation: { visitIntent: "new_patient" },
    visit: { patientId: patient.id, visitType: "new_category" },
  });
});

test("staff are asked again when a visitor wrote about a daughter, nobody came, and they book it under her father's name", async () => {
  const { platform, ahmed, ask, act, read, reception, serviceId, fileOf } = await openForAhmed();
  const visitor = { name: "Noor", mobilePhone: "07701234567", note: "my daughter has a toothache" };
  const wish = { serviceId, teamId: null, dateKey: "2025-03-10", time: "10:00" };
  const missed = (await ask("POST", "/api/site/booking", { ...wish, ...visitor })).body.id;
  platform.clock.advance(24 * HOUR);
  await act(missed, "no-show");
  // The note tells of a daughter, but "Noor" isn't the name on her father's file, so there is
  // nothing to ask yet. The question comes up only when staff book again under his name.
  expect(await read(missed)).toMatchObject({ status: "no_show", patientId: null, perhapsOf: null });
  const { body } = await reception("POST", "/api/staff/reservations", {
    ...{ name: "Ahmed Hassan", mobilePhone: "07701234567", sex: "male", visitIntent: "follow_up" },
    ...{ slotStart: "2025-03-12T08:00:00.000Z", slotMinutes: 30, rebookedFromId: missed },
  });
  expect(body).toMatchObject({ patientId: null, perhapsOf: ahmed });
  expect((await act(body.id, "arrive")).patient).toBeNull();
  expect(await fileOf(ahmed)).toEqual(NEVER_CAME);
});

// The last column is how many visits stay in Ahmed's file for each arrival. Null in the second
// means that a prescription is written instead of a change to the visit. `{}` changes nothing in
// the visit, but counts as true below and so brings no prescription.
test.each([
  ["nothing", {}, 0],
  ["a note", { notes: "Upper left" }, 1],
  ["a prescription", null, 1],
])(
  "when it was another person who came, %s that was written stays with the first, and the rest is the other's",
  async (_what, written, left) => {
    const { platform, ahmed, act, change, fileOf } = await openForAhmed();
    const huda = putPatient(platform, { fullName: "Huda Ali", fullNameAr: "" });
    const arrive = async () => {
      const id = putBooking(platform, { patientId: ahmed, name: "Ahmed Hassan", nameAr: "" });
      const { visit } = await act(id, "arrive");
      if (written) platform.store.update("visits", visit.id, written);
      else {
        platform.store.insert("regimens", {
          ...{ id, clinicId: clinics.nakhla.id, patientId: ahmed, drugName: "Ibuprofen" },
          ...{ createdAt: platform.clock.iso(), updatedAt: platform.clock.iso() },
        });
      }
      return id;
    };
    const staysIn = left ? ahmed : undefined;
    const known = await arrive();
    const changed = await change(known, { name: "Huda Ali", isSamePatient: false });
    expect([changed.patientId, changed.visitStaysIn]).toEqual([huda, staysIn]);
    // An empty visit is archived and its id is in the answer. One with something written stays
    // where it is, and then there is no such id.
    expect(changed.archivedVisitId === undefined).toBe(left > 0);
    // The visit may stay with Ahmed for what is written in it, but the arrival no longer counts as
    // his. Huda has a visit of her own.
    expect([await fileOf(ahmed), await fileOf(huda)]).toEqual([[left, false], CAME_ONCE]);

    const unknown = await arrive();
    const another = { name: "Mazin", isSamePatient: false, clientRef: "c1" };
    // The first answer is lost.
    for (const _again of [1, 2]) {
      const { patientId, status, visitStaysIn, refusedPatientId } = await change(unknown, another);
      // Nobody named Mazin has a file, so the booking stays arrived without one. The second
      // request has the same `clientRef` and must get the same answer without leaving another
      // visit behind.
      expect([patientId, status, visitStaysIn, refusedPatientId]).toEqual([null, "arrived", staysIn, ahmed]);
    }
    // One visit from each of the two arrivals, if anything was written: 2 × 1 = 2, otherwise 0.
    // The repeated request adds none.
    expect(await fileOf(ahmed)).toEqual([2 * left, false]);
    const { patient } = await act(unknown, "link-chart", { isNew: true });
    expect([patient.fullName, await fileOf(patient.id)]).toEqual(["Mazin", CAME_ONCE]);
  },
);

test("a file that the platform found by itself says how old its patient is, and a namesake refuses it for good", async () => {
  const { platform, reception, act, change, read } = await openForAhmed();
  const createdAt = "2019-05-01T08:00:00.000Z";
  // `phoneKey` is the international form of the 07705550000 that staff type below. Name and number
  // therefore both fit, though the patient may well be a grandson.
  const file = { fullName: "علي حسين", fullNameAr: "", phoneKey: "9647705550000", createdAt };
  const grandfather = putPatient(platform, { ...file, age: 74 });
  const wish = { name: "علي حسين", mobilePhone: "07705550000", sex: "male", visitIntent: "new_patient" };
  const book = async (more = {}) => {
    const slot = { slotStart: platform.clock.iso(), slotMinutes: 30 };
    return (await reception("POST", "/api/staff/reservations", { ...wish, ...slot, ...more })).body;
  };
  putVisit(platform, grandfather, { visitDate: createdAt });
  // The age, and since when the file exists, let staff notice that it may be the wrong one. His
  // visit of 2019 turns the intent from `new_patient` into `follow_up`.
  const found = {
    ...{ patientId: grandfather, foundFileAge: 74, foundFileSince: createdAt },
    visitIntent: "follow_up",
  };
  const notFound = { foundFileAge: null, foundFileSince: null };
  const booking = await book();
  expect(booking).toMatchObject(found);
  // Here staff have seen whose file it is, and what they chose stays.
  expect(await book({ patientId: grandfather })).toMatchObject({
    ...{ patientId: grandfather, visitIntent: "new_patient", ...notFound },
  });

  const refusal = { name: "علي حسين", isSamePatient: false };
  expect(await change(booking.id, refusal)).toMatchObject({ patientId: null, ...notFound });
  // The same number written with spaces, a shorter name and then the full name again: each of
  // these could start a new look-up, and none may bring back the refused file.
  for (const correction of [{ mobilePhone: "0770 555 0000" }, { name: "علي" }, { name: "علي حسين" }]) {
    expect((await change(booking.id, correction)).patientId).toBeNull();
  }
  expect((await act(booking.id, "arrive")).patient).toBeNull();
  // The refusal holds for what the platform finds by itself. Staff can still choose this very
  // file, and as it is their choice, no age is shown with it.
  await act(booking.id, "link-chart", { patientId: grandfather });
  expect(await read(booking.id)).toMatchObject({ patientId: grandfather, ...notFound });

  // A colleague has recorded the arrival a moment before.
  const arrived = await book();
  // After the arrival the age is no longer given, but the file can still be refused, as the next
  // step does.
  expect((await act(arrived.id, "arrive")).reservation).toMatchObject({
    patientId: grandfather,
    ...notFound,
  });
  expect((await change(arrived.id, refusal)).patientId).toBeNull();
  // Missed, and booked again.
  const missed = await book();
  // The contact route takes the same refusal as a change of the booking. It is journaled as
  // `booking.edit`, since it says more than a corrected name would.
  await act(missed.id, "contact", refusal);
  expect(platform.store.get("select action, entityId from activity order by rowid desc")).toEqual({
    ...{ action: "booking.edit", entityId: missed.id },
  });
  await act(missed.id, "no-show");
  // The new booking has the same name and number, which would find the grandfather again. The
  // refusal comes along from the missed one and prevents it.
  expect((await book({ rebookedFromId: missed.id })).patientId).toBeNull();
});
