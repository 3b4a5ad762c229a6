// The sections of the specialty examinations on a patient's history sheet, the same for every clinic. A big
// table: load it only where it is needed.

export type SpecialtySection = {
  /**
   * Distinct in each entry of the table. It plays no part in choosing a section, which is the work
   * of `match` alone: the category text "oralmed" would not even match the pattern of the section
   * with that id, because the pattern has "oral med" with a space. The test names the expected
   * sections by these ids, so renaming one means changing it there too.
   */
  id: string;
  /** The section that holds the tooth chart instead of fields. */
  kind?: "chart";
  /**
   * The English name of the section. It can be reworded without changing when the section is
   * offered, since `match` is a separate text. For example, "Veneers" brings up "Prosthodontics"
   * through the alternative "veneer", a word that the label doesn't contain.
   */
  labelEn: string;
  /**
   * The Arabic name, required beside the English one, so an entry that lacks either doesn't
   * type-check. For the specialties, both names also match the section's own `match`, so a
   * category worded like the label finds its section. A reworded label keeps this only if the
   * pattern still has a part of it.
   */
  labelAr: string;
  /** A pattern, without regard to case. The section is offered when the patient's condition category matches it. */
  match: string;
  /**
   * Required even for the chart, which has an empty list, so code can loop over the fields of any
   * section without a check for undefined. The order of the list is the order a loop meets them
   * in. Within one list each `key` must be different, or two inputs would share one stored text;
   * the test goes through every section for this.
   */
  fields: SpecialtyField[];
};

/**
 * One input for free text. Only `key` ties it to what is stored: the labels, the hints and the
 * height can change freely, but after a change of `key`, text stored under the old name is no
 * longer found under the new one. The type has no place for a unit, a list of choices or a mark
 * for required input. Overjet, for instance, is a text whose hint says "mm", so what is stored may
 * or may not include the unit, and code that reads it can't count on a number.
 */
export type SpecialtyField = {
  /** What the text is stored under. */
  key: string;
  /**
   * Often wider than the key. "Crowding / spacing" is stored under `crowding` and "Percussion /
   * palpation" under `percussion`, so both findings share one text. The key alone therefore
   * doesn't tell all that a stored text may be about; the label does.
   */
  labelEn: string;
  /**
   * Names the same input as the English label. There is one `key` for both languages, so a text
   * belongs to the same field whichever label was shown above it. The wording need not be literal:
   * "SRP plan" is written out in full here, while "ANB" keeps its Latin letters.
   */
  labelAr: string;
  /** The height of the input. */
  rows: 1 | 2;
  /** The hint in the empty input. */
  phEn: string;
  /**
   * Says in Arabic what `phEn` suggests, with units in Arabic too: "mm" becomes "ملم". If the
   * expected unit or form of an answer changes, change both hints, or people will write different
   * things into the same stored text depending on their language.
   */
  phAr: string;
};

/**
 * The order matters: a filter keeps it, so examination and chart come before the specialties.
 * Their pattern `\S` matches any category with a visible character; a blank category matches no
 * section at all. Patterns find parts of words and don't exclude each other: "Root extraction"
 * matches "root" and "extract" and gets exam, chart, endo and surg. Check a new alternative
 * against words that merely contain it. Ignoring case doesn't unite Arabic spellings, which is why
 * the children's section lists both "أطفال" and "اطفال". `readonly` protects the list, not the
 * objects in it.
 */
