/*
 * Sends requests to the public site as visitors, patients and staff do, and checks what each
 * clinic shows and who may book. Most tests open a clinic of their own, put records straight into
 * its store and then ask over the routes, so that they see the same answers as a browser.
 * Addresses without a host go to the first clinic, while `dhifaf.example` leads to the second one
 * once a test has given it that host. The clock of the fixture stands at 9 March 2025, eleven in
 * the morning in Baghdad, and the dates and times below are reckoned from there.
 */
import { existsSync, readFileSync } from "node:fs";
import { PhotonImage } from "@silvia-odwyer/photon-node";
import { expect, onTestFinished, test } from "vitest";
import type { SlotDay } from "../../../src/data/records/portal.ts";
import { openClinic, origin } from "../../clinic-fixture.ts";
import { writeClinicValue } from "../../core/clinic-values.ts";
import { keepFile } from "../../core/uploads.ts";
import { uploadPicture } from "../../pictures-fixture.ts";
import { putBooking, putColleague, putPatient, putService, putVisit } from "../../records-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";

const clinicId = clinics.nakhla.id;

test("the host of the request says whose brand, services and team are shown", async () => {
  const { platform, ask } = openClinic();
  expect((await ask("GET", "/api/site/brand")).body).toEqual({
    nameAr: clinics.nakhla.nameAr,
    nameEn: clinics.nakhla.name,
    initials: "N",
    palette: null,
    brandGrade: null,
    enDisabled: false,
    phone: "",
    timezone: "Asia/Baghdad",
  });
  const brandGrade = { seed: "#1a2b3c" };
  platform.store.insert("siteBrands", {
    clinicId: clinics.dhifaf.id,
    host: "dhifaf.example",
    palette: "plum",
    brandGrade,
    phone: "07800000000",
    enDisabled: true,
  });
  const dhifaf = await ask("GET", "http://dhifaf.example/api/site/brand");
  expect(dhifaf.body).toMatchObject({ initials: "D", palette: "plum", brandGrade, enDisabled: true });

  // Crown is stored first but has the higher `sortOrder`, so the expected list shows that this
  // order counts and not that of storing.
  const crown = putService(platform, { nameEn: "Crown", nameAr: "تاج", mins: 90, sortOrder: 2 });
  const checkUp = putService(platform);
  // One service is hidden from the site and one is archived. Neither may be listed.
  putService(platform, { siteVisible: false });
  putService(platform, { archived: true });
  expect((await ask("GET", "/api/site/services")).body).toEqual([
    { id: checkUp, nameAr: "فحص", nameEn: "Check-up", mins: 30 },
    { id: crown, nameAr: "تاج", nameEn: "Crown", mins: 90 },
  ]);
  // The services above belong to the first clinic and must not turn up at the address of the
  // second.
  expect((await ask("GET", "http://dhifaf.example/api/site/services")).body).toEqual([]);

  const names = { nameAr: "د. رند", nameEn: "Dr. Rand" };
  const dentist = putColleague(platform, { serviceIds: [crown] });
  // This colleague has a seat, which is archived below, and the next one has none. Both are still
  // shown, but can't be booked.
  const gone = putColleague(platform, { staffId: seats.secure.id, sortOrder: 2 });
  const nurse = putColleague(platform, { staffId: null, sortOrder: 3 });
  putColleague(platform, { published: false });
  platform.store.update("seats", seats.secure.id, { archivedAt: platform.clock.iso() });
  expect((await ask("GET", "/api/site/team")).body).toEqual({
    members: [
      { id: dentist, ...names, bookable: true, serviceIds: [crown] },
      { id: gone, ...names, bookable: false },
      { id: nurse, ...names, bookable: false },
    ],
    featured: [],
  });
});

// The session is asked before the host, so the second clinic's address shows the first clinic's
// brand until the patient signs out.
test("a patient who is signed in sees their own clinic at every address", async () => {
  const clinic = openClinic();
  clinic.platform.store.insert("siteBrands", { clinicId: clinics.dhifaf.id, host: "dhifaf.example" });
  putPortalPatient(clinic.platform);
  const patient = await signIn(clinic);
  const brand = "http://dhifaf.example/api/site/brand";
  expect((await patient("GET", brand)).body.nameEn).toBe(clinics.nakhla.name);
  // The same client has no session from here on, and the host decides again.
  await patient("POST", "/api/portal/logout");
  expect((await patient("GET", brand)).body.nameEn).toBe(clinics.dhifaf.name);
});

