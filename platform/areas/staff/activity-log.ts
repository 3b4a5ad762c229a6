// The activity log as the owner reads it: filtered, a page at a time, and with what can be undone.
import type { ActivityEntry } from "../../../src/data/records/administration.ts";
import type { ActivityAction } from "../../../src/data/tables/activity-words.ts";
import { askedSpan } from "../../core/clinic-time.ts";
import { oneOf, optional, orNull, readFields, text, wholeNumber } from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import type { Call } from "../../core/route.ts";
import { entryRecords, undoEntry, withUndoable } from "./activity-undo.ts";
import { withPatients } from "./patients-of-entries.ts";
import { owner, type Staff, staffRoutes } from "./staff-access.ts";

export const activityLog: Area = {
  name: "activity-log",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/activity", listEntries, { may: owner, isLong: () => true });
    // This route has no rule of its own for who may call it; undoEntry itself refuses everybody
    // but the owner.
    staff.post("/api/staff/activity/:id/undo", undoEntry);
  },
};

/**
 * Takes what stands before the first dot, so "staff.specialty_change" gives "staff". As the areas
 * are a Record of these words, a new first word doesn't compile until it has an area.
 */
type FirstWord = ActivityAction extends `${infer Word}.${string}` ? Word : never;

/** The area of the clinic to which an action belongs, by its first word. An undo belongs to that of what it reverses. */
const areas: Record<FirstWord, string> = {
  site: "website",
  service: "website",
  workspace: "settings",
  stock: "settings",
  staff: "team",
  booking: "schedule",
  reservation: "schedule",
  room: "schedule",
  billing: "billing",
  charge: "billing",
  payment: "billing",
  price_list: "billing",
  patient: "patients",
  visit: "patients",
  export: "security",
  import: "security",
  probe: "security",
};

/**
 * Query values arrive as text, so the two numbers are converted before their range is checked.
 */
const filters = {
  actor: orNull(text()),
  section: orNull(oneOf(...Object.values(areas))),
  action: orNull(text()),
  limit: optional((value) => wholeNumber(1, 200)(Number(value)), 25),
  offset: optional((value) => wholeNumber(0)(Number(value)), 0),
};

function listEntries({ platform, who, query }: Call<Staff>): { rows: ActivityEntry[] } {
  const { clinicId } = who;
  // An empty filter is no filter.
  const given = Object.fromEntries([...query].filter(([, value]) => value !== ""));
  // The section is kept apart because it becomes SQL text instead of a bound value; the filter has
  // limited it to the names of the areas.
  const { section, ...asked } = readFields(given, filters);
  const [first, end] = askedSpan(platform, clinicId, query);
  // The span includes its start and excludes its end. Entries of the same moment are ordered by
  // rowid, so that pages have a fixed order.
  const entries = entryRecords.list(
    platform,
    `where clinicId = :clinicId and at >= :first and at < :end
       and (:actor is null or actorId = :actor) and (:action is null or action = :action)
       ${section ? `and (${isIn(section)})` : ""}
     order by at desc, rowid desc limit :limit offset :offset`,
    { ...asked, clinicId, first, end },
  );
  return { rows: withPatients(platform, clinicId, withUndoable(platform, clinicId, entries)) };
}

/**
 * For "team" this gives action glob 'staff.*' or action glob 'undo.staff.*'. The caller needs its
 * brackets, since or binds more loosely than the and before it. In glob the underscore of
 * price_list is an ordinary character, which it wouldn't be in like.
 */
const isIn = (section: string): string =>
  Object.entries(areas)
    .filter(([, area]) => area === section)
    .flatMap(([word]) => [`action glob '${word}.*'`, `action glob 'undo.${word}.*'`])
    .join(" or ");
