/*
 * Checks who gets a push for what happens in a clinic, and how much of it a phone shows. The
 * fixture signs in staff and two patients and registers three phones for each, one per detail
 * level, under tokens such as `sara brief`. Tests act over HTTP, read the outbox and take the
 * person and the level back out of the token. The first tests cover recipients and shown text, the
 * later ones when a device stops getting pushes, such as after a sign-out, a long absence or a
 * change of hands.
 */
import { expect, test } from "vitest";
import { type Ask, openClinic, type Person } from "../../clinic-fixture.ts";
import { putBooking, putPatient } from "../../records-fixture.ts";
import { seats } from "../../seed/people.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";
import { putPhone, sentPushes } from "./devices-fixture.ts";

const DAY = 24 * 60 * 60_000;
const staff = ["owner", "dentist", "secure", "reception", "secondOwner"] as const;
const levels = ["full", "brief", "private"] as const;

/** Everybody is signed in on three phones, each of which shows a different part of an alert. */
async function openWithPhones() {
  const clinic = openClinic();
  const { platform } = clinic;
  const patientId = putPortalPatient(platform);
  // Noor has a number of her own, so Sara's messages need no line that says whom they are for.
  // None of the events below should reach Noor.
  putPortalPatient(platform, { username: "noor1", mobilePhone: "07705550000", phoneKey: "9647705550000" });
  const people: Record<string, Ask> = {
    sara: await signIn(clinic),
    noor: await signIn(clinic, "noor1", "07705550000"),
  };
  for (const person of staff) people[person] = clinic.as(person);
  for (const [name, ask] of Object.entries(people)) {
    const surface = name in seats ? "staff" : "portal";
    // The name comes first and the level last, with one space between. Tests split and match
    // tokens on that.
    for (const level of levels) await putPhone(ask, surface, `${name} ${level}`, level);
  }
  const person = (name: string) => people[name] as Ask;
  return { ...clinic, patientId, person };
}
type Clinic = Awaited<ReturnType<typeof openWithPhones>>;

/**
 * Each call puts another booking into the store and returns its path, so an event calls it once.
 * Fields in `row` come last and win, such as a status of `requested`.
 */
const bookingOf = ({ platform, patientId }: Clinic, row = {}) =>
  `/api/staff/reservations/${putBooking(platform, {
    ...{ patientId, channel: "website", slotStart: "2025-03-10T08:00:00.000Z", dayKey: "2025-03-10" },
    ...row,
  })}`;

/**
 * Free text in the events is this one string, so a single search finds it on a phone that
 * shouldn't show it.
 */
const typed = "Typed by somebody";

/**
 * Each expected push is written as person, kind and link, without the level, since the same is
 * expected at all three levels.
 */
