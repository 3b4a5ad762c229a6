// The visits of the last 14 months: why the patients came, what was done, and what they paid.
import type { Attendance, Clinician } from "./attendance.ts";
import type { PatientName } from "./patients.ts";

/**
 * Adds the time, the clinician and the reason to what an Attendance holds, such as `minutes`,
 * `notes`, `done` and `paid`. An entry in `done` counts once each time it is listed: four times
 * "veneer" for maryam are four veneers, and two fillings are written as two entries. `paid` is a
 * list because one treatment can be paid in parts or partly given back. The visit of bilal has an
 * empty list, which is a different value from no list at all, so don't drop it as if it were
 * superfluous.
 */
export type PastVisit = Attendance & {
  /** How many days ago, at the time `at` on the clinic's clocks. */
  ago: number;
  /**
   * Hours and minutes on the 24-hour clock, with two digits each, such as "17:00". The type is a
   * plain string, so the compiler accepts a wrong time too. The visits below start between 16:00
   * and 20:00. `at` is a wall-clock time and `ago` a number of whole days, so a visit keeps its
   * hour whatever the time of day at which the clinic is seeded.
   */
  at: string;
  /**
   * The clinician belongs to the visit and not to the patient, so one patient can see several:
   * hassan gets his implant from "secure" and the crown on it from "owner". When you add a visit,
   * look at the other patients too, because the list is sorted by patient and hides what happens
   * on the same day. For example, 217 days ago "owner" sees noor at 16:30 and yousif at 17:00, and
   * 198 days ago ahmed and shahad come to different clinicians. No two visits here share the
   * clinician, the day and the time.
   */
  by: Clinician;
  /** Why the patient came. Without it, the visit continues the one before. */
  complaint?: string;
  /** Booked on the web site. */
  isOnline?: true;
};

/**
 * Takes the three values that a visit can't do without by position, and the optional ones in
 * `rest`. Without `rest` the visit has just a day, a time and a clinician. `rest` is spread last
 * and would win over the other values, but its type leaves those three out, so a literal can't set
 * them twice. For example, visit(14, "18:00", "dentist", { notes: "Aligner 17, 31 slightly behind"
 * }) becomes one flat object with `ago` 14 and those notes. `wires` builds its visits with it as
 * well, after turning each key back into a number, since object keys are strings.
 */
const visit = (
  ago: number,
  at: string,
  by: Clinician,
  rest: Omit<PastVisit, "ago" | "at" | "by"> = {},
): PastVisit => ({ ago, at, by, ...rest });

/** Monthly visits of a patient with braces: the notes, by days ago. */
const wires = (at: string, notes: Record<number, string>): PastVisit[] =>
  Object.entries(notes).map(([ago, notes]) => visit(Number(ago), at, "dentist", { notes, done: ["wire"] }));

/**
 * `after` counts days from the visit to the payment. The braces of sara cost two payments of 200:
 * one 391 days ago and one 30 days later, which is 361 days ago, the day of her next visit. Keep
 * `after` no larger than `ago`, or the payment would lie in the future. A refund is a positive sum
 * with isRefund: layth paid 150 and got 50 back, which leaves 100. Other files repeat these days,
 * so move them together: the photos of sara are from days 405, 241, 91 and 31, and the
 * prescriptions of rusul from day 8.
 */
