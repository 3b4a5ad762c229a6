// What the glyph palette inserts into clinical texts, by tab. A big table: load it only where it is needed.

export type GlyphCategory = {
  /**
   * Distinct for each tab, but not the prefix of the codes in it. The codes of "procmat" begin
   * with "pm.", and those that begin with "tooth." are spread over two tabs: "tooth.C" is in
   * "teeth", "tooth.caries" in "conditions". So the tab of a glyph can't be told from its code.
   */
  id: string;
  /**
   * Both labels are required, so a tab that lacks one of the languages doesn't compile. An empty
   * string would still pass the type check.
   */
  labelEn: string;
  labelAr: string;
  /**
   * The order has a meaning: "teeth" goes from the jaws to the kinds of teeth, the Palmer corners,
   * the two numberings and last the names. A new glyph belongs beside its like, not simply at the
   * end.
   */
  glyphs: Glyph[];
};

/**
 * Only `code` tells two glyphs apart. `char` can't serve as a key, because tabs share letters: "L"
 * is the lower jaw as "jaw.L" and lingual as "surf.L", and "C" stands for a canine twice within
 * one tab, as "tooth.C" and "tn.3".
 */
export type Glyph = {
  /** Unique in the whole table. "fdi.", "uni." and "tn." begin the codes of tooth numbers and names. */
  code: string;
  /** The text inserted: one character or more. */
  char: string;
  /**
   * Needed to choose rightly between glyphs that insert the same text: "M" is "Molar" in one tab
   * and "Mesial" in another.
   */
  labelEn: string;
  /**
   * The generated tooth numbers keep Latin digits here too, so that the label shows the same
   * number as the text inserted. The grades of mobility are written out by hand, with Arabic
   * digits.
   */
  labelAr: string;
  /** Always in sight, above the tabs. */
  pinned?: true;
};

/**
 * In FDI numbers the first digit is the quadrant and the second counts from the midline to the
 * back. Quadrant 1 is the upper right, 2 the upper left, 3 the lower left and 4 the lower right,
 * so 1, 2, 4, 3 names the right side first in both jaws. `flatMap` joins the four groups of eight
 * into one list of 32. With `map` they would stay nested and couldn't be spread into the category
 * as glyphs. Sorting the quadrants would move 31 to 38 before 41 to 48, which the test forbids.
 */
const fdiGlyphs: Glyph[] = [1, 2, 4, 3].flatMap((quadrant) =>
  [1, 2, 3, 4, 5, 6, 7, 8].map((place) => {
    // The digits are joined as text, not added: quadrant 4 and place 6 make "46", not 10.
    const tooth = `${quadrant}${place}`;
    // Quadrant 4, place 6 gives the code "fdi.46" and inserts a bare "46". The prefix keeps the
    // code apart from the universal one: "fdi.11" and "uni.11" both exist and mean different
    // teeth, an upper right central incisor and an upper left canine.
    return { code: `fdi.${tooth}`, char: tooth, labelEn: `FDI ${tooth}`, labelAr: `سن ${tooth}` };
  }),
);

/**
 * Universal numbers run through the whole mouth without quadrants, so a single count is enough.
 * `Array.from` calls the function once for each index from 0 to 31 and ignores the first argument,
 * which is undefined here.
 */
const universalGlyphs: Glyph[] = Array.from({ length: 32 }, (_, i) => {
  // The index begins at 0 and the teeth at 1. Without the addition the list would run from #0 to
  // #31.
  const tooth = i + 1;
  // Only the inserted text carries the "#": index 7 gives the code "uni.8" and the text "#8". In a
  // clinical note that mark is what distinguishes universal "#11" from FDI "11". Numbers aren't
  // padded, so "uni.1" is also the beginning of "uni.10" to "uni.19". Look up one tooth by its
  // whole code, and use only the prefix with its dot to find the group.
  return {
    code: `uni.${tooth}`,
    char: `#${tooth}`,
    labelEn: `Universal ${tooth}`,
    labelAr: `يونيفرسال ${tooth}`,
  };
});

