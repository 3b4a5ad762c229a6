// The patients of the demonstration clinic. They and their phone numbers, which begin with 0700 555, are invented.
import { phoneKey } from "../../src/data/tables/phones.ts";
import { journal } from "../areas/staff/activity.ts";
import { clinicToday } from "../core/clinic-time.ts";
import type { ClinicWriter } from "./clinic-writer.ts";
import { idsOf } from "./ids.ts";

const id = idsOf("0001");

/**
 * One entry holds what openFile needs for the patient's record and its journal entry. The second
 * clinic uses the same type for its own patients.
 */
export type DemoPatient = {
  id: string;
  /**
   * This is the name in whichever script the patient gave it. Where it is Arabic already, as for
   * karim and sajjad, fullNameAr is left out.
   */
  fullName: string;
  fullNameAr?: string;
  sex: "female" | "male";
  /**
   * The age counts from the day of seeding, not from the day the file was opened: openFile stores
   * that day beside it as ageSince. It may be absent, as for bilal and hiba.
   */
  age?: number;
  /**
   * The number is kept as a person would write it, so the forms differ: plain digits, +964 with
   * spaces for fatima, Arabic digits for karim. openFile stores it unchanged and adds a phoneKey
   * made from it. It does not identify one patient: hawraa, noor and yousif share a number.
   */
  mobilePhone: string;
  /** What the patient is treated for, in either language. */
  category?: string;
  /**
   * Either language may stand alone or both may be missing, as for hiba and abbas, so code that
   * reads a category cannot count on one of them.
   */
  categoryAr?: string;
  /** How many days ago the patient's file was opened. */
  since: number;
};

/**
 * Other seed modules refer to these patients by key, for portal users, stock use and the schedule,
 * so renaming a key or changing an id reaches beyond this list. The number given to id() must stay
 * unique here. `satisfies` checks each entry against DemoPatient but keeps the exact keys and the
 * fields each entry really has.
 */