const events: [
  event: string,
  act: (clinic: Clinic) => Promise<{ status: number }>,
  pushes: (clinic: Clinic) => string[],
][] = [
  [
    "the desk notes an arrival",
    (clinic) => clinic.person("reception")("POST", `${bookingOf(clinic)}/arrive`),
    ({ platform }) => {
      // The booking was made while the event ran, so its id has to be read from the store, where
      // it is the only one.
      const booking = platform.store.get<{ id: string }>("select id from reservations");
      // Sara was booked for tomorrow.
      const url = `/app/reservations?date=2025-03-09&res=${booking?.id}`;
      return [`owner arrived ${url}`, `dentist arrived ${url}`];
    },
  ],
  [
    "a dentist leaves a note for reception",
    ({ person, patientId }) =>
      person("dentist")("POST", `/api/staff/patients/${patientId}/annotations`, {
        body: typed,
        forReception: true,
      }),
    ({ patientId }) => [`reception note /app/profiles/${patientId}?section=notes`],
  ],
  [
    "the owner writes to all dentists",
    ({ person }) => person("owner")("POST", "/api/staff/comms", { audience: "all_doctors", body: typed }),
    () => ["dentist", "secure"].map((name) => `${name} chat /app/chats?thread=all`),
  ],
  [
    "a colleague writes to one other about a patient",
    ({ person, patientId }) =>
      person("reception")("POST", "/api/staff/comms", { toId: seats.dentist.id, body: typed, patientId }),
    () => [`dentist chat /app/chats?thread=team:${seats.reception.id}`],
  ],
  [
    "a patient asks",
    ({ person }) => person("sara")("POST", "/api/portal/queries", { body: typed }),
    ({ patientId }) =>
      ["owner", "dentist", "secure"].map((name) => `${name} patient_message /app/chats?patient=${patientId}`),
  ],
  [
    "a dentist answers",
    ({ person, patientId }) =>
      person("dentist")("POST", `/api/staff/patients/${patientId}/queries/answer`, { body: typed }),
    () => ["sara chat_reply /portal"],
  ],
  [
    "the desk writes to a patient",
    ({ person, patientId }) =>
      person("reception")("POST", "/api/staff/notify-patients", {
        ...{ kind: "urgent", body: typed, bodyAr: typed },
        patientIds: [patientId],
      }),
    () => ["sara clinic_message /portal"],
  ],
  [
    "a request is approved",
    (clinic) => clinic.person("reception")("POST", `${bookingOf(clinic, { status: "requested" })}/approve`),
    () => ["sara booking_approved /portal"],
  ],
  [
    "a request is declined",
    (clinic) =>
      clinic.person("reception")("POST", `${bookingOf(clinic, { status: "requested" })}/decline`, {
        reason: typed,
      }),
    () => ["sara booking_declined /portal"],
  ],
  [
    "a dentist asks for a new password",
    ({ person }) => person("dentist")("POST", "/api/staff/password-requests", { newPassword: "Garden 1234" }),
    () => ["owner password /app/settings"],
  ],
];

test.each(events)("%s: who gets a push, and what shows on a locked screen", async (_event, act, expected) => {
  const clinic = await openWithPhones();
  expect((await act(clinic)).status).toBe(200);
  const pushes = sentPushes(clinic.platform);
  for (const level of levels) {
    // Detail decides what shows, not who hears, so each level is compared with the whole list.
    // Sorting makes the order of sending irrelevant.
    const ofLevel = pushes.filter(({ token }) => token.endsWith(` ${level}`));
    const seen = ofLevel.map(({ token, data }) => `${token.split(" ")[0]} ${data.kind} ${data.url}`);
    expect(seen.sort()).toEqual(expected(clinic).sort());
  }
  const names = Object.values(seats).flatMap((seat) => [seat.fullName, seat.fullNameAr]);
  const secrets = [typed, "Sara", "سارة", ...names];
  for (const { token, notification, data } of pushes) {
    const text = JSON.stringify([notification, data]);
    const told = secrets.filter((secret) => text.includes(secret));
    // The token is on both sides so that a failure names the phone. Full phones may show secrets,
    // but there the notification has to equal the copy in `data`.
    if (!token.endsWith(" full")) expect([token, told]).toEqual([token, []]);
    else expect(notification).toEqual({ title: data.title, body: data.body });
    expect(notification.title).toMatch(/\p{Script=Arabic}.* · [A-Z]/u);
  }
});