export const SPECIALTY_SECTIONS: readonly SpecialtySection[] = [
  {
    id: "exam",
    labelEn: "Examination",
    labelAr: "الفحص السريري",
    match: "\\S",
    fields: [
      {
        key: "extraOral",
        labelEn: "Extra-oral",
        labelAr: "خارج الفم",
        rows: 2,
        phEn: "Face symmetry, TMJ, lymph nodes, muscles of mastication…",
        phAr: "تناظر الوجه، المفصل الفكي الصدغي، العقد اللمفية، عضلات المضغ…",
      },
      {
        key: "intraOral",
        labelEn: "Intra-oral",
        labelAr: "داخل الفم",
        rows: 2,
        phEn: "Soft tissues, mucosa, tongue, oral hygiene…",
        phAr: "الأنسجة الرخوة، الغشاء المخاطي، اللسان، صحة الفم…",
      },
    ],
  },
  { id: "chart", kind: "chart", labelEn: "Dental chart", labelAr: "مخطط الأسنان", match: "\\S", fields: [] },
  {
    id: "ortho",
    labelEn: "Orthodontics",
    labelAr: "تقويم الأسنان",
    match: "ortho|align|brace|تقويم",
    fields: [
      {
        key: "molarCanine",
        labelEn: "Molar & canine class",
        labelAr: "صنف الأرحاء والأنياب",
        rows: 1,
        phEn: "e.g. Class I molar bilateral; canine Class II R",
        phAr: "مثال: صنف أول للأرحاء؛ صنف ثانٍ للناب الأيمن",
      },
      { key: "overjet", labelEn: "Overjet", labelAr: "البروز الأفقي", rows: 1, phEn: "mm", phAr: "ملم" },
      {
        key: "overbite",
        labelEn: "Overbite",
        labelAr: "العضّة العمودية",
        rows: 1,
        phEn: "% or mm",
        phAr: "٪ أو ملم",
      },
      {
        key: "crowding",
        labelEn: "Crowding / spacing",
        labelAr: "الازدحام / الفراغات",
        rows: 1,
        phEn: "Per arch, in mm…",
        phAr: "لكل قوس، بالملم…",
      },
      {
        key: "midlines",
        labelEn: "Midlines",
        labelAr: "الخطوط الوسطية",
        rows: 1,
        phEn: "Upper / lower, deviation…",
        phAr: "العلوي / السفلي، الانحراف…",
      },
      {
        key: "skeletal",
        labelEn: "Skeletal pattern (ANB)",
        labelAr: "النمط الهيكلي (ANB)",
        rows: 1,
        phEn: "ANB °, growth pattern…",
        phAr: "زاوية ANB، نمط النمو…",
      },
      {
        key: "appliance",
        labelEn: "Appliance + archwire sequence",
        labelAr: "الجهاز وتسلسل الأسلاك",
        rows: 2,
        phEn: "System, slot, wire sequence…",
        phAr: "النظام، الشق، تسلسل الأسلاك…",
      },
      {
        key: "retention",
        labelEn: "Retention plan",
        labelAr: "خطة التثبيت",
        rows: 1,
        phEn: "Retainer type per arch…",
        phAr: "نوع المثبّت لكل قوس…",
      },
    ],
  },
  {
    id: "perio",
    labelEn: "Periodontics",
    labelAr: "أمراض اللثة",
    match: "perio|gum|gingiv|لثة",
    fields: [
      {
        key: "pockets",
        labelEn: "Pocket depths / BOP",
        labelAr: "عمق الجيوب / النزف",
        rows: 2,
        phEn: "BPE or full charting summary, BOP %…",
        phAr: "ملخص BPE أو المخطط الكامل، نسبة النزف…",
      },
      {
        key: "mobility",
        labelEn: "Mobility",
        labelAr: "حركة الأسنان",
        rows: 1,
        phEn: "Teeth + grade Ⅰ/Ⅱ/Ⅲ…",
        phAr: "الأسنان والدرجة Ⅰ/Ⅱ/Ⅲ…",
      },
      {
        key: "furcation",
        labelEn: "Furcation",
        labelAr: "مفترق الجذور",
        rows: 1,
        phEn: "Teeth + grade…",
        phAr: "الأسنان والدرجة…",
      },
      {
        key: "recession",
        labelEn: "Recession",
        labelAr: "الانحسار اللثوي",
        rows: 1,
        phEn: "Sites + mm…",
        phAr: "المواقع والملم…",
      },
      {
        key: "deposits",
        labelEn: "Plaque / calculus",
        labelAr: "اللويحة / القلح",
        rows: 1,
        phEn: "Distribution, plaque score…",
        phAr: "التوزّع، مؤشر اللويحة…",
      },
      {
        key: "perioDx",
        labelEn: "Diagnosis (stage · grade)",
        labelAr: "التشخيص (المرحلة · الدرجة)",
        rows: 1,
        phEn: "e.g. Generalised gingivitis / periodontitis stage · grade",
        phAr: "مثال: التهاب لثة معمم / التهاب دواعم بمرحلة ودرجة",
      },
      {
        key: "srp",
        labelEn: "SRP plan",
        labelAr: "خطة التقليح وتسوية الجذور",
        rows: 2,
        phEn: "Quadrants, sequence, review…",
        phAr: "الأرباع، التسلسل، المراجعة…",
      },
    ],
  },
  {
    id: "endo",
    labelEn: "Endodontics",
    labelAr: "علاج الجذور",
    match: "endo|root|pulp|rct|جذور|عصب",
    fields: [
      {
        key: "vitality",
        labelEn: "Pulp vitality",
        labelAr: "حيوية اللب",
        rows: 1,
        phEn: "Cold / EPT per tooth, (+) or (−)…",
        phAr: "اختبار البرودة / الكهرباء لكل سن…",
      },
      {
        key: "percussion",
        labelEn: "Percussion / palpation",
        labelAr: "القرع / الجسّ",
        rows: 1,
        phEn: "TTP, tenderness…",
        phAr: "ألم القرع، الإيلام…",
      },
      {
        key: "periapical",
        labelEn: "Periapical status",
        labelAr: "حالة ما حول الذروة",
        rows: 1,
        phEn: "PDL, radiolucency…",
        phAr: "الرباط، الشفافية الشعاعية…",
      },
      {
        key: "workingLength",
        labelEn: "Working length",
        labelAr: "الطول العامل",
        rows: 1,
        phEn: "Per canal, mm…",
        phAr: "لكل قناة، بالملم…",
      },
      {
        key: "canals",
        labelEn: "Canal system",
        labelAr: "نظام القنوات",
        rows: 1,
        phEn: "Number + anatomy…",
        phAr: "العدد والتشريح…",
      },
      {
        key: "obturation",
        labelEn: "Obturation",
        labelAr: "الحشو النهائي",
        rows: 1,
        phEn: "Technique, material, date…",
        phAr: "التقنية، المادة، التاريخ…",
      },
    ],
  },
  {
    id: "surg",
    labelEn: "Oral surgery",
    labelAr: "جراحة الفم",
    match: "surg|extract|impact|wisdom|جراح|قلع|خلع",
    fields: [
      {
        key: "indication",
        labelEn: "Indication",
        labelAr: "دواعي الإجراء",
        rows: 1,
        phEn: "Tooth + reason…",
        phAr: "السن والسبب…",
      },
      {
        key: "technique",
        labelEn: "Technique / approach",
        labelAr: "التقنية / المدخل",
        rows: 2,
        phEn: "Flap, bone removal, sectioning…",
        phAr: "الشريحة، إزالة العظم، التقسيم…",
      },
      {
        key: "complications",
        labelEn: "Complications",
        labelAr: "المضاعفات",
        rows: 1,
        phEn: "Intra- / post-operative…",
        phAr: "أثناء العملية / بعدها…",
      },
      {
        key: "postOp",
        labelEn: "Post-op instructions",
        labelAr: "تعليمات ما بعد العملية",
        rows: 2,
        phEn: "Given verbally + written…",
        phAr: "شفهياً وكتابياً…",
      },
      {
        key: "consent",
        labelEn: "Consent",
        labelAr: "الموافقة",
        rows: 1,
        phEn: "Risks explained, signed…",
        phAr: "شرح المخاطر، التوقيع…",
      },
    ],
  },
  {
    id: "prostho",
    labelEn: "Prosthodontics",
    labelAr: "التعويضات",
    match: "prostho|cosmetic|crown|bridge|denture|veneer|whiten|تعويض|تجميل|تركيب",
    fields: [
      {
        key: "spaces",
        labelEn: "Edentulous spaces / abutments",
        labelAr: "الفراغات الدرداء / الدعامات",
        rows: 1,
        phEn: "Kennedy class, abutment teeth…",
        phAr: "تصنيف كينيدي، الأسنان الداعمة…",
      },
      {
        key: "shade",
        labelEn: "Shade",
        labelAr: "اللون",
        rows: 1,
        phEn: "e.g. A3 (VITA)",
        phAr: "مثال: A3 (فيتا)",
      },
      {
        key: "impression",
        labelEn: "Impression",
        labelAr: "الطبعة",
        rows: 1,
        phEn: "Material, tray, date…",
        phAr: "المادة، الطبق، التاريخ…",
      },
      {
        key: "occlusionNotes",
        labelEn: "Occlusion",
        labelAr: "الإطباق",
        rows: 1,
        phEn: "Scheme, clearance, records…",
        phAr: "النمط، المسافة، السجلات…",
      },
      {
        key: "plan",
        labelEn: "Denture / crown / bridge plan",
        labelAr: "خطة الطقم / التاج / الجسر",
        rows: 2,
        phEn: "Design, material, sequence…",
        phAr: "التصميم، المادة، التسلسل…",
      },
    ],
  },
  {
    id: "pedo",
    labelEn: "Pedodontics",
    labelAr: "أسنان الأطفال",
    match: "pedo|paed|pediatric|child|أطفال|اطفال",
    fields: [
      {
        key: "behavior",
        labelEn: "Behavior (Frankl)",
        labelAr: "السلوك (فرانكل)",
        rows: 1,
        phEn: "Rating + cooperation notes…",
        phAr: "التقييم وملاحظات التعاون…",
      },
      {
        key: "cariesRisk",
        labelEn: "Caries risk",
        labelAr: "خطر التسوس",
        rows: 1,
        phEn: "Low / moderate / high + why…",
        phAr: "منخفض / متوسط / مرتفع مع السبب…",
      },
      {
        key: "fluoride",
        labelEn: "Fluoride",
        labelAr: "الفلورايد",
        rows: 1,
        phEn: "Varnish schedule, toothpaste…",
        phAr: "جدول الورنيش، المعجون…",
      },
      {
        key: "spaceMaint",
        labelEn: "Space maintenance",
        labelAr: "حافظ المسافة",
        rows: 1,
        phEn: "Appliance + site…",
        phAr: "الجهاز والموقع…",
      },
      {
        key: "guardian",
        labelEn: "Guardian / consent",
        labelAr: "ولي الأمر / الموافقة",
        rows: 1,
        phEn: "Present, informed, agreed…",
        phAr: "حاضر، مطّلع، موافق…",
      },
    ],
  },
  {
    id: "oralmed",
    labelEn: "Oral medicine / TMD",
    labelAr: "طب الفم / المفصل",
    match: "oral med|tmd|tmj|mucos|lesion|طب الفم|مفصل|فك",
    fields: [
      {
        key: "tmj",
        labelEn: "TMJ / occlusion",
        labelAr: "المفصل الفكي / الإطباق",
        rows: 1,
        phEn: "Clicks, deviation, range, wear…",
        phAr: "الفرقعة، الانحراف، المدى، التآكل…",
      },
      {
        key: "lesions",
        labelEn: "Mucosal lesions",
        labelAr: "آفات الغشاء المخاطي",
        rows: 2,
        phEn: "Site, size, character, duration…",
        phAr: "الموقع، الحجم، الطبيعة، المدة…",
      },
      {
        key: "parafunction",
        labelEn: "Parafunction",
        labelAr: "العادات اللاوظيفية",
        rows: 1,
        phEn: "Bruxism, clenching, habits…",
        phAr: "صرير الأسنان، الإطباق الشديد، العادات…",
      },
    ],
  },
];