export const demoPatients = {
  sara: {
    id: id(1),
    fullName: "Sara Ali Hussein",
    fullNameAr: "سارة علي حسين",
    sex: "female",
    age: 24,
    mobilePhone: "07005550101",
    category: "Orthodontics",
    categoryAr: "تقويم الأسنان",
    since: 406,
  },
  ahmed: {
    id: id(2),
    fullName: "Ahmed Kadhim Jabbar",
    fullNameAr: "أحمد كاظم جبار",
    sex: "male",
    age: 47,
    mobilePhone: "07005550102",
    category: "Crowns and bridges",
    categoryAr: "تيجان وجسور",
    since: 395,
  },
  fatima: {
    id: id(3),
    fullName: "Fatima Abbas Mahdi",
    fullNameAr: "فاطمة عباس مهدي",
    sex: "female",
    age: 35,
    mobilePhone: "+964 700 555 0103",
    category: "Root canal treatment",
    categoryAr: "علاج جذور",
    since: 338,
  },
  mustafa: {
    id: id(4),
    fullName: "Mustafa Qasim Hadi",
    fullNameAr: "مصطفى قاسم هادي",
    sex: "male",
    age: 23,
    mobilePhone: "07005550104",
    category: "Impacted wisdom tooth",
    categoryAr: "سن عقل منطمر",
    since: 20,
  },
  hawraa: {
    id: id(5),
    fullName: "Hawraa Jawad Kadhim",
    fullNameAr: "حوراء جواد كاظم",
    sex: "female",
    age: 33,
    mobilePhone: "07005550105",
    category: "Fillings",
    categoryAr: "حشوات",
    since: 219,
  },
  noor: {
    id: id(6),
    fullName: "Noor Haider Salman",
    fullNameAr: "نور حيدر سلمان",
    sex: "female",
    age: 9,
    mobilePhone: "07005550105",
    category: "Children's dentistry",
    categoryAr: "أسنان أطفال",
    since: 218,
  },
  yousif: {
    id: id(7),
    fullName: "Yousif Haider Salman",
    fullNameAr: "يوسف حيدر سلمان",
    sex: "male",
    age: 6,
    mobilePhone: "07005550105",
    category: "Children's dentistry",
    categoryAr: "أسنان أطفال",
    since: 218,
  },
  karim: {
    id: id(8),
    fullName: "عبد الكريم جاسم محمد",
    sex: "male",
    age: 69,
    mobilePhone: "٠٧٠٠٥٥٥٠١٠٨",
    categoryAr: "طقم أسنان كامل",
    since: 289,
  },
  omar: {
    id: id(9),
    fullName: "Omar Fadhil",
    sex: "male",
    age: 31,
    mobilePhone: "07005550109",
    category: "Fillings",
    since: 179,
  },
  zahraa: {
    id: id(10),
    fullName: "Zahraa Mohammed Ridha",
    fullNameAr: "زهراء محمد رضا",
    sex: "female",
    age: 19,
    mobilePhone: "07005550110",
    category: "Clear aligners",
    categoryAr: "تقويم شفاف",
    since: 149,
  },
  ali: {
    id: id(11),
    fullName: "Ali Saad Abdullah",
    fullNameAr: "علي سعد عبد الله",
    sex: "male",
    age: 42,
    mobilePhone: "07005550111",
    category: "Gum disease",
    categoryAr: "أمراض اللثة",
    since: 259,
  },
  maryam: {
    id: id(12),
    fullName: "Maryam Yousif Toma",
    fullNameAr: "مريم يوسف توما",
    sex: "female",
    age: 41,
    mobilePhone: "07005550112",
    category: "Veneers",
    categoryAr: "تجميل: قشور خزفية",
    since: 119,
  },
  hassan: {
    id: id(13),
    fullName: "Hassan Falah Naji",
    fullNameAr: "حسن فلاح ناجي",
    sex: "male",
    age: 53,
    mobilePhone: "07005550113",
    category: "Implant and crown",
    categoryAr: "زراعة وتركيب",
    since: 309,
  },
  rusul: {
    id: id(14),
    fullName: "Rusul Adnan Hameed",
    fullNameAr: "رسل عدنان حميد",
    sex: "female",
    age: 26,
    mobilePhone: "07005550114",
    category: "Wisdom tooth extraction",
    categoryAr: "قلع سن العقل",
    since: 44,
  },
  sajjad: {
    id: id(15),
    fullName: "سجاد رحيم عودة",
    sex: "male",
    age: 15,
    mobilePhone: "07005550115",
    categoryAr: "تقويم الأسنان",
    since: 364,
  },
  dina: {
    id: id(16),
    fullName: "Dina Sami",
    sex: "female",
    age: 36,
    mobilePhone: "07005550116",
    category: "Whitening",
    since: 74,
  },
  ibrahim: {
    id: id(17),
    fullName: "Ibrahim Khalil Ismail",
    fullNameAr: "إبراهيم خليل إسماعيل",
    sex: "male",
    age: 62,
    mobilePhone: "07005550117",
    category: "Partial denture",
    categoryAr: "طقم جزئي",
    since: 329,
  },
  shahad: {
    id: id(18),
    fullName: "Shahad Imad Sabah",
    fullNameAr: "شهد عماد صباح",
    sex: "female",
    age: 12,
    mobilePhone: "07005550118",
    category: "Children's dentistry",
    categoryAr: "أسنان أطفال",
    since: 199,
  },
  muhannad: {
    id: id(19),
    fullName: "Muhannad Tariq Aziz",
    fullNameAr: "مهند طارق عزيز",
    sex: "male",
    age: 38,
    mobilePhone: "07005550119",
    category: "Jaw joint pain (TMD)",
    categoryAr: "ألم مفصل الفك",
    since: 94,
  },
  israa: {
    id: id(20),
    fullName: "Israa Nabil Hashim",
    fullNameAr: "إسراء نبيل هاشم",
    sex: "female",
    age: 30,
    mobilePhone: "07005550120",
    category: "Gingivitis",
    categoryAr: "التهاب لثة",
    since: 59,
  },
  bilal: {
    id: id(21),
    fullName: "Bilal Shakir Mahmood",
    fullNameAr: "بلال شاكر محمود",
    sex: "male",
    mobilePhone: "07005550121",
    category: "Broken front tooth",
    categoryAr: "كسر سن أمامي",
    since: 39,
  },
  hiba: {
    id: id(22),
    fullName: "Hiba Walid Latif",
    fullNameAr: "هبة وليد لطيف",
    sex: "female",
    mobilePhone: "07005550122",
    since: 2,
  },
  abbas: {
    id: id(23),
    fullName: "Abbas Hatem Obaid",
    fullNameAr: "عباس حاتم عبيد",
    sex: "male",
    age: 48,
    mobilePhone: "07005550123",
    since: 71,
  },
  layth: {
    id: id(24),
    fullName: "Layth Anwar Yaseen",
    fullNameAr: "ليث أنور ياسين",
    sex: "male",
    age: 34,
    mobilePhone: "07005550124",
    category: "Fillings",
    categoryAr: "حشوات",
    since: 109,
  },
} satisfies Record<string, DemoPatient>;