export const pastVisits: Partial<Record<PatientName, PastVisit[]>> = {
  sara: [
    visit(405, "17:00", "dentist", {
      complaint: "أسناني الأمامية متزاحمة",
      isOnline: true,
      done: ["consultation", "panorama", "orthoRecords"],
    }),
    visit(391, "17:00", "dentist", {
      notes: "Brackets upper and lower, NiTi .014",
      done: ["braces"],
      paid: [{ sum: 200 }, { sum: 200, after: 30 }],
    }),
    ...wires("17:00", {
      361: "NiTi .014",
      331: "NiTi .016",
      301: "NiTi .016, rebonded 23",
      271: "NiTi .018",
      241: "SS .016×.022",
      211: "SS .016×.022, power chain",
      181: "SS .019×.025",
      151: "Class II elastics at night",
      121: "Class II elastics",
      91: "Closed 1 mm between 12 and 13",
      61: "Finishing bends",
      31: "Finishing bends 12, 22",
    }),
  ],
  sajjad: [
    visit(363, "17:30", "dentist", {
      complaint: "أسناني العلوية طالعة لقدام",
      done: ["consultation", "panorama", "orthoRecords"],
    }),
    visit(349, "17:30", "dentist", { done: ["braces"], paid: [{ sum: 250 }, { sum: 150, after: 60 }] }),
    ...wires("17:30", {
      319: "Twin block, 6 mm forward",
      289: "Wears it 14 hours a day",
      259: "Overjet 6 mm",
      229: "Overjet 4 mm",
      199: "NiTi .014",
      169: "NiTi .016",
      139: "Broken bracket 34, rebonded",
      109: "NiTi .018",
      79: "SS .016×.022",
      49: "SS .019×.025",
      19: "Class II elastics",
    }),
  ],
  zahraa: [
    visit(148, "18:00", "dentist", {
      complaint: "أريد تقويم ما يبين",
      isOnline: true,
      done: ["consultation", "panorama"],
    }),
    visit(134, "18:00", "dentist", { done: ["aligners"], paid: [{ sum: 250 }, { sum: 250, after: 30 }] }),
    visit(104, "18:00", "dentist", { notes: "Aligner 5 fits, attachments complete" }),
    visit(74, "18:00", "dentist", { notes: "Aligner 9, IPR 0.2 mm 31–41" }),
    visit(44, "18:00", "dentist", { notes: "Aligner 13" }),
    visit(14, "18:00", "dentist", { notes: "Aligner 17, 31 slightly behind" }),
  ],
  ahmed: [
    visit(394, "18:30", "owner", {
      complaint: "ضرسي السفلي مكسور ويوجعني على البارد",
      done: ["consultation", "smallXray"],
    }),
    visit(387, "18:30", "owner", { minutes: 60, notes: "36: three canals, one visit", done: ["rootCanal"] }),
    visit(373, "18:30", "owner", {
      minutes: 60,
      done: ["post", "crown"],
      paid: [{ sum: 225, method: "card" }],
    }),
    visit(212, "18:30", "owner", { complaint: "أريد أعوّض الضرس المفقود", done: ["consultation"] }),
    visit(198, "18:30", "owner", {
      minutes: 90,
      notes: "Prepared 45 and 47, temporary bridge",
      done: ["bridge"],
      paid: [{ sum: 200 }, { sum: 100, after: 30 }],
    }),
    visit(184, "18:30", "owner", { notes: "Bridge cemented, occlusion checked" }),
  ],
  fatima: [
    visit(337, "16:30", "owner", {
      minutes: 60,
      complaint: "ألم قوي بالليل بالضرس العلوي",
      notes: "16: opened, calcium hydroxide",
      done: ["consultation", "smallXray", "rootCanal"],
    }),
    visit(330, "16:30", "owner", { minutes: 60, notes: "16: filled, PA checked" }),
    visit(316, "16:30", "owner", { minutes: 60, done: ["crown"], paid: [{ sum: 175, method: "transfer" }] }),
    visit(64, "16:30", "owner", {
      complaint: "حساسية على البارد بالجهة اليسرى",
      isOnline: true,
      done: ["filling"],
    }),
    visit(6, "16:30", "owner", { notes: "26: no more sensitivity" }),
  ],
  hawraa: [
    visit(218, "16:00", "owner", { complaint: "فحص دوري", done: ["consultation", "scaling"] }),
    visit(30, "16:00", "owner", { complaint: "تسوس بين الأسنان", done: ["filling", "filling"] }),
    visit(3, "16:00", "owner", { notes: "Polished the filling of 25" }),
  ],
  noor: [
    visit(217, "16:30", "owner", {
      complaint: "ضرسها يوجعها من تاكل حلويات",
      done: ["consultation", "pulpotomy"],
    }),
    visit(204, "16:30", "owner", { done: ["childCrown"] }),
    visit(5, "16:00", "owner", { notes: "No new caries", done: ["fluoride"] }),
  ],
  yousif: [
    visit(217, "17:00", "owner", { complaint: "سن لبني متحرك", done: ["consultation", "fluoride"] }),
    visit(204, "17:00", "owner", { notes: "71 extracted, very brave", done: ["childExtraction"] }),
  ],
  karim: [
    visit(288, "17:00", "owner", { complaint: "الطقم القديم صار واسع", done: ["consultation"] }),
    visit(274, "17:00", "owner", {
      minutes: 60,
      done: ["fullDenture"],
      paid: [{ sum: 250 }, { sum: 250, after: 21 }],
    }),
    visit(253, "17:00", "owner", { notes: "Relieved a sore spot, lower left" }),
    visit(2, "17:00", "owner", {
      complaint: "الطقم السفلي يتحرك",
      notes: "Needs a reline",
      done: ["consultation"],
    }),
  ],
  omar: [
    visit(178, "18:00", "owner", {
      complaint: "Food gets stuck between my teeth",
      done: ["filling", "filling"],
    }),
    visit(171, "18:00", "owner", { done: ["filling"], paid: [{ sum: 50, method: "card" }] }),
    visit(12, "18:00", "owner", { complaint: "Check-up", isOnline: true, done: ["consultation", "scaling"] }),
    visit(1, "18:00", "owner", { complaint: "A filling feels too high", notes: "Adjusted 36" }),
  ],
  ali: [
    visit(258, "19:00", "owner", {
      complaint: "لثتي تنزف من أفرّش أسناني",
      done: ["consultation", "panorama"],
    }),
    visit(251, "19:00", "owner", { minutes: 60, done: ["deepCleaning", "deepCleaning", "mouthwash"] }),
    visit(244, "19:00", "owner", { minutes: 60, done: ["deepCleaning", "deepCleaning"] }),
    visit(150, "19:00", "owner", { notes: "BOP 20 %, pockets up to 4 mm", done: ["scaling"] }),
    visit(9, "19:00", "owner", { done: ["scaling"], paid: [{ sum: 30 }] }),
  ],
  maryam: [
    visit(118, "18:00", "owner", {
      complaint: "أريد أحسّن شكل ابتسامتي",
      isOnline: true,
      done: ["consultation"],
    }),
    visit(13, "18:00", "owner", {
      minutes: 90,
      notes: "Prepared 12–22, shade BL3",
      done: ["veneer", "veneer", "veneer", "veneer"],
      paid: [{ sum: 500, method: "mixed", note: "٣٠٠ نقداً و٢٠٠ بالبطاقة" }],
    }),
  ],
  hassan: [
    visit(308, "18:00", "secure", {
      complaint: "قلعت ضرس وأريد أزرع مكانه",
      done: ["consultation", "panorama"],
    }),
    visit(294, "18:00", "secure", { minutes: 90, done: ["implant", "antibiotic"], paid: [{ sum: 654.5 }] }),
    visit(287, "18:00", "secure", { notes: "Sutures out, healing well" }),
    // The price includes the impression, which was paid a week later.
    visit(175, "18:00", "owner", { done: ["implantCrown"], paid: [{ sum: 200 }, { sum: 50, after: 7 }] }),
  ],
  rusul: [
    visit(43, "19:00", "secure", {
      complaint: "ألم بآخر الفك يصعد للأذن",
      done: ["consultation", "panorama", "antibiotic", "painkiller"],
    }),
    visit(8, "19:00", "secure", {
      minutes: 60,
      notes: "38 sectioned, two sutures",
      done: ["surgicalExtraction", "antibiotic", "painkiller"],
      paid: [{ sum: 182, method: "transfer" }],
    }),
  ],
  mustafa: [
    visit(19, "18:30", "secure", {
      complaint: "سن العقل يوجعني وحلقي ما ينفتح زين",
      done: ["consultation", "panorama", "antibiotic"],
    }),
  ],
  dina: [
    visit(73, "19:30", "owner", {
      complaint: "Whitening before my wedding",
      isOnline: true,
      done: ["scaling"],
    }),
    visit(66, "19:30", "owner", {
      minutes: 60,
      done: ["whitening", "discount"],
      paid: [{ sum: 150, method: "card" }],
    }),
  ],
  ibrahim: [
    visit(328, "17:30", "owner", {
      complaint: "أسناني الخلفية مفقودة وأتعب بالأكل",
      done: ["consultation", "smallXray"],
    }),
    visit(321, "17:30", "owner", { notes: "Sugar 140 before the extraction", done: ["extraction"] }),
    visit(300, "17:30", "owner", { done: ["partialDenture"], paid: [{ sum: 100 }, { sum: 100, after: 14 }] }),
    visit(100, "17:30", "owner", { done: ["scaling"] }),
    visit(1, "17:30", "owner", { complaint: "الطقم يجرحني", notes: "Relieved a sore spot" }),
  ],
  shahad: [
    visit(198, "16:00", "dentist", {
      complaint: "فحص وحماية الأضراس الجديدة",
      done: ["consultation", "sealant", "sealant", "sealant", "sealant"],
    }),
    visit(15, "16:00", "dentist", { done: ["fluoride"] }),
  ],
  muhannad: [
    visit(93, "19:30", "secure", { complaint: "مفصل فكي يطقطق ويوجعني الصبح", done: ["consultation"] }),
    visit(79, "19:30", "secure", { done: ["nightGuard"] }),
  ],
  israa: [
    visit(58, "16:30", "dentist", { complaint: "لثتي منتفخة وتنزف", done: ["consultation", "scaling"] }),
  ],
  bilal: [
    visit(38, "20:00", "owner", {
      complaint: "انكسر سني الأمامي بالرياضة",
      done: ["consultation", "filling"],
      paid: [],
    }),
  ],
  abbas: [
    visit(70, "20:00", "owner", {
      complaint: "ضرس يوجعني وما أريد أعالجه، أريد أقلعه",
      done: ["consultation", "extraction"],
    }),
  ],
  layth: [
    visit(108, "20:00", "owner", {
      complaint: "حشوات قديمة طاحت",
      done: ["filling", "filling"],
      // Three fillings were planned and paid for, and two done.
      paid: [{ sum: 150 }, { sum: 50, isRefund: true, after: 2 }],
    }),
  ],
};
