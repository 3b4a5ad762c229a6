// Which reads are kept on the device, and under which key. The changes that waiting writes make to the copies use
// the same keys.

/** The oldest copy that a screen is shown while a fresh one is on its way. */
export const SWR_MAX_AGE_MS = 86_400_000;

/** Reads beside the data source have groups of their own. */
export const INVOICES_GROUP = "patientInvoices";
export const BILLING_ITEMS_GROUP = "billingItems";

/** Begins the id of a record that was made on this device and has not reached the server. */
export const PENDING_PREFIX = "pending:";

type KeyRule = (...args: unknown[]) => string;

const text = (value: unknown) => (typeof value === "string" ? value : "");
const alone = (names: string[]) => names.map((name): [string, KeyRule] => [name, () => name]);
const byId = (names: string[]) =>
  names.map((name): [string, KeyRule] => [name, (id) => `${name}|${text(id)}`]);

/** The group of a cached read is its method's name. */
export const READ_POLICY: Readonly<Record<string, KeyRule | undefined>> = Object.fromEntries<KeyRule>([
  ...alone([
    "getSession",
    "getStaff",
    "getHighlights",
    "countRequestedReservations",
    "getNotifications",
    "getAllAnnotations",
    "getAllPatientQueries",
    "getComms",
    "getToothNumbering",
    "listSectionLabels",
    "getStorageUsage",
  ]),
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
  ["listPatients", listPatientsKey],
  ["listReservations", listReservationsKey],
  ["listInventoryUsage", (status) => `listInventoryUsage|${text(status) || "pending"}`],
  ["listInventoryItems", (includeArchived) => `listInventoryItems|${includeArchived ? 1 : 0}`],
]);

export const invoicesKey = (patientId: string) => `${INVOICES_GROUP}|${patientId}`;

export const isPendingId = (id: unknown): boolean => typeof id === "string" && id.startsWith(PENDING_PREFIX);

function listPatientsKey(query: unknown, options: unknown): string {
  const { filterId, sectionKey, from, to } = (options ?? {}) as Record<string, unknown>;
  const narrowed = [filterId, sectionKey, from, to].map(text);
  const suffix = narrowed.some(Boolean) ? `|${narrowed.join("|")}` : "";
  return `listPatients|${text(query).trim()}${suffix}`;
}

/** What was typed to find the patients that lie under this key. Null where a filter has narrowed them. */
export const searchOfKey = (key: string): string | null => /^listPatients\|([^|]*)$/.exec(key)?.[1] ?? null;

function listReservationsKey(range: unknown): string {
  const { from, to } = (range ?? {}) as Record<string, unknown>;
  return `listReservations|${text(from)}|${text(to)}`;
}