test("the portal is installed as an app of the clinic at this address", async () => {
  const { platform, ask } = openClinic();
  platform.store.insert("siteBrands", { clinicId: clinics.dhifaf.id, host: "dhifaf.example" });
  const { headers, body } = await ask("GET", "http://dhifaf.example/portal/manifest.webmanifest");
  expect(headers.get("content-type")).toBe("application/manifest+json");
  // The body is still text here, so the test parses it itself.
  const manifest = JSON.parse(body);
  expect(manifest).toMatchObject({ name: clinics.dhifaf.nameAr, start_url: "/portal", scope: "/portal" });
  // This clinic has chosen no logo, so the icons are the platform's and must exist as files in
  // `public`. Comparing pairs makes a failure name the file that is absent.
  for (const { src } of manifest.icons) {
    expect([src, existsSync(new URL(`../../../public${src}`, import.meta.url))]).toEqual([src, true]);
  }
});

test("an iPhone puts the sign of the clinic at this address on its home screen, on white, and the new one after a change", async () => {
  const clinic = openClinic();
  const { platform, as, fetch } = clinic;
  platform.store.insert("siteBrands", { clinicId: clinics.dhifaf.id, host: "dhifaf.example" });
  const ask = (start: string, headers = {}) =>
    fetch(new Request(`${start}/portal/touch-icon.png`, { headers }));
  // Without an icon of its own, the clinic sends the phone on to the platform's.
  const platforms = await ask("http://dhifaf.example");
  expect([platforms.status, platforms.headers.get("location")]).toEqual([302, "/apple-touch-icon.png"]);

  /** An icon of this colour, half of it clear. */
  const chooseIcon = async (colour: number[]) => {
    // Each pixel is four numbers: red, green, blue and opacity. In a row of 192, the first 96 are
    // clear and the rest have the colour, so the picture's first pixel is clear and its last one
    // coloured.
    const pixels = Array.from({ length: 192 * 192 }, (_, pixel) =>
      pixel % 192 < 96 ? [0, 0, 0, 0] : colour,
    );
    const icon = new PhotonImage(new Uint8Array(pixels.flat()), 192, 192).get_bytes();
    const id = await uploadPicture(clinic, Buffer.from(icon));
    // One picture serves as logo and as both icon sizes. The status is checked at each step, or a
    // refused change would show up only later as a wrong colour.
    for (const changes of [{ logoMediaId: id }, { iconMedia: { i192: id, i512: id } }]) {
      expect((await as("owner")("PATCH", "/api/staff/site-content/brand", changes)).status).toBe(200);
    }
  };
  let tag = "";
  for (const colour of [
    [10, 60, 90, 255],
    [90, 10, 60, 255],
  ]) {
    await chooseIcon(colour);
    // In the second round this sends the tag of the first icon. The answer must be 200 with the
    // new picture, as a 304 would leave the old one on the phone.
    const answer = await ask(origin, { "if-none-match": tag });
    // With "no-cache" a browser may keep the picture but has to ask each time whether it still
    // holds, which is what the tag is for.
    expect([answer.status, answer.headers.get("cache-control")]).toEqual([200, "no-cache"]);
    const shown = PhotonImage.new_from_byteslice(await answer.bytes());
    const pixels = shown.get_raw_pixels();
    expect([shown.get_width(), shown.get_height()]).toEqual([180, 180]);
    // The picture has shrunk from 192 to 180 pixels. Its clear corner has become opaque white,
    // while the opposite corner has kept the colour exactly.
    expect([[...pixels.slice(0, 4)], [...pixels.slice(-4)]]).toEqual([[255, 255, 255, 255], colour]);
    tag = answer.headers.get("etag") ?? "";
    expect((await ask(origin, { "if-none-match": tag })).status).toBe(304);
  }
});

test("the icon on a home screen is never somebody else's file, whatever the clinic's settings name", async () => {
  const clinic = openClinic();
  const { platform, fetch } = clinic;
  const sign = readFileSync(new URL("../../seed/files/smile-1.jpg", import.meta.url));
  const keep = (clinicId: string, purpose: string) =>
    keepFile(platform, { clinicId, purpose, contentType: "image/jpeg" }, sign);
  writeClinicValue(platform, clinicId, "logo", "logo");
  // Writes the setting straight into the clinic's values, past the staff's route. The icon's route
  // therefore has to judge by itself whether the file may be shown.
  const statusWith = async (i192: string) => {
    writeClinicValue(platform, clinicId, "appIcons", { logo: { i192, i512: i192 } });
    return (await fetch(new Request(`${origin}/portal/touch-icon.png`))).status;
  };
  // The clinic's own site picture is shown, so the refusals below come from the owner, the purpose
  // or the name and not from the picture, which is the same.
  expect(await statusWith(keep(clinicId, "site picture"))).toBe(200);
  const others = keep(clinics.dhifaf.id, "site picture");
  // In turn: another clinic's picture, a path that leads to it, a folder, and a file of this
  // clinic that was kept for another purpose. Each falls back on the platform's icon.
  for (const named of [others, `../files/${others}`, ".", keep(clinicId, "patient's file")]) {
    expect([named, await statusWith(named)]).toEqual([named, 302]);
  }
});

