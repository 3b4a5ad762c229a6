// Which reads are kept on the device, and under which key. Waiting writes name the reads that show them by the same keys.
import type { PatientSelection } from "../api/clinic/patients.ts";
import type { ClinicData } from "../api/clinic-source.ts";
import type { Id } from "../records/session.ts";
import { isLongSpan } from "../tables/reservations-window.ts";

/** So many patients are read first. All of them take a slow line long. */
export const NEWEST_PATIENTS = 100;

/** The greatest age of a copy that a screen may show while the fresh value is on its way. */
export const SWR_MAX_AGE_MS = 86_400_000;

/** The groups of reads that are not methods of the data source. */
export const INVOICES_GROUP = "patientInvoices";
export const PRINT_HEADER_GROUP = "printHeader";

/** Its reads get the charges that wait from `reads/money-here.ts`. */
export const LEDGER_GROUP = "getMx";

/** Begins the id of a record that was made on this device and has not reached the server. */
export const PENDING_PREFIX = "pending:";

/** The keys of kept reads, by method. The method's name is also the group of its copies. */
type ReadPolicy = {
  readonly [Name in keyof ClinicData]?: (...args: Parameters<ClinicData[Name]>) => string;
};

const text = (value: unknown) => (typeof value === "string" ? value : "");

function rulesFor<Name extends keyof ClinicData, KeyRule>(names: Name[], ruleOf: (name: Name) => KeyRule) {
  return Object.fromEntries(names.map((name) => [name, ruleOf(name)])) as Record<Name, KeyRule>;
}

const alone = <Name extends keyof ClinicData>(names: Name[]) => rulesFor(names, (name) => () => name);

const byId = <Name extends keyof ClinicData>(names: Name[]) =>
  rulesFor(names, (name) => (id: Id) => `${name}|${text(id)}`);

const bookingsKey: ReadPolicy["listReservations"] = ({ from, to, patientId, status } = {}) =>
  ["listReservations", text(from), text(to), ...[patientId, status].filter(Boolean)].join("|");

/** The reads of one patient's file. */
export const PATIENT_READS = {
  ...byId([
    "getPatient",
    "getBaseline",
    "getVisits",
    "getPlanSteps",
    "getMedia",
    "getMx",
    "getAnnotations",
    "getPatientQueries",
    "getOpenQueryCount",
    "getAdvice",
    "getTeeth",
    "getRegimens",
  ]),
  listReservations: (patientId: Id) => bookingsKey({ patientId }),
};

export const READ_POLICY: ReadPolicy = {
  ...alone([
    "getSession",
    "getHighlights",
    "countRequestedReservations",
    "getNotifications",
    "getAllAnnotations",
    "getAllPatientQueries",
    "getComms",
    "getToothNumbering",
    "listSectionLabels",
    "getStorageUsage",
    "getPriceList",
  ]),
  ...PATIENT_READS,
  getStaff: (includeFormer) => (includeFormer ? "getStaff|1" : "getStaff"),
  getOlderComms: (before) => `getOlderComms|${text(before)}`,
  listPatients: listPatientsKey,
  listReservations: bookingsKey,
  listInventoryUsage: (status) => `listInventoryUsage|${text(status) || "pending"}`,
  listInventoryItems: (includeArchived) => `listInventoryItems|${includeArchived ? 1 : 0}`,
};

/** Those of the whole clinic, which grow for years. */
const LONG_LISTS = ["listPatients|", "getAllAnnotations", "getAllPatientQueries", "getComms"];

/** Whether the read with this key answers thousands of rows. */
export function isLongList(key: string): boolean {
  const [group, from = "", to = "", ...only] = key.split("|");
  const isBook = group === "listReservations" && only.length === 0;
  return LONG_LISTS.includes(key) || (isBook && isLongSpan({ from, to }));
}

/** What colleagues change while somebody has it on the screen. */
const CHANGING_ALL_DAY = [
  "getPatient",
  "getBaseline",
  "getVisits",
  "getPlanSteps",
  "getMx",
  "getAnnotations",
  "getAdvice",
  "getTeeth",
  "getRegimens",
  "listReservations",
  "getPriceList",
  INVOICES_GROUP,
];

/** Whether the read with this key is repeated as long as it is on the screen. */
export const changesAllDay = (key: string): boolean =>
  CHANGING_ALL_DAY.includes(key.split("|", 1)[0] ?? "") && !isLongList(key);

export const invoicesKey = (patientId: Id) => `${INVOICES_GROUP}|${patientId}`;

export const isPendingId = (id: unknown): boolean => typeof id === "string" && id.startsWith(PENDING_PREFIX);

/** The newest patients alone have a key of their own: they never stand for all who match. */
function listPatientsKey(query?: string, selection?: PatientSelection, limit?: number): string {
  const { filterId, sectionKey, from, to } = selection ?? {};
  const narrowed = [filterId, sectionKey, from, to].map(text);
  const suffix = limit || narrowed.some(Boolean) ? `|${narrowed.join("|")}` : "";
  return `listPatients|${text(query).trim()}${suffix}${limit ? `|${limit}` : ""}`;
}

/** The text that was searched for, in a key of `listPatients`. Null when a filter was set too. */
export const searchOfKey = (key: string): string | null =>
  /^listPatients\|([^|]*)(\|{5}\d+)?$/.exec(key)?.[1] ?? null;
