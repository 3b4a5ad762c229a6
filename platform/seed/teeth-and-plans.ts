// The charted teeth and treatment plans of the demonstration's patients.
import type { ToothRecord } from "../../src/data/records/chart.ts";
import type { PlanStep } from "../../src/data/records/patients.ts";
import type { ClinicWriter } from "./clinic-writer.ts";
import { demoPatients, type PatientName } from "./patients.ts";
import { seats } from "./people.ts";

/**
 * What differs from one finding to the next. The times, the person and the history are added by
 * chart.
 */
type Finding = Pick<ToothRecord, "tooth" | "status" | "condition" | "procedureStatus" | "surfaces" | "note">;

/**
 * The note stands before the surfaces, so a finding with surfaces but nothing to say has to pass
 * an empty note first.
 */
const finding = (
  tooth: string,
  status: Finding["status"],
  condition: Finding["condition"],
  procedureStatus: Finding["procedureStatus"],
  note = "",
  surfaces: Finding["surfaces"] = [],
): Finding => ({ tooth, status, condition, procedureStatus, surfaces, note });

/** By days ago. A tooth with more than one entry keeps them as its history. */
const findings: Partial<Record<PatientName, Record<number, Finding[]>>> = {
  sara: {
    405: [
      finding("18", "watch", "impacted", null, "ننتظر نهاية التقويم"),
      finding("26", "ok", "restoration_existing", "existing_other", "", ["O"]),
      finding("36", "watch", "caries", null, "بداية تسوس", ["O"]),
    ],
    211: [finding("36", "ok", "restoration_existing", "completed_here", "", ["O"])],
  },
  ahmed: {
    394: [
      finding("36", "problem", "fracture", "planned", "كسر بالحدبة اللسانية", ["O", "L"]),
      finding("46", "problem", "missing", null, "قلع قديم"),
    ],
    387: [finding("36", "watch", "root_canal", "completed_here", "3 canals")],
    373: [finding("36", "ok", "crown", "completed_here", "Zirconia A3")],
    212: [finding("46", "watch", "missing", "planned", "جسر 45–47")],
    184: [
      finding("45", "ok", "crown", "completed_here", "دعامة الجسر"),
      finding("46", "ok", "missing", "completed_here", "جسر"),
      finding("47", "ok", "crown", "completed_here", "دعامة الجسر"),
    ],
  },
  fatima: {
    337: [finding("16", "problem", "caries", "planned", "قريب من العصب", ["M", "O", "D"])],
    330: [finding("16", "watch", "root_canal", "completed_here", "4 canals")],
    316: [finding("16", "ok", "crown", "completed_here")],
    64: [finding("26", "ok", "restoration_existing", "completed_here", "", ["O", "D"])],
  },
  mustafa: { 19: [finding("48", "problem", "impacted", "planned", "Mesio-angular")] },
  noor: {
    217: [
      finding("75", "problem", "caries", "planned", "واصل للعصب", ["O", "D"]),
      finding("84", "watch", "caries", null, "", ["O"]),
    ],
    204: [finding("75", "ok", "crown", "completed_here", "تاج معدني")],
    5: [finding("84", "problem", "caries", "planned", "كبر التسوس", ["M", "O"])],
  },
  ali: {
    258: [
      finding("31", "watch", "mobility", null, "Grade I"),
      finding("41", "watch", "mobility", null, "Grade I"),
    ],
  },
  hassan: {
    308: [finding("46", "problem", "missing", "planned")],
    294: [finding("46", "watch", "implant", "completed_here", "4.3 × 10 mm")],
    175: [finding("46", "ok", "implant", "completed_here", "التاج مركّب")],
  },
  muhannad: {
    93: [finding("13", "watch", "wear", null, "", ["I"]), finding("23", "watch", "wear", null, "", ["I"])],
  },
};

/**
 * The patient and the time of creation are added when the steps are stored.
 */
type Step = Pick<PlanStep, "stage" | "title" | "notes">;