test("start times leave time for the visit, and say which are taken for one dentist or for all", async () => {
  const { platform, ask } = openClinic();
  // The clinic is open from ten to one on Sundays, and closed on Mondays.
  const days = { sun: { open: "10:00", close: "13:00" }, mon: null };
  writeClinicValue(platform, clinicId, "bookingHours", { days, slotMinutes: 30 });
  const dentist = putColleague(platform);
  const at = (time: string) => ({ slotStart: `2025-03-09T${time}:00.000Z` });
  // Nine o'clock UTC is twelve in Baghdad, three hours ahead.
  const booked = putBooking(platform, at("09:00"));
  const starts = async (query: string) => {
    const { body } = await ask("GET", `/api/site/slots?q=1&${query}`);
    return body.map(({ key, quarters }: SlotDay) => [
      key,
      ...quarters.map(({ t, taken }) => (taken ? `${t} taken` : t)),
    ]);
  };
  // It is eleven in Baghdad; the dentist's booking is at twelve.
  expect(await starts("dayOffset=0")).toEqual([["2025-03-09", "11:30", "12:00", "12:30"]]);
  // A visit of 45 minutes from 12:30 would end at 13:15, after closing time, so that start is left
  // out. The one from 12:00 ends at 12:45.
  expect(await starts("dayOffset=0&minutes=45")).toEqual([["2025-03-09", "11:30", "12:00"]]);
  // With this dentist, a visit from 11:30 would last until 12:15 and run into the booking at
  // twelve. Such starts are marked as taken, whereas those that don't fit the opening hours are
  // absent.
  expect(await starts(`dayOffset=0&minutes=45&team=${dentist}`)).toEqual([
    ["2025-03-09", "11:30 taken", "12:00 taken"],
  ]);
  // A booking that is being moved doesn't stand in its own way, so twelve is free again.
  expect(await starts(`dayOffset=0&team=${dentist}&exclude=${booked}`)).toEqual([
    ["2025-03-09", "11:30", "12:00", "12:30"],
  ]);
  // A booking that is moved stays with its dentist, who has another one by now.
  putBooking(platform, at("09:30"));
  expect(await starts(`dayOffset=0&exclude=${booked}`)).toEqual([
    ["2025-03-09", "11:30", "12:00", "12:30 taken"],
  ]);
  // A closed day gives an empty list, not a day without times.
  expect(await starts("dayOffset=1")).toEqual([]);
  // Seven days on is a Sunday again. Three hours fill it from opening to closing, which leaves one
  // start.
  expect(await starts("dayOffset=7&minutes=180")).toEqual([["2025-03-16", "10:00"]]);
  // An archive may bring any length.
  writeClinicValue(platform, clinicId, "bookingHours", { days, slotMinutes: 0.01 });
  // So small a step comes out as a quarter of an hour. A visit of 165 minutes from 10:15 ends at
  // 13:00 sharp and still fits, but one from 10:30 doesn't.
  expect(await starts("dayOffset=7&minutes=165")).toEqual([["2025-03-16", "10:00", "10:15"]]);

  // The offsets lie just outside the days 0 to 13, and the lengths just outside those allowed. The
  // letters are no number and no colleague.
  for (const wrong of ["dayOffset=14", "dayOffset=-1", "minutes=14", "minutes=481", "minutes=x", "team=x"]) {
    expect([wrong, (await ask("GET", `/api/site/slots?${wrong}`)).status]).toEqual([wrong, 400]);
  }
});

