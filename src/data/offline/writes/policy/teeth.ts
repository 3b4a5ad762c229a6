/*
 * Charts and clears teeth in the kept `getTeeth` answers. A charted tooth is merged from its
 * record before and the fields given, and its history grows by one entry unless the same change is
 * there already. `changes` does this for the copies; `answer` looks the result up and charts from
 * nothing only when no copy has the tooth.
 */
import { isSame } from "../../../is-same.ts";
import type { ToothRecord } from "../../../records/chart.ts";
import type { Id } from "../../../records/session.ts";
import { asTaken, changedOfPatient, mayBeFrom } from "./copies.ts";
import type { Shown, WriteContext } from "./entry.ts";
import { listOf, text } from "./values.ts";

/**
 * The oldest entries go first: a 61st entry pushes out the first.
 */
const HISTORY_MAX = 60;

type ToothFields = Partial<Pick<ToothRecord, "status" | "note" | "condition" | "procedureStatus">> & {
  surfaces?: ToothRecord["surfaces"] | null;
};
type PutArgs = [patientId: Id, tooth: string, fields?: ToothFields];
type ClearArgs = [patientId: Id, tooth: string];

export const putTooth = {
  refAt: 2,

  label: ([, tooth, fields]: PutArgs) => `Tooth · ${text(tooth)} · ${text(fields?.status)}`,

  changes: ([patientId, tooth, fields]: PutArgs, context: WriteContext) => [
    changedOfPatient("getTeeth", patientId, (answer) => {
      // The tooth's old record is taken out before the new one goes in, so a tooth is listed once.
      // `chartTooth` still gets the old one, for its history and the fields left out.
      const teeth = listOf<ToothRecord>(answer);
      const others = teeth.filter((record) => record.tooth !== tooth);
      const charted = asTaken(chartTooth(findTooth(teeth, tooth), tooth, fields, context), context);
      return [...others, charted].sort((a, b) => a.tooth.localeCompare(b.tooth));
    }),
  ],

  async answer([patientId, tooth, fields]: PutArgs, context: WriteContext, shown: Shown) {
    // These teeth include this write already. Charting the found tooth again would be needless, so
    // it is returned as it is.
    const teeth = listOf<ToothRecord>(await shown.ofPatient("getTeeth", patientId));
    return findTooth(teeth, tooth) ?? chartTooth(undefined, tooth, fields, context);
  },
};

export const clearTooth = {
  refAt: 2,
  isRemoval: true,

  label: ([, tooth]: ClearArgs) => `Tooth cleared · ${text(tooth)}`,

  // Clearing removes the whole record, history included. Charting the tooth later starts a new
  // history.
  changes: ([patientId, tooth]: ClearArgs) => [
    changedOfPatient("getTeeth", patientId, (teeth) =>
      listOf<ToothRecord>(teeth).filter((record) => record.tooth !== tooth),
    ),
  ],

  answer: () => undefined,
};

const findTooth = (teeth: ToothRecord[], tooth: string) => teeth.find((record) => record.tooth === tooth);

/** Null clears a field, an absent one keeps what was charted before. */
function chartTooth(
  before: ToothRecord | undefined,
  tooth: string,
  fields: ToothFields | undefined,
  { session, at }: WriteContext,
): ToothRecord {
  const by = session?.clinician.id ?? null;
  // Defaults apply to undefined only, so a null passes through. Null surfaces become an empty list
  // further down.
  const {
    condition = before?.condition ?? null,
    procedureStatus = before?.procedureStatus ?? null,
    surfaces = before?.surfaces,
  } = fields ?? {};
  // Unlike the other fields, status can't be cleared: an empty one falls back to the status
  // before, then to "watch".
  const status = fields?.status || before?.status || "watch";
  // Tested for undefined, because null has to clear the note: `text` makes it an empty text.
  const note = text(fields?.note === undefined ? before?.note : fields.note);
  const entry = { at, by, status, condition, procedureStatus, note };
  const history = listOf<typeof entry>(before?.history);
  // The last entry is compared with its time replaced by this write's, so only the content has to
  // match; `mayBeFrom` then judges the two times. If both hold, the history stays as it is and the
  // change isn't listed twice.
  const last = history.at(-1);
  // The clinic may have the write already, when its answer was lost or is on its way.
  const isThere = last && isSame({ ...last, at }, entry) && mayBeFrom(last.at, at);
  return {
    tooth,
    status,
    condition,
    procedureStatus,
    surfaces: surfaces ?? [],
    note,
    updatedAt: at,
    recordedAt: at,
    updatedBy: by,
    history: isThere ? history : [...history, entry].slice(-HISTORY_MAX),
  };
}
