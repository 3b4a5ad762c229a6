// The history sheets of the patients, as the dentists filled them in.
import type { Baseline } from "../../src/data/records/patients.ts";
import type { ClinicWriter } from "./clinic-writer.ts";
import { idsOf } from "./ids.ts";
import { demoPatients, type PatientName } from "./patients.ts";

/** A field that the orthodontist added to her section for all patients. */
export const elasticColour = {
  id: idsOf("0002")(1),
  fieldKey: "custom-elastic-colour",
  label: "لون المطاط",
};

/**
 * One sheet for each patient, with patientId added on insert. Inside `specialty` the keys are
 * sections, and "perio::v2" holds a second round of the "perio" answers for ali, marked with the
 * visit it belongs to. The sheet of hassan names "surg" in `specialtyOn` although it has no
 * answers there. A missing drugAllergy, as for yousif, means that nothing was recorded, which
 * differs from a written "لا توجد". Keep the allergies in step with the prescriptions in
 * guidance.ts: fatima can't take aspirin, ibrahim can't take penicillin.
 */
const historySheets: Partial<Record<PatientName, Omit<Baseline, "patientId">>> = {
  sara: {
    chiefComplaint: "أسناني الأمامية متزاحمة وأستحي من أضحك",
    duration: "من أيام الثانوية",
    presentIllness: "ازدحام بالأسنان الأمامية العلوية والسفلية، بدون ألم.",
    pastMedicalSurgical: "رفع اللوزتين بعمر ٧ سنوات",
    drugAllergy: "لا توجد",
    familyHistory: "الأخت لبست تقويم",
    socialHistory: "طالبة جامعة، لا تدخن",
    investigations: "OPG + lateral ceph: no missing teeth, all third molars present.",
    treatment: "تقويم ثابت للفكين بدون قلع، حوالي ١٨ شهر.",
    specialty: {
      exam: { extraOral: "Symmetric face, TMJ normal", intraOral: "Good hygiene, healthy gingiva" },
      ortho: {
        molarCanine: "Class I molars both sides; canines Class II right",
        overjet: "4 mm",
        overbite: "40 %",
        crowding: "Upper 5 mm, lower 4 mm",
        midlines: "Upper 1 mm to the right",
        skeletal: "ANB 3°, normal growth pattern",
        appliance: "MBT .022\nNiTi .014 → .016 → .018 → SS .019×.025",
        retention: "Fixed lower 3–3, upper Essix",
        [elasticColour.fieldKey]: "أزرق فاتح",
      },
    },
  },
  ahmed: {
    chiefComplaint: "ضرسي السفلي مكسور ويوجعني على البارد",
    duration: "أسبوعين",
    pastMedicalSurgical: "ضغط مسيطر عليه بالعلاج",
    drugAllergy: "لا توجد",
    socialHistory: "يدخن ١٠ سجائر باليوم",
    treatment: "علاج جذور وتاج للسن ٣٦، وجسر مكان السن ٤٦.",
    specialty: {
      prostho: {
        spaces: "46 missing; abutments 45 and 47",
        shade: "A3",
        impression: "Silicone, two steps",
        occlusionNotes: "Canine guidance, enough clearance",
        plan: "Zirconia crown 36, zirconia bridge 45–47",
      },
    },
  },
  fatima: {
    chiefComplaint: "ألم قوي بالليل بالضرس العلوي",
    duration: "٣ أيام",
    presentIllness: "ألم نابض يصحيها من النوم، يزيد مع الحار ويخف شوية بالمسكن.",
    drugAllergy: "حساسية من الأسبرين",
    investigations: "PA 16: deep caries close to the pulp",
    specialty: {
      endo: {
        vitality: "16: cold (+) lingering; 15, 17 normal",
        percussion: "16 tender",
        periapical: "Widened PDL at the palatal root",
        workingLength: "MB 20, MB2 19.5, DB 19.5, P 21 mm",
        canals: "4 canals",
        obturation: "Warm vertical, gutta-percha",
      },
    },
  },
  mustafa: {
    chiefComplaint: "سن العقل يوجعني وحلقي ما ينفتح زين",
    duration: "أسبوع",
    presentIllness: "انتفاخ خلف الرحى الثانية السفلية اليمنى، تحسّن بعد المضاد الحيوي.",
    drugAllergy: "لا توجد",
    investigations: "OPG: 48 mesio-angular, roots away from the nerve canal",
    specialty: {
      surg: {
        indication: "48 impacted, second pericoronitis",
        technique: "Envelope flap, buccal bone removal, sectioning",
        consent: "شُرحت له المخاطر ووقّع",
      },
    },
  },
  hawraa: { chiefComplaint: "فحص دوري", drugAllergy: "لا توجد", socialHistory: "معلمة" },
  noor: {
    chiefComplaint: "ضرسها يوجعها من تاكل حلويات",
    duration: "أسبوع",
    drugAllergy: "لا توجد",
    specialty: {
      pedo: {
        behavior: "Frankl 3, calm with her mother beside her",
        cariesRisk: "High: sweets between meals",
        fluoride: "Varnish every 6 months",
        guardian: "الأم حاضرة وموافقة",
      },
    },
  },
  yousif: {
    chiefComplaint: "سن لبني متحرك",
    specialty: { pedo: { behavior: "Frankl 2, needs time", cariesRisk: "Moderate" } },
  },
  karim: {
    chiefComplaint: "ما أقدر أمضغ زين، الطقم القديم صار واسع",
    duration: "سنة",
    pastMedicalSurgical: "قسطرة قلب قبل ٤ سنوات، يأخذ مميع دم",
    drugAllergy: "لا توجد",
  },
  ali: {
    chiefComplaint: "لثتي تنزف من أفرّش أسناني",
    duration: "٦ أشهر",
    familyHistory: "الوالد فقد أسنانه بعمر ٥٠",
    socialHistory: "يدخن أركيلة",
    specialty: {
      perio: {
        pockets: "BPE 3/3/4 · 3/2/3, BOP 60 %",
        mobility: "31, 41 grade I",
        furcation: "16 grade I",
        recession: "33–43: 2 mm",
        deposits: "Heavy calculus behind the lower incisors",
        perioDx: "Periodontitis stage II, grade B",
        srp: "4 visits, one quadrant each; review after 3 months",
      },
      "perio::v2": { pockets: "BPE 2/2/3 · 2/2/2, BOP 20 %", perioDx: "Much better, keep on", _visit: "4" },
    },
  },
  maryam: {
    chiefComplaint: "أريد أحسّن شكل ابتسامتي",
    drugAllergy: "لا توجد",
    specialty: { prostho: { shade: "BL3", plan: "Four E-max veneers 12–22, mock-up approved" } },
  },
  hassan: {
    chiefComplaint: "قلعت ضرس وأريد أزرع مكانه",
    pastMedicalSurgical: "لا يوجد",
    investigations: "CBCT 46: width 8 mm, height 13 mm above the nerve",
    specialty: { prostho: { spaces: "46 missing", plan: "Implant 4.3 × 10, screw-retained crown" } },
    specialtyOn: ["surg"],
  },
  rusul: { chiefComplaint: "ألم بآخر الفك يصعد للأذن", duration: "٤ أيام", drugAllergy: "لا توجد" },
  sajjad: {
    chiefComplaint: "أسناني العلوية طالعة لقدام",
    familyHistory: "الوالدة عندها نفس البروز",
    specialty: {
      ortho: { molarCanine: "Class II division 1", overjet: "8 mm", appliance: "Twin block, then MBT .022" },
    },
  },
  ibrahim: {
    chiefComplaint: "أسناني الخلفية مفقودة وأتعب بالأكل",
    pastMedicalSurgical: "سكري من النوع الثاني، آخر تراكمي ٧٫٢",
    drugAllergy: "حساسية من البنسلين",
    socialHistory: "متقاعد، ترك التدخين",
  },
  muhannad: {
    chiefComplaint: "مفصل فكي يطقطق ويوجعني الصبح",
    duration: "شهرين",
    specialty: {
      oralmed: {
        tmj: "Click on opening right, 42 mm, deviation to the right",
        parafunction: "Grinds at night, wear on the canines",
      },
    },
  },
  israa: {
    chiefComplaint: "لثتي منتفخة وتنزف",
    pastMedicalSurgical: "حامل بالشهر الخامس",
    drugAllergy: "لا توجد",
  },
};