test("the fourteen days that a booking dialog asks for at once are all answered", async () => {
  const { ask } = openClinic({ rateLimits: true });
  // Three dialogs in a row make 42 requests, with the rate limits switched on. A refused one would
  // have no key and fail the comparison.
  for (let opened = 0; opened < 3; opened++) {
    const days = await Promise.all(
      Array.from({ length: 14 }, (_, day) => ask("GET", `/api/site/slots?dayOffset=${day}&q=1&minutes=15`)),
    );
    // Month 2 is March, so the keys run from 2025-03-09 to 2025-03-22. Reckoning in UTC keeps the
    // time zone of the machine from shifting a day.
    expect(days.map(({ body }) => body[0]?.key)).toEqual(
      days.map((_, day) => new Date(Date.UTC(2025, 2, 9 + day)).toISOString().slice(0, 10)),
    );
  }
});

test("a visitor can book without an account, and the booking is added to no patient's file", async () => {
  const { platform, ask, as } = openClinic({ rateLimits: true });
  const serviceId = putService(platform);
  // A patient with a visit is on file, so the `patientId` of null below isn't for want of
  // patients.
  putVisit(platform, putPatient(platform));
  const visitor = { name: "Sara", mobilePhone: "+9647701234567", serviceId, teamId: null };
  const book = (more: object) =>
    ask("POST", "/api/site/booking", { ...visitor, dateKey: "2025-03-10", time: "10:00", ...more });

  const { status, body } = await book({ clientRef: "v1" });
  expect([status, body]).toEqual([
    200,
    {
      id: expect.any(String),
      ref: expect.any(String),
      dateKey: "2025-03-10",
      time: "10:00",
      status: "booked",
    },
  ]);
  // The same `clientRef` once more, as after a lost answer, gives the first booking back and makes
  // no second one.
  expect((await book({ clientRef: "v1" })).body).toEqual(body);
  const found = await as("reception")("GET", `/api/staff/reservations?ref=${body.ref}`);
  expect(found.body).toMatchObject([
    { id: body.id, name: "Sara", patientId: null, visitIntent: "follow_up", channel: "website", note: null },
  ]);
  expect((await book({ mobilePhone: "call me" })).status).toBe(400);
  // A blank, two invisible characters, the Korean filler and the empty Braille pattern all look
  // like no name at all.
  for (const name of [" ", "\u200b\u200f", "\u3164", "\u2800"])
    expect((await book({ name })).status).toBe(400);
  // These four and the first booking make five from one number. The sixth is refused. Neither the
  // repeated request nor the invalid ones were counted, and another number can still book.
  for (const time of ["11:00", "12:00", "13:00", "14:00"]) expect((await book({ time })).status).toBe(200);
  expect((await book({ time: "15:00" })).status).toBe(429);
  expect((await book({ time: "15:00", mobilePhone: "07809999999" })).status).toBe(200);
});

test("no visitor's name or note can be drawn over the bookings of others, and Arabic marks stay", async () => {
  const { platform, ask, as } = openClinic();
  const marks = "\u0651\u064b";
  // The last letter gets 180 marks, which would tower over the lines above it. The vowel marks of
  // the name itself are ordinary writing.
  const name = `مُحَمَّد هـ${marks.repeat(90)}`;
  // Invisible characters keep no mark off the letter.
  const note = `أَلَمٌ شَدِيدٌ ❤️‍🩹 هـ${`\u2060${marks}`.repeat(90)}`;
  const visitor = { name, note, mobilePhone: "07701234567" };
  const wish = { serviceId: putService(platform), teamId: null, dateKey: "2025-03-10", time: "10:00" };
  const { ref } = (await ask("POST", "/api/site/booking", { ...wish, ...visitor })).body;
  const found = await as("reception")("GET", `/api/staff/reservations?ref=${ref}`);
  // Four of the marks are left in the name and in the note. The invisible character between the
  // pairs doesn't start the count again, and the emoji, which is joined by another one, stays
  // whole.
  expect(found.body).toMatchObject([
    { name: `مُحَمَّد هـ${marks}${marks}`, note: `أَلَمٌ شَدِيدٌ ❤️‍🩹 هـ\u2060${marks}\u2060${marks}` },
  ]);
});

