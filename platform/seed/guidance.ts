// Advice and prescriptions for the patients. The portal shows the shared ones.
import type { Advice, Regimen } from "../../src/data/records/chart.ts";
import type { ClinicWriter } from "./clinic-writer.ts";
import { demoPatients, type PatientName } from "./patients.ts";

/**
 * The part of an advice record that is written by hand below. seedGuidance supplies patientId and
 * sortOrder, and a card literal that names one of the four left-out fields doesn't compile.
 */
type Card = Omit<Advice, "id" | "patientId" | "sortOrder" | "archivedAt">;

/**
 * Keyed by patient name, so a misspelt name fails the type check, and a patient without advice is
 * simply left out. The cards of sara are of four different kinds. A second "routine" card for her
 * would get the same sortOrder as the first, because seedGuidance gives 1 to each card.
 */
const advice: Partial<Record<PatientName, Card[]>> = {
  sara: [
    {
      kind: "routine",
      title: "Brushing with braces",
      titleAr: "التفريش مع التقويم",
      body: "Brush after every meal, above and below the wire, and use the small brush between the brackets.",
      bodyAr: "فرّشي بعد كل أكل فوق السلك وتحته، واستعملي الفرشاة الصغيرة بين الحاصرات.",
      shareToPatient: true,
    },
    {
      kind: "warning",
      title: "If a bracket comes off",
      titleAr: "إذا انفكت حاصرة",
      body: "Keep it, put wax on the wire if it hurts, and call us.",
      bodyAr: "احتفظي بيها، وحطي شمع على السلك إذا يجرح، واتصلي بينا.",
      shareToPatient: true,
    },
    {
      kind: "condition",
      title: "Gums that bleed",
      titleAr: "نزف اللثة",
      body: "Some blood while brushing is no reason to stop: the gums heal when they are clean. Tell us if it lasts longer than a week.",
      bodyAr:
        "إذا نزفت اللثة وقت التفريش لا توقفين، تشفى من تكون نظيفة. خبّرينا إذا استمر النزف أكثر من أسبوع.",
      shareToPatient: true,
    },
    {
      kind: "treatment",
      title: "The retainer",
      titleAr: "المثبّت",
      body: "To be explained when the braces come off.",
      bodyAr: "نشرحه وقت رفع الجهاز.",
      shareToPatient: false,
    },
  ],
  ahmed: [
    {
      kind: "condition",
      title: "Cleaning under the bridge",
      titleAr: "التنظيف تحت الجسر",
      body: "Pass the thick floss under the bridge every evening.",
      bodyAr: "مرّر الخيط السميك تحت الجسر كل مساء.",
      shareToPatient: true,
    },
  ],
  fatima: [
    {
      kind: "routine",
      title: "Sensitive teeth",
      titleAr: "حساسية الأسنان",
      body: "A soft brush and a paste for sensitive teeth, morning and evening.",
      bodyAr: "فرشاة ناعمة ومعجون للحساسية، الصبح والمسا.",
      shareToPatient: true,
    },
  ],
  rusul: [
    {
      kind: "post_op",
      title: "After the extraction",
      titleAr: "بعد القلع",
      body: "No rinsing, no smoking and nothing hot for 24 hours. Soft food for three days.",
      bodyAr: "بدون مضمضة ولا تدخين ولا شي حار لمدة ٢٤ ساعة، وأكل طري ٣ أيام.",
      shareToPatient: true,
    },
  ],
};

/**
 * Just the drug name is required. That lets paracetamol go without a duration and chlorhexidine
 * without a strength, but the compiler won't point out a field that was forgotten.
 */
type Line = Partial<Regimen> & Pick<Regimen, "drugName">;

/**
 * Three patients share this object. Each entry in the list of prescriptions spreads it into a new
 * one, so the "completed" of fatima and mustafa doesn't reach rusul. Three capsules a day for 5
 * days make 15.
 */
const amoxicillin: Line = {
  drugName: "Amoxicillin",
  drugNameAr: "أموكسيسيلين",
  form: "capsule",
  strength: "500 mg",
  doseQty: "1",
  frequency: "TID",
  timing: "after_meals",
  route: "PO",
  duration: "5 days",
  instructions: "Finish the whole course.",
  instructionsAr: "كمّل الكورس كله حتى لو خف الألم.",
};

