import type { ToothRecord } from "../../../records/chart.ts";
import type { Id } from "../../../records/session.ts";
import { changeOfPatient, readOfPatient } from "./copies.ts";
import type { WriteContext } from "./entry.ts";
import { listOf, text } from "./values.ts";

const HISTORY_MAX = 60;

type ToothFields = Partial<Pick<ToothRecord, "status" | "note" | "condition" | "procedureStatus">> & {
  surfaces?: ToothRecord["surfaces"] | null;
};
type PutArgs = [patientId: Id, tooth: string, fields?: ToothFields];
type ClearArgs = [patientId: Id, tooth: string];

export const putTooth = {
  refAt: 2,

  label: ([, tooth, fields]: PutArgs) => `Tooth · ${text(tooth)} · ${text(fields?.status)}`,

  async prepare([patientId, tooth, fields = {}]: PutArgs, { scope, session }: WriteContext) {
    const at = new Date().toISOString();
    const by = session?.clinician.id ?? null;
    const chart = (teeth: ToothRecord[]) =>
      chartTooth(
        teeth.find((record) => record.tooth === tooth),
        tooth,
        fields,
        at,
        by,
      );
    return {
      result: chart(listOf(await readOfPatient(scope, "getTeeth", patientId))),
      change: () =>
        changeOfPatient(scope, "getTeeth", patientId, (value) => {
          const teeth = listOf<ToothRecord>(value);
          const others = teeth.filter((record) => record.tooth !== tooth);
          return [...others, chart(teeth)].sort((a, b) => a.tooth.localeCompare(b.tooth));
        }),
    };
  },
};

export const clearTooth = {
  refAt: 2,
  isRemoval: true,

  label: ([, tooth]: ClearArgs) => `Tooth cleared · ${text(tooth)}`,

  async prepare([patientId, tooth]: ClearArgs, { scope }: WriteContext) {
    return {
      result: undefined,
      change: () =>
        changeOfPatient(scope, "getTeeth", patientId, (teeth) =>
          listOf<ToothRecord>(teeth).filter((record) => record.tooth !== tooth),
        ),
    };
  },
};

/** Null clears a field, an absent one keeps what was charted before. */
function chartTooth(
  before: ToothRecord | undefined,
  tooth: string,
  fields: ToothFields,
  at: string,
  by: Id | null,
): ToothRecord {
  const {
    condition = before?.condition ?? null,
    procedureStatus = before?.procedureStatus ?? null,
    surfaces = before?.surfaces,
  } = fields;
  const status = fields.status || before?.status || "watch";
  const note = text(fields.note === undefined ? before?.note : fields.note);
  const entry = { at, by, status, condition, procedureStatus, note };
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
    history: [...listOf<typeof entry>(before?.history), entry].slice(-HISTORY_MAX),
  };
}
