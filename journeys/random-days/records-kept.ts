// Looks into the clinic's own records, past the app: how many are there, and what stands in one.
import { startPortalSession } from "../../platform/areas/portal/patient-access.ts";
import type { Clinic, Person } from "../clinic.ts";
import type { Effect } from "./judge.ts";
import type { BookingHere, PatientHere } from "./world.ts";

// biome-ignore lint/suspicious/noExplicitAny: records of many kinds
type Row = any;

/** Where the API lists them. {id} is the patient's. */
const LISTS = {
  notes: ["/patients/{id}/annotations", (answer: Row): Row[] => answer],
  payments: [
    "/patients/{id}/invoices",
    ({ invoices }) => invoices.flatMap((invoice: Row) => invoice.payments),
  ],
  treatments: [
    "/patients/{id}/mx",
    (visits) => Object.values<Row>(visits).flatMap(({ procedures }) => procedures),
  ],
  histories: ["/patients/{id}/baseline", (answer) => [answer]],
  allergies: [
    "/patients/{id}/baseline",
    ({ drugAllergy }) => drugAllergy.split("\n").map((line: string) => ({ line })),
  ],
  visits: ["/patients/{id}/visits", (answer) => answer],
  teeth: ["/patients/{id}/teeth", ({ teeth }) => teeth],
  drugs: ["/regimens?patientId={id}", (answer) => answer],
  advice: ["/advice?patientId={id}", (answer) => answer],
  answers: ["/patients/{id}/queries", ({ items }) => items],
  messages: ["/comms", (answer) => answer],
  bookings: [
    "/reservations",
    (answer) => answer.map((row: Row) => ({ ...row, isReviewed: row.confirmedAt ? "yes" : "" })),
  ],
  arrivals: [
    `select reservations.id, reservations.name || coalesce(' came on ' || date(arrivedAt, '+3 hours'), '')
       || coalesce(', has the file ' || reservations.patientId, '') || coalesce(', a visit in ' || visits.patientId, '') as state
     from reservations left join visits on visits.id = arrivalVisitId`,
    (answer) => answer,
  ],
  stock: ["/inventory", ({ items }) => items],
  uses: ["/inventory/usage?status=all", ({ events }) => events],
  // On whatever day a device with a wrong clock has put them.
  schedule: ["select * from scheduleEntries", (answer) => answer],
  patients: ["/patients", (answer) => answer],
  seats: ["/seats", ({ roster }) => roster],
  files: ["/patients/{id}/media", (answer) => answer],
  marks: ["/media/{photo}/annotations", (answer) => answer.map(({ shape }: Row) => shape)],
  series: [
    "/patients/{id}/patient-view",
    ({ sections }) =>
      sections.gallery
        .filter(({ albumId }: Row) => albumId !== "media")
        .map((image: Row, place: number) => ({ ...image, place: String(place) })),
  ],
  // What the patient gets.
  "an advice": ["/api/portal/advice", asSeen],
  "a photo": ["/api/portal/albums/media/images", asSeen],
} satisfies Record<string, [path: string, rows: (answer: Row) => Row[]]>;

type Kind = keyof typeof LISTS;

function asSeen(answer: Row[]): Row[] {
  return answer.map(({ id }) => ({ id, isSeen: "yes" }));
}

async function read(clinic: Clinic, who: Person, kind: Kind, patient?: PatientHere): Promise<Row[]> {
  const [path, rows] = LISTS[kind];
  if (path.startsWith("/api/portal/")) {
    // Each time anew, because a corrected phone number ends the patient's sessions.
    const cookie = startPortalSession(
      clinic.platform,
      new URL(clinic.url),
      new Headers(),
      patient?.account ?? "",
    );
    const answer = await fetch(clinic.url + path, { headers: { cookie } });
    return rows(await answer.json());
  }
  if (path.startsWith("select ")) return rows(clinic.platform.store.all(path));
  const id = path.includes("{id}") && patient ? await serverIdOf(clinic, who, patient) : "";
  if (id === undefined) return [];
  const filled = path.replace("{id}", id).replace("{photo}", patient?.photos[0] ?? "");
  return rows(await clinic.ask(who, "GET", filled));
}

/** The device may have made the id of a patient who was added today. */
async function serverIdOf(
  clinic: Clinic,
  who: Person,
  { id, name, isNew }: PatientHere,
): Promise<string | undefined> {
  if (!isNew) return id;
  return (await read(clinic, who, "patients")).find(({ fullName }) => fullName === name)?.id;
}

const ofPatient = (kind: Kind, patient?: PatientHere) =>
  patient && LISTS[kind][0].includes("{id}") ? ` of ${patient.name}` : "";

type Whose = { person: Person; patient?: PatientHere };

/** One more record with these fields, or one fewer. */
export function changesCount(
  kind: Kind,
  { person, patient }: Whose,
  fields: Record<string, unknown>,
  adds: 1 | -1 = 1,
): Effect {
  const isLike = (row: Row) => Object.entries(fields).every(([name, value]) => row[name] === value);
  return {
    what: `${kind} ${JSON.stringify(fields)}${ofPatient(kind, patient)}`,
    look: async (clinic) => (await read(clinic, person, kind, patient)).filter(isLike).length,
    adds,
  };
}

/** A new value in the record whose field `key` has the value `id`. */
export function changesValue(
  kind: Kind,
  { person, patient }: Whose,
  [key, id]: [key: string, id: string],
  [field, sets]: [field: string, value: string],
): Effect {
  return {
    what: `${field} of ${kind} ${id}${ofPatient(kind, patient)}`,
    async look(clinic) {
      const row = (await read(clinic, person, kind, patient)).find((each) => each[key] === id);
      // Below it may stand an older text that the page hadn't shown yet.
      return String(row?.[field] ?? "").split("\n")[0] ?? "";
    },
    sets,
  };
}

/** What the clinic knows of a booking whose patient has come, or not yet: the day, the file, and in whose the visit is. */
export function changesArrival(
  at: Whose,
  { id, name, arrivedOn }: BookingHere,
  file: string | undefined,
): Effect {
  const came = arrivedOn ? ` came on ${arrivedOn}` : "";
  const inFile = file ? `, has the file ${file}${arrivedOn ? `, a visit in ${file}` : ""}` : "";
  return changesValue("arrivals", at, ["id", id], ["state", name + came + inFile]);
}