test("a phone shows sender and text only if its owner allows it", async () => {
  const { person, platform, patientId } = await openWithPhones();
  await person("sara")("POST", "/api/portal/queries", { body: "متى أجي؟" });
  // A later push to the same phone overwrites the earlier one under its token, so this gives the
  // latest for each.
  const texts = () => Object.fromEntries(sentPushes(platform).map((push) => [push.token, push.notification]));
  expect(texts()).toMatchObject({
    "dentist full": { title: "ردّ مراجع · Patient message", body: "سارة علي · متى أجي؟" },
    "dentist brief": { title: "ردّ مراجع · Patient message", body: "" },
    "dentist private": { title: "تافرين · Tavrin" },
  });
  await person("reception")("POST", "/api/staff/comms", { toId: seats.dentist.id, body: "لا تبدأ" });
  const { fullName, fullNameAr } = seats.reception;
  expect(texts()).toMatchObject({
    "dentist full": { title: `${fullNameAr} · ${fullName}`, body: "لا تبدأ" },
    "dentist brief": { title: "محادثة الفريق · Team chat", body: "" },
    "dentist private": { title: "تافرين · Tavrin" },
  });
  const text = { body: "Closed tomorrow.", bodyAr: "العيادة مغلقة باچر." };
  await person("reception")("POST", "/api/staff/notify-patients", {
    ...{ kind: "note", ...text },
    patientIds: [patientId],
  });
  expect(texts()["sara full"]?.body).toBe(`${text.bodyAr}\n${text.body}`);
  // Each emoji takes two UTF-16 units, 10,000 in all. The body is cut to 300 code points, the
  // sender's name included, and the spread below counts those. A cut at 300 units would leave far
  // fewer.
  await person("owner")("POST", "/api/staff/comms", { audience: "everyone", body: "😀".repeat(5000) });
  const body = texts()["reception full"]?.body ?? "";
  expect(body).toMatch(/^د. سرمد الخفاجي · 😀/u);
  expect([...body]).toHaveLength(300);
});

test("where a family has one phone, the clinic's notices and answers say for whom they are", async () => {
  const { person, platform, patientId } = await openWithPhones();
  // No number is given, so this patient gets the same default one as Sara. Two patients with one
  // number are enough for `toWhom` to put a name above the message.
  putPatient(platform, { fullName: "Mazin Ali" });
  // The empty Arabic text would leave a blank first line, which `tellPatient` trims.
  await person("reception")("POST", "/api/staff/notify-patients", {
    ...{ kind: "note", body: "Take it twice a day.", bodyAr: "" },
    patientIds: [patientId],
  });
  await person("dentist")("POST", `/api/staff/patients/${patientId}/queries/answer`, { body: "Once a day." });
  const full = sentPushes(platform).filter(({ token }) => token === "sara full");
  expect(full.map(({ notification }) => notification.body)).toEqual([
    "إلى سارة علي · To Sara Ali\nTake it twice a day.",
    "إلى سارة علي · To Sara Ali\nOnce a day.",
  ]);
});

test.each([
  [{ sound: false }, true],
  [{ popup: false }, true],
  [{ vibrate: false }, undefined],
])("under %j a push is silent: %j", async (prefs, silent) => {
  const { as, platform } = openClinic();
  const browser = { token: "browser", platform: "web", prefs };
  await as("dentist")("POST", "/api/staff/push/register", browser);
  await as("owner")("POST", "/api/staff/comms", { audience: "all_doctors", body: "Hello" });
  // The list of one also proves that the push was sent. Where it isn't silent, the field is
  // absent, not false.
  expect(sentPushes(platform).map(({ data }) => data.silent)).toEqual([silent]);
});

const silences: [what: string, act: (clinic: Clinic) => unknown, silent: Person | "sara"][] = [
  [
    "a member who left the clinic",
    ({ platform }) => platform.store.update("seats", seats.dentist.id, { archivedAt: platform.clock.iso() }),
    "dentist",
  ],
  [
    "a member who signed out everywhere",
    async ({ ask, session }) => {
      const authorization = `Bearer ${session("dentist").access_token}`;
      const headers = { authorization, "x-client-key": "tavrin-local" };
      expect((await ask("POST", "/hosted-auth/sign-out", { scope: "global" }, headers)).status).toBe(200);
    },
    "dentist",
  ],
  [
    "a phone that has yet to pass the second factor, which its owner has set up elsewhere",
    ({ platform }) =>
      platform.store.insert("hostedFactors", {
        id: "factor",
        userId: seats.dentist.userId,
        secret: "GEZDGNBVGY3TQOJQ",
        verified: true,
      }),
    "dentist",
  ],
  [
    "a patient whose account is suspended",
    ({ person, patientId }) =>
      person("reception")("PATCH", `/api/staff/patients/${patientId}/portal`, { status: "suspended" }),
    "sara",
  ],
  ["a patient who signed out", ({ person }) => person("sara")("POST", "/api/portal/logout"), "sara"],
  [
    "a patient who hasn't opened the portal for a year",
    ({ platform, tidyUp }) => {
      // The limit is 365 days, as the next test shows, so 366 is past it. Staff phones are still
      // expected to get pushes after that time.
      platform.clock.advance(366 * DAY);
      tidyUp();
    },
    "sara",
  ],
];