test("pages of other sites can't book, those of the clinic's own can", async () => {
  const { platform, ask } = openClinic({ pageOrigins: ["https://app.example"] });
  platform.store.insert("siteBrands", { clinicId: clinics.dhifaf.id, host: "dhifaf.example" });
  const serviceId = putService(platform, { clinicId: clinics.dhifaf.id });
  const visitor = { name: "Sara", mobilePhone: "07701234567", serviceId, teamId: null };
  const book = async (time: string, headers = {}) => {
    const wish = { ...visitor, dateKey: "2025-03-10", time };
    return (await ask("POST", "http://dhifaf.example/api/site/booking", wish, headers)).status;
  };
  // The second host merely begins like the clinic's, so comparing beginnings would let it in.
  // Browsers send "null" for pages without an origin of their own.
  for (const origin of ["https://elsewhere.example", "https://dhifaf.example.elsewhere.example", "null"]) {
    expect([origin, await book("10:00", { origin })]).toEqual([origin, 403]);
  }
  expect(await book("10:00", { origin: "https://dhifaf.example" })).toBe(200);
  expect(await book("11:00", { origin: "https://app.example" })).toBe(200);
  // A request that names no origin is let through.
  expect(await book("12:00")).toBe(200);
  // The host of one clinic is that of another site for all others.
  const elsewhere = await ask("POST", "/api/site/booking", visitor, { origin: "https://dhifaf.example" });
  // This wish has no date or time. The answer is 403 and not 400, so the origin is checked before
  // the fields.
  expect(elsewhere.status).toBe(403);
});

test("visitors from one network can't fill the appointment book, and keep no patient from booking", async () => {
  const clinic = openClinic({ rateLimits: true, proxies: ["127.0.0.1"] });
  const { platform } = clinic;
  const serviceId = putService(platform);
  putPortalPatient(platform);
  const { url } = await clinic.listen();
  onTestFinished(clinic.close);
  const send = (path: string, from: string, body: object, cookie = "") =>
    fetch(url + path, {
      method: "POST",
      headers: { "x-forwarded-for": from, cookie },
      body: JSON.stringify({ serviceId, teamId: null, ...body }),
    });
  let count = 0;
  // Gives each booking a time and, unless told otherwise, a number of its own, so that only the
  // network's limit can stop it. Booking 13, for example, is for 2025-03-11 at 10:00, from
  // 07701000013.
  const book = (from: string, mobilePhone?: string) => {
    const number = count++;
    const time = `${9 + (number % 12)}`.padStart(2, "0");
    const when = { dateKey: `2025-03-${10 + Math.floor(number / 12)}`, time: `${time}:00` };
    return send("/api/site/booking", from, {
      name: "Sara",
      mobilePhone: mobilePhone ?? `0770${1_000_000 + number}`,
      ...when,
    });
  };

  const answers = [];
  for (let tries = 0; tries < 25; tries++) answers.push((await book("203.0.113.5")).status);
  // One network gets twenty bookings, and the next five are refused.
  expect(answers).toEqual([...Array(20).fill(200), ...Array(5).fill(429)]);
  // The proxy adds the last address and the sender may have made up those before it. Another one
  // in front therefore doesn't help.
  const refused = await book("192.0.2.1, 203.0.113.5");
  expect([refused.status, Number(refused.headers.get("retry-after")) > 0]).toEqual([429, true]);
  expect((await book("203.0.113.6")).status).toBe(200);

  // On a busy day the clinic has looked at some of them by now.
  const [first] = platform.store.all<{ id: string }>("select id from reservations order by rowid");
  // A booking that staff have dealt with no longer counts, which makes room for exactly one more.
  await clinic.as("reception")("PATCH", `/api/staff/reservations/${first?.id}`, { status: "canceled" });
  expect([(await book("203.0.113.5")).status, (await book("203.0.113.5")).status]).toEqual([200, 429]);

  const login = await send("/api/portal/login", "203.0.113.5", { username: "sara1", phone: "07701234567" });
  const cookie = login.headers.get("set-cookie")?.split(";")[0];
  const wish = { op: "create", dateKey: "2025-03-14", time: "10:00", note: "Pain" };
  // The network is full at this point, but a patient who is signed in can book from it all the
  // same.
  expect((await send("/api/portal/booking", "203.0.113.5", wish, cookie)).status).toBe(200);

  // People who type somebody else's number don't keep its owner from booking.
  const someones = "07801234567";
  for (let tries = 0; tries < 5; tries++) await book("198.51.100.1", someones);
  // The limit of five for a number holds within one network, so the owner gets through from
  // another.
  expect((await book("198.51.100.1", someones)).status).toBe(429);
  expect((await book("198.51.100.2", someones)).status).toBe(200);

  // The clock was ahead when all these were made.
  platform.clock.advance(-60 * 60_000);
  expect((await book("203.0.113.5")).status).toBe(200);
  // An hour back and 25 hours on make a full day since the first bookings, and they no longer
  // count.
  platform.clock.advance(25 * 60 * 60_000);
  expect((await book("203.0.113.5")).status).toBe(200);
});