/**
 * Tabs and glyphs are held in the order written here, and the two generated lists are spread in
 * place among the teeth, so a consumer sees plain glyphs and needn't know which were computed.
 * `readonly` covers the outer array alone. The `glyphs` arrays are shared by all importers, so
 * copy one before sorting or changing it. The test fixes the total at 156, of which 82 are in
 * "teeth", so adding or removing an entry means changing that number too. A new code must differ
 * from those in the other tabs as well.
 */
export const GLYPH_CATEGORIES: readonly GlyphCategory[] = [
  {
    id: "teeth",
    labelEn: "Teeth",
    labelAr: "الأسنان",
    glyphs: [
      { code: "jaw.U", char: "U", labelEn: "Upper jaw", labelAr: "الفك العلوي", pinned: true },
      { code: "jaw.L", char: "L", labelEn: "Lower jaw", labelAr: "الفك السفلي", pinned: true },
      { code: "tooth.I", char: "I", labelEn: "Incisor", labelAr: "قاطع" },
      { code: "tooth.C", char: "C", labelEn: "Canine", labelAr: "ناب" },
      { code: "tooth.P", char: "P", labelEn: "Premolar", labelAr: "ضاحك" },
      { code: "tooth.M", char: "M", labelEn: "Molar", labelAr: "رحى" },
      { code: "palmer.UR", char: "┘", labelEn: "Upper right (Palmer)", labelAr: "العلوي الأيمن (بالمر)" },
      { code: "palmer.UL", char: "└", labelEn: "Upper left (Palmer)", labelAr: "العلوي الأيسر (بالمر)" },
      { code: "palmer.LR", char: "┐", labelEn: "Lower right (Palmer)", labelAr: "السفلي الأيمن (بالمر)" },
      { code: "palmer.LL", char: "┌", labelEn: "Lower left (Palmer)", labelAr: "السفلي الأيسر (بالمر)" },
      ...fdiGlyphs,
      ...universalGlyphs,
      { code: "tn.1", char: "CI", labelEn: "Central incisor", labelAr: "القاطع المركزي" },
      { code: "tn.2", char: "LI", labelEn: "Lateral incisor", labelAr: "القاطع الجانبي" },
      { code: "tn.3", char: "C", labelEn: "Canine", labelAr: "الناب" },
      { code: "tn.4", char: "PM1", labelEn: "First premolar", labelAr: "الضاحك الأول" },
      { code: "tn.5", char: "PM2", labelEn: "Second premolar", labelAr: "الضاحك الثاني" },
      { code: "tn.6", char: "M1", labelEn: "First molar", labelAr: "الرحى الأولى" },
      { code: "tn.7", char: "M2", labelEn: "Second molar", labelAr: "الرحى الثانية" },
      { code: "tn.8", char: "M3", labelEn: "Third molar", labelAr: "الرحى الثالثة" },
    ],
  },
  {
    id: "procmat",
    labelEn: "Proc / Mat",
    labelAr: "الإجراءات والمواد",
    glyphs: [
      { code: "pm.xla", char: "XLA", labelEn: "Extraction", labelAr: "قلع" },
      { code: "pm.snp", char: "S&P", labelEn: "Scale & polish", labelAr: "تقليح وتلميع" },
      { code: "pm.srp", char: "SRP", labelEn: "Scaling & root planing", labelAr: "تقليح وتسوية جذور" },
      { code: "pm.fs", char: "F/S", labelEn: "Fissure sealant", labelAr: "سادّ شقوق" },
      { code: "pm.cr", char: "CR", labelEn: "Composite", labelAr: "كمبوزت" },
      { code: "pm.am", char: "AM", labelEn: "Amalgam", labelAr: "ملغم" },
      { code: "pm.gic", char: "GIC", labelEn: "Glass ionomer", labelAr: "أيونومر زجاجي" },
      { code: "pm.rmgic", char: "RMGIC", labelEn: "Resin-modified GIC", labelAr: "أيونومر معدّل بالراتنج" },
      { code: "pm.zoe", char: "ZOE", labelEn: "Zinc oxide eugenol", labelAr: "أكسيد الزنك أوجينول" },
      { code: "pm.caoh", char: "Ca(OH)₂", labelEn: "Calcium hydroxide", labelAr: "هيدروكسيد الكالسيوم" },
      {
        code: "pm.mta",
        char: "MTA",
        labelEn: "Mineral trioxide aggregate",
        labelAr: "مجمّع ثلاثي الأكسيد المعدني",
      },
      { code: "pm.gp", char: "GP", labelEn: "Gutta percha", labelAr: "غوتا بركا" },
      { code: "pm.pfm", char: "PFM", labelEn: "Porcelain-fused metal", labelAr: "خزف على معدن" },
      { code: "pm.emax", char: "E-max", labelEn: "E-max / lithium disilicate", labelAr: "إي-ماكس" },
      { code: "pm.la", char: "LA", labelEn: "Local anaesthetic", labelAr: "تخدير موضعي" },
      { code: "pm.ianb", char: "IANB", labelEn: "ID nerve block", labelAr: "تخدير ناقل سنخي سفلي" },
      { code: "pm.rd", char: "RD", labelEn: "Rubber dam", labelAr: "حاجز مطاطي" },
      { code: "pm.niti", char: "NiTi", labelEn: "Nickel-titanium file", labelAr: "مبرد نيكل-تيتانيوم" },
      { code: "pm.ss", char: "SS", labelEn: "Stainless steel", labelAr: "فولاذ مقاوم" },
    ],
  },
  {
    id: "surfaces",
    labelEn: "Surfaces",
    labelAr: "الأسطح",
    glyphs: [
      { code: "surf.M", char: "M", labelEn: "Mesial", labelAr: "إنسي" },
      { code: "surf.O", char: "O", labelEn: "Occlusal", labelAr: "إطباقي" },
      { code: "surf.D", char: "D", labelEn: "Distal", labelAr: "وحشي" },
      { code: "surf.B", char: "B", labelEn: "Buccal", labelAr: "شدقي" },
      { code: "surf.L", char: "L", labelEn: "Lingual", labelAr: "لساني" },
      { code: "surf.I", char: "I", labelEn: "Incisal", labelAr: "قاطعي" },
      { code: "surf.F", char: "F", labelEn: "Facial", labelAr: "وجهي" },
      { code: "surf.P", char: "P", labelEn: "Palatal", labelAr: "حنكي" },
    ],
  },
  {
    id: "conditions",
    labelEn: "Conditions",
    labelAr: "الحالات",
    glyphs: [
      { code: "tooth.caries", char: "●", labelEn: "Caries", labelAr: "تسوس" },
      { code: "tooth.restoration", char: "▣", labelEn: "Restoration / filling", labelAr: "حشوة / ترميم" },
      { code: "tooth.crown", char: "◯", labelEn: "Crown", labelAr: "تاج" },
      { code: "tooth.bridge", char: "═", labelEn: "Bridge / pontic", labelAr: "جسر / دمية" },
      { code: "tooth.veneer", char: "◧", labelEn: "Veneer", labelAr: "قشرة تجميلية" },
      { code: "tooth.missing", char: "✕", labelEn: "Missing", labelAr: "مفقود" },
      { code: "tooth.impacted", char: "⊗", labelEn: "Impacted", labelAr: "منطمر" },
      { code: "tooth.rct", char: "▽", labelEn: "Root canal (RCT)", labelAr: "علاج عصب" },
      { code: "tooth.implant", char: "⌶", labelEn: "Implant", labelAr: "زرعة" },
      { code: "tooth.sealant", char: "⌒", labelEn: "Sealant", labelAr: "سادّ الشقوق" },
    ],
  },
  {
    id: "perio",
    labelEn: "Perio",
    labelAr: "اللثة",
    glyphs: [
      { code: "perio.pd", char: "PD", labelEn: "Pocket depth", labelAr: "عمق الجيب" },
      { code: "perio.bop", char: "BOP", labelEn: "Bleeding on probing", labelAr: "نزف عند السبر" },
      { code: "perio.mob1", char: "Ⅰ", labelEn: "Mobility I", labelAr: "حركة درجة ١" },
      { code: "perio.mob2", char: "Ⅱ", labelEn: "Mobility II", labelAr: "حركة درجة ٢" },
      { code: "perio.mob3", char: "Ⅲ", labelEn: "Mobility III", labelAr: "حركة درجة ٣" },
      { code: "perio.furcation", char: "△", labelEn: "Furcation", labelAr: "مفترق الجذور" },
      { code: "perio.recession", char: "REC", labelEn: "Recession", labelAr: "انحسار لثوي" },
    ],
  },
  {
    id: "endo",
    labelEn: "Endo",
    labelAr: "العصب",
    glyphs: [
      { code: "endo.vitPos", char: "(+)", labelEn: "Vitality +", labelAr: "حيوية موجبة" },
      { code: "endo.vitNeg", char: "(−)", labelEn: "Vitality −", labelAr: "حيوية سالبة" },
      { code: "endo.percussion", char: "TTP", labelEn: "Tender to percussion", labelAr: "ألم عند القرع" },
      { code: "endo.apical", char: "PA", labelEn: "Periapical", labelAr: "ما حول الذروة" },
    ],
  },
  {
    id: "occlusion",
    labelEn: "Occlusion",
    labelAr: "الإطباق",
    glyphs: [
      { code: "occ.class1", char: "Cl Ⅰ", labelEn: "Class I", labelAr: "صنف أول" },
      { code: "occ.class2", char: "Cl Ⅱ", labelEn: "Class II", labelAr: "صنف ثانٍ" },
      { code: "occ.class3", char: "Cl Ⅲ", labelEn: "Class III", labelAr: "صنف ثالث" },
      { code: "occ.overjet", char: "OJ", labelEn: "Overjet", labelAr: "بروز أفقي" },
      { code: "occ.overbite", char: "OB", labelEn: "Overbite", labelAr: "عضّة عمودية" },
      { code: "occ.crossbite", char: "XB", labelEn: "Crossbite", labelAr: "عضّة معكوسة" },
      { code: "occ.openbite", char: "AOB", labelEn: "Open bite", labelAr: "عضّة مفتوحة" },
    ],
  },
  {
    id: "symbols",
    labelEn: "Symbols",
    labelAr: "الرموز",
    glyphs: [
      { code: "sym.degree", char: "°", labelEn: "Degree", labelAr: "درجة" },
      { code: "sym.times", char: "×", labelEn: "Times / by", labelAr: "ضرب / في" },
      { code: "sym.empty", char: "∅", labelEn: "None / absent", labelAr: "لا يوجد" },
      { code: "sym.half", char: "½", labelEn: "Half", labelAr: "نصف" },
      { code: "sym.third", char: "⅓", labelEn: "Third", labelAr: "ثلث" },
      { code: "sym.plusminus", char: "±", labelEn: "Plus–minus", labelAr: "زائد/ناقص" },
      { code: "sym.arrowRight", char: "→", labelEn: "Arrow", labelAr: "سهم" },
      { code: "sym.up", char: "↑", labelEn: "Increase", labelAr: "ارتفاع" },
      { code: "sym.down", char: "↓", labelEn: "Decrease", labelAr: "انخفاض" },
      { code: "sym.check", char: "✓", labelEn: "Yes / done", labelAr: "نعم / تم" },
      { code: "sym.cross", char: "✗", labelEn: "No / failed", labelAr: "لا / فشل" },
      { code: "sym.approx", char: "~", labelEn: "Approximate", labelAr: "تقريباً" },
      { code: "sym.almostEq", char: "≈", labelEn: "Approximately equal", labelAr: "يساوي تقريباً" },
      { code: "sym.lte", char: "≤", labelEn: "At most", labelAr: "أصغر أو يساوي" },
      { code: "sym.gte", char: "≥", labelEn: "At least", labelAr: "أكبر أو يساوي" },
      { code: "sym.numero", char: "№", labelEn: "Number", labelAr: "رقم" },
      { code: "sym.delta", char: "Δ", labelEn: "Change (delta)", labelAr: "تغيّر (دلتا)" },
      { code: "sym.male", char: "♂", labelEn: "Male", labelAr: "ذكر" },
      { code: "sym.female", char: "♀", labelEn: "Female", labelAr: "أنثى" },
    ],
  },
];