/**
 * This is a union of the literal keys, "sara", "ahmed" and so on. It works only because
 * demoPatients uses `satisfies`: annotated as a Record<string, DemoPatient>, it would give plain
 * string, and a misspelt name would pass the type check.
 */
export type PatientName = keyof typeof demoPatients;

/**
 * This writes only the patients of the demonstration clinic. The second clinic calls openFile
 * itself, with its own writer and its own list.
 */
export function seedPatients(writer: ClinicWriter): void {
  // Files are written in the order of the list, not by date: sara, 406 days back, comes first, but
  // mustafa, 20 days back, comes before hawraa, 219 days back. Each call sets its own time, so no
  // patient depends on the one before.
  for (const patient of Object.values(demoPatients)) openFile(writer, patient);
}

/** The desk opened the file at noon of that day. */
export function openFile(writer: ClinicWriter, patient: DemoPatient): void {
  // The clinic comes from the writer and not from the patient, so the same DemoPatient lands in
  // whichever clinic the writer stands for.
  const { platform, clinicId, desk } = writer;
  // These three are taken out because they are not stored under their own names: the categories go
  // into the dentalCondition fields and `since` becomes a date. What remains in header, such as
  // id, names, sex, age and phone, is spread into the record as it is, so a new field in
  // DemoPatient would be stored too.
  const { category, categoryAr, since, ...header } = patient;
  // Their ages are those of the day on which the demonstration begins.
  const ageSince = clinicToday(platform, clinicId);
  // The day for ageSince is read before this call and stays the present one, while the clock
  // inside the callback gives the time of opening. For sara, with since 406, that is noon 406 days
  // ago, yet her age of 24 belongs to today. Moving the clinicToday call in here would tie the age
  // to the old date.
  writer.at(writer.on(-since, "12:00"), () => {
    // An absent category or fullNameAr is passed on as undefined or not at all. No text is put in
    // its place, so readers of these records meet patients with a single language.
    writer.add("patients", {
      ...header,
      ageSince,
      phoneKey: phoneKey(header.mobilePhone),
      dentalConditionCategory: category,
      dentalConditionCategoryAr: categoryAr,
      createdAt: platform.clock.iso(),
    });
    // The journal entry is made inside the same callback, so that it belongs to the moment of
    // opening and not to the moment of seeding. The desk is named as the one who did it, and
    // entityId ties the entry to the record just added.
    journal(platform, clinicId, desk, {
      action: "patient.create",
      entityType: "patient",
      entityId: header.id,
    });
  });
}
