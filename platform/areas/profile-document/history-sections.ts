// The history sheet, the examinations and the tooth chart.
import type { ToothRecord } from "../../../src/data/records/chart.ts";
import { fmtDMY } from "../../../src/data/tables/dates.ts";
import { legacyChartingNotes } from "../../../src/data/tables/legacy-charting.ts";
import {
  type SectionInstance,
  sectionInstances,
  sectionOf,
  titleOf,
} from "../../../src/data/tables/section-instances.ts";
import {
  toothConditionLabel,
  toothLabel,
  toothProcedureLabel,
  toothSurfaceLabel,
} from "../../../src/data/tables/teeth.ts";
import { TOOTH_NUMBERINGS } from "../../../src/data/tables/tooth-numberings.ts";
import {
  BASELINE_FIELDS,
  BASELINE_GROUPS,
  type HistoryKey,
} from "../../../src/staff/staff-kit/history/baseline-fields.ts";
import { labelsOfClinic } from "../chart/section-labels.ts";
import { chartedTeeth, readNumbering } from "../chart/teeth.ts";
import { fieldsUnder, filled, type Part, type PatientFile } from "./parts.ts";

const COPY = {
  en: { tooth: "Tooth", finding: "Finding", note: "Note", recorded: "Recorded", and: ", " },
  ar: { tooth: "السن", finding: "الحالة", note: "الملاحظة", recorded: "التاريخ", and: "، " },
};

export function baseline(file: PatientFile): Part[] {
  const { sheet, lang, t } = file;
  // One key finds both the label and the value, so the sheet must use the same keys as
  // BASELINE_FIELDS.
  const field = (key: HistoryKey) => ({ name: BASELINE_FIELDS[key](t, lang).label, value: sheet[key] });
  // These two are not among the fields of BASELINE_GROUPS.clinic as read here, so they are put in
  // by hand at the start of the group "cc".
  const complaint = [
    { name: t.vd_chief, value: sheet.chiefComplaint },
    { name: t.vd_dur, value: sheet.duration },
  ];
  const history = BASELINE_GROUPS.clinic.flatMap(({ id, heading, fields }) =>
    fieldsUnder(heading(t), filled([...(id === "cc" ? complaint : []), ...fields.map(field)])),
  );
  // Whoever treats the patient next must not take silence for "no allergies".
  const isMissing = history.length > 0 && !sheet.drugAllergy?.trim();
  // An entry of nothing but spaces counts as missing too. If the history is wholly empty there is
  // no warning, since then nothing suggests that somebody had asked. It goes above the history,
  // where it is seen first.
  const warning: Part[] = isMissing ? [{ text: t.blAllergyAsk }] : [];
  return [
    ...warning,
    ...history,
    ...examinations(file, (section) => section === "exam"),
    ...toothChart(file),
  ];
}

/**
 * The exact complement of what baseline takes, so each section lands in one of the two and none in
 * both. A change to one condition needs the same change in the other.
 */
export const specialty = (file: PatientFile): Part[] => examinations(file, (section) => section !== "exam");

/** Those in which something is written. */
function examinations(file: PatientFile, isWanted: (section: string) => boolean): Part[] {
  const { call, patient, sheet, isAr, t } = file;
  const labels = labelsOfClinic(call.platform, call.who.clinicId);
  // Values lie under the instance and then under the field's key, so a section that was filled in
  // at several visits keeps its answers apart. A sheet without specialty, or without this
  // instance, gives undefined, and filled drops the field.
  const findings = ({ instId, def }: SectionInstance) =>
    filled(
      def.fields.map(({ key, labelAr, labelEn }) => ({
        name: isAr ? labelAr : labelEn,
        value: sheet.specialty?.[instId]?.[key],
      })),
    );
  // An empty hidden list means that no section is held back on that ground: what was once written
  // is printed.
  return sectionInstances({ patient, baseline: sheet, labels, hidden: [] })
    .filter(({ instId }) => isWanted(sectionOf(instId)))
    .flatMap((instance) => fieldsUnder(titleOf(instance, isAr, t.spVisitNo), findings(instance)));
}

function toothChart({ call, patient, sheet, lang, isAr, t, zone }: PatientFile): Part[] {
  const copy = COPY[lang];
  // The same system labels the teeth and names the numbering beside the heading. A tooth number
  // can't be read reliably without knowing which system it follows.
  const { system } = readNumbering(call);
  const teeth = chartedTeeth(call.platform, patient.id);
  const numbering = TOOTH_NUMBERINGS.find(({ id }) => id === system)?.[lang];
  const status = { ok: t.toothOk, watch: t.toothWatch, problem: t.toothProblem };
  // Status comes first, then condition, procedure and surfaces. Parts that aren't set are filtered
  // out before joining, so a tooth with a status and two surfaces gives three parts and no stray
  // comma.
  const finding = (tooth: ToothRecord) =>
    [
      status[tooth.status],
      tooth.condition && toothConditionLabel(tooth.condition, isAr),
      tooth.procedureStatus && toothProcedureLabel(tooth.procedureStatus, isAr),
      ...tooth.surfaces.map((surface) => toothSurfaceLabel(surface, isAr)),
    ]
      .filter(Boolean)
      .join(copy.and);
  const columns = [
    { name: copy.tooth, share: 10 },
    { name: copy.finding, share: 40 },
    { name: copy.note, share: 34 },
    { name: copy.recorded, share: 16 },
  ];
  const rows = teeth.map((tooth) => [
    toothLabel(tooth.tooth, system),
    finding(tooth),
    tooth.note,
    fmtDMY(tooth.recordedAt, zone),
  ]);
  // Older charting was kept as text within the specialty answers. It has its own heading and
  // doesn't depend on the rows above, so it is shown even if no tooth has been charted. A note
  // without a visit number counts as visit 1.
  const earlier = legacyChartingNotes(sheet.specialty);
  return [
    ...(rows.length > 0
      ? [{ heading: t.toothChartTitle, remark: numbering }, { table: { columns, rows } }]
      : []),
    ...fieldsUnder(
      t.toothLegacy,
      earlier.map(({ visitNo, text }) => ({ name: `${t.spVisitNo} ${visitNo ?? 1}`, value: text })),
    ),
  ];
}