/**
 * With `prn` the frequency is an upper limit, not a schedule: at most one tablet every 8 hours,
 * when there is pain.
 */
const ibuprofen: Line = {
  drugName: "Ibuprofen",
  drugNameAr: "إيبوبروفين",
  form: "tablet",
  strength: "400 mg",
  doseQty: "1",
  frequency: "Q8H",
  prn: true,
  timing: "after_meals",
  route: "PO",
  duration: "3 days",
  indication: "Pain",
  indicationAr: "عند الألم",
};

/**
 * The strength stands in the drug name, so there is no `strength` here, and the dose is a volume.
 */
const chlorhexidine: Line = {
  drugName: "Chlorhexidine 0.12 %",
  drugNameAr: "غسول كلورهيكسيدين",
  form: "rinse",
  doseQty: "10 ml",
  frequency: "BID",
  timing: "bedtime",
  route: "oral_rinse",
  duration: "2 weeks",
  instructions: "Half an hour after brushing.",
  instructionsAr: "بعد التفريش بنص ساعة.",
};

/**
 * Taken when needed and without an end date. One tablet every 6 hours is at most four a day, 2 g
 * in all.
 */
const paracetamol: Line = {
  drugName: "Paracetamol",
  drugNameAr: "باراسيتامول",
  form: "tablet",
  strength: "500 mg",
  doseQty: "1",
  frequency: "Q6H",
  prn: true,
  route: "PO",
  indication: "Pain",
  indicationAr: "عند الألم",
};

/**
 * For ibrahim, whose history sheet records an allergy to penicillin. Amoxicillin is a penicillin,
 * so exchanging the two would contradict his sheet.
 */
const clindamycin: Line = {
  drugName: "Clindamycin",
  drugNameAr: "كليندامايسين",
  form: "capsule",
  strength: "300 mg",
  doseQty: "1",
  frequency: "QID",
  route: "PO",
  duration: "5 days",
  notes: "حساسية من البنسلين",
};

/** `ago` is in days. */
const prescriptions: Partial<Record<PatientName, [ago: number, line: Line][]>> = {
  sara: [
    [31, { ...chlorhexidine, shareToPatient: true }],
    [1, { ...paracetamol, shareToPatient: true }],
  ],
  ahmed: [[198, { ...chlorhexidine, shareToPatient: true }]],
  fatima: [
    // She can't take aspirin or similar medicines.
    [337, { ...amoxicillin, status: "completed", shareToPatient: true }],
    [6, { ...paracetamol, shareToPatient: true }],
  ],
  rusul: [
    [8, { ...amoxicillin, shareToPatient: true }],
    [8, { ...ibuprofen, shareToPatient: true }],
  ],
  mustafa: [
    [19, { ...amoxicillin, status: "completed" }],
    [19, { ...ibuprofen, status: "stopped", notes: "ألم بالمعدة" }],
  ],
  ali: [[251, { ...chlorhexidine, status: "completed" }]],
  ibrahim: [[321, { ...clindamycin, status: "completed" }]],
};

/**
 * Writes both lists in two separate passes. The patient ids come from the constants in
 * demoPatients and not from a query, and firstPart runs seedPatients before this.
 */
export function seedGuidance(writer: ClinicWriter): void {
  for (const [name, cards] of Object.entries(advice)) {
    // Object.entries widens the keys to string. The cast is sound because the type of `advice`
    // admits no other keys.
    const patientId = demoPatients[name as PatientName].id;
    for (const card of cards) {
      // Places are counted for each kind, and no patient here has two cards of one kind.
      writer.add("advice", { ...card, patientId, sortOrder: 1, createdAt: writer.on(-8, "19:30") });
    }
  }
  for (const [name, lines] of Object.entries(prescriptions)) {
    const patientId = demoPatients[name as PatientName].id;
    for (const [ago, line] of lines) {
      // `ago` counts backwards, so 31 becomes day -31. Most of these days are also visit days in
      // past-visits.ts, and 20:00 suits the longest of them: ahmed came 198 days ago at 18:30 for
      // 90 minutes, which ends at 20:00.
      const createdAt = writer.on(-ago, "20:00");
      // The line is spread first, so the patient and the times set here win. Both times are equal,
      // also for a course that is completed or stopped.
      writer.add("regimens", { ...line, patientId, createdAt, updatedAt: createdAt });
    }
  }
}