/**
 * Writes the label of the added orthodontic field first and then one baseline for each sheet. The
 * two belong together: the sheet of sara stores her answer under elasticColour.fieldKey, and the
 * label row written here carries the same key. Both read it from the one constant, so a changed
 * key changes in both places. A key typed by hand in a sheet would lose that link.
 */
export function seedHistorySheets(writer: ClinicWriter): void {
  // Taken out for the baselines, which go straight into the store and not through writer.add. Such
  // a row holds just what is passed to insert: the fields of the sheet and the patientId.
  const { store } = writer.platform;
  // The spread brings the id, the key and the label. The id is fixed: group "0002" and number 1
  // give 7a3d0002-0000-4000-8000-000000000001. sectionKey has to equal the key inside `specialty`
  // under which the sheets keep the answer, here "ortho". The day lies between two visits of sara:
  // she got her braces 391 days ago, and her first change of wire came 361 days ago.
  writer.add("sectionLabels", {
    ...elasticColour,
    sectionKey: "ortho",
    scope: "global",
    sortOrder: 1,
    createdAt: writer.on(-390, "13:00"),
  });
  // The order of the sheets has no effect on their contents, as each row depends on its own
  // patient alone. Patients without a sheet get no row at all, not an empty one.
  for (const [name, sheet] of Object.entries(historySheets)) {
    // patientId comes after the spread and ties the sheet to the fixed id of the patient. The name
    // is a key of historySheets, whose type allows nothing but patient names, so the lookup in
    // demoPatients finds an entry.
    store.insert("baselines", { ...sheet, patientId: demoPatients[name as PatientName].id });
  }
}