test.each(silences)("no more pushes to %s", async (_what, act, silent) => {
  const clinic = await openWithPhones();
  await act(clinic);
  const { as, patientId } = clinic;
  // The writer has to be someone who falls silent in none of the cases. As the sender, `secure`
  // gets no push, which is why the names below leave them out.
  await as("secure")("POST", "/api/staff/comms", { audience: "all_doctors", body: "Hello" });
  await as("secure")("POST", `/api/staff/patients/${patientId}/queries/answer`, { body: "Hello" });
  const heard = new Set(sentPushes(clinic.platform).map(({ token }) => token.split(" ")[0]));
  expect([...heard].sort()).toEqual(["dentist", "owner", "sara"].filter((name) => name !== silent));
});

test("a phone gets its patient's pushes for a year after they last opened the portal there", async () => {
  const { platform, person, as, patientId, tidyUp } = await openWithPhones();
  // Tidies up first, so that what has expired can be cleared, then counts only the pushes that
  // this answer adds.
  const answer = async () => {
    tidyUp();
    const before = sentPushes(platform).length;
    await as("dentist")("POST", `/api/staff/patients/${patientId}/queries/answer`, { body: "Hello" });
    return sentPushes(platform).length - before;
  };
  platform.clock.advance(20 * DAY);
  // Opening the portal on day 20 starts the year anew. Day 384 after the sign-in is thus just 364
  // days later, and the alerts still arrive.
  expect((await person("sara")("GET", "/api/portal/me")).status).toBe(200);
  platform.clock.advance(364 * DAY);
  expect(await answer()).toBe(levels.length);
  // The session ends before the pushes do. This refused visit doesn't count as opening the portal,
  // so one day later, at 365, they stop.
  expect((await person("sara")("GET", "/api/portal/me")).status).toBe(401);
  platform.clock.advance(DAY);
  expect(await answer()).toBe(0);
});

test.each([
  ["noor1", "07705550000", 0],
  ["sara1", "07701234567", levels.length],
])(
  "where %s (%s) signs in after Sara's session ran out, %i of Sara's alerts arrive",
  async (username, phone, heard) => {
    const { platform, person, as, patientId } = await openWithPhones();
    // Long enough for the session to end but well within the year, so the phones themselves
    // haven't expired yet.
    platform.clock.advance(40 * DAY);
    // The browser still has Sara's cookie.
    expect((await person("sara")("POST", "/api/portal/login", { username, phone })).status).toBe(200);
    await as("dentist")("POST", `/api/staff/patients/${patientId}/queries/answer`, { body: "Hello" });
    // Sara's three phones were registered from this one browser. A sign-in by Noor there cuts them
    // all off, while Sara's own keeps all three.
    expect(sentPushes(platform)).toHaveLength(heard);
  },
);

test("a device that another person has registered gets no more pushes for the first one, and a refused request sends none", async () => {
  const { person, platform } = await openWithPhones();
  // A token belongs to whoever registered it last. Reception isn't among the dentists, so the
  // message reaches five phones, two of the dentist's and three of `secure`, and not this one.
  await putPhone(person("reception"), "staff", "dentist full");
  const write = (fields: object) =>
    person("owner")("POST", "/api/staff/comms", { audience: "all_doctors", body: "Hello", ...fields });
  await write({});
  expect(sentPushes(platform).map(({ token }) => token)).not.toContain("dentist full");
  const sent = sentPushes(platform).length;
  // The outbox is compared with its length before the request, so a push sent ahead of the refusal
  // would show.
  expect((await write({ patientId: "unknown" })).status).toBe(404);
  expect(sentPushes(platform)).toHaveLength(sent);
});