const plans: Partial<Record<PatientName, Step[]>> = {
  sara: [
    { stage: "past", title: "تنظيم الأسنان وغلق الفراغات", notes: "١٤ شهراً" },
    { stage: "current", title: "اللمسات الأخيرة", notes: "باقي تعديل بسيط للقواطع العلوية" },
    { stage: "next", title: "رفع الجهاز وتركيب المثبّت", notes: "" },
  ],
  ahmed: [
    { stage: "past", title: "جسر 45–47", notes: "" },
    { stage: "current", title: "تنظيف ومتابعة كل ٦ أشهر", notes: "" },
  ],
  fatima: [{ stage: "current", title: "متابعة حساسية السن 26", notes: "معجون للحساسية لمدة شهر" }],
  mustafa: [
    { stage: "current", title: "قلع سن العقل 48", notes: "بعد ما خف الالتهاب" },
    { stage: "next", title: "رفع الخيوط بعد أسبوع", notes: "" },
  ],
  maryam: [
    { stage: "past", title: "برد الأسنان وقشور مؤقتة", notes: "" },
    { stage: "current", title: "تركيب القشور النهائية", notes: "اللون BL3" },
  ],
  noor: [{ stage: "next", title: "حشوة الضرس اللبني 84", notes: "مع الأم بالغرفة" }],
};

/**
 * Plays each patient's findings through from the oldest day to the latest in memory, and only then
 * stores one row for each tooth. The plans need no such replay, and their steps are added as they
 * stand.
 */
export function seedTeethAndPlans(writer: ClinicWriter): void {
  for (const [name, byDay] of Object.entries(findings)) {
    // A new map for each patient, because tooth numbers repeat between them: sara and ahmed both
    // have a 36, and a shared map would mix their histories.
    const teeth = new Map<string, ToothRecord>();
    // JavaScript lists whole-number keys in ascending order, however they are written above, which
    // would put the latest day first. Sorting by descending age gives ahmed 394, 387, 373, 212,
    // 184, so that his last finding is charted last and becomes the present state.
    const days = Object.entries(byDay).sort(([a], [b]) => Number(b) - Number(a));
    for (const [ago, found] of days) {
      // The keys arrive as text, hence Number, and the minus sign turns days ago into a day in the
      // past. Findings of one day share one time.
      for (const finding of found) chart(teeth, finding, writer.on(-Number(ago), "20:30"));
    }
    // Object.entries types its keys as plain strings. The cast holds because the type of findings
    // admits no other names.
    const patientId = demoPatients[name as PatientName].id;
    // Waits until all days are charted, so that a tooth with several findings is inserted once.
    // For sara this makes three rows, 18, 26 and 36, the last with two entries in its history.
    for (const tooth of teeth.values()) {
      writer.platform.store.insert("teeth", { ...tooth, patientId, clinicId: writer.clinicId });
    }
  }
  for (const [name, steps] of Object.entries(plans)) {
    const patientId = demoPatients[name as PatientName].id;
    // All steps get the same time, four days back at noon, so createdAt can't tell their order.
    // The stage does.
    for (const step of steps)
      writer.add("planSteps", { ...step, patientId, createdAt: writer.on(-4, "12:00") });
  }
}

/**
 * Replaces the tooth's record with the new finding and carries over only the history, to which the
 * finding is added as well. The last entry therefore always matches the present state. Tooth 36 of
 * ahmed ends as a crown with status "ok" and three entries: fracture, root canal, crown. Its
 * surfaces are empty by then, because those of the fracture are not carried over.
 */
function chart(teeth: Map<string, ToothRecord>, { surfaces, ...finding }: Finding, at: string): void {
  // Every finding counts as the owner's, whichever patient it belongs to.
  const by = seats.owner.id;
  // Leaves tooth out of the history entry, which already sits in that tooth's record. The surfaces
  // were taken out in the parameter list, so the history has none.
  const { tooth, ...entry } = finding;
  // The old record is read while the new one is being built, before set replaces it. A tooth
  // charted for the first time starts from an empty history.
  teeth.set(tooth, {
    ...finding,
    surfaces,
    updatedAt: at,
    recordedAt: at,
    updatedBy: by,
    history: [...(teeth.get(tooth)?.history ?? []), { at, by, ...entry }],
  });
}
