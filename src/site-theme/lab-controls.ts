// What the operator's colour lab shows around its sliders: their words, presets, a report on legibility, and where they
// stand for a colour that a clinic already has.
import { type Channels, contrastRatio, parseHexColour, toLinear } from "./colours.ts";
import {
  type GivenParams,
  labColours,
  THEME_LAB_DEFAULTS,
  type ThemeLabAxis,
  type ThemeLabParams,
} from "./lab-colours.ts";

/**
 * Every field is required, so an axis can't be added with a word missing in either language.
 */
export type ThemeLabAxisMeta = {
  labelAr: string;
  labelEn: string;
  hintAr: string;
  hintEn: string;
  /** The words at the slider's two ends. */
  minAr: string;
  maxAr: string;
  minEn: string;
  maxEn: string;
};

/**
 * The Record type makes the compiler demand an entry for each axis, and refuse one for an axis
 * that doesn't exist. Hue has the same word at both ends because it is a circle: 0 and 360 degrees
 * are the same red.
 */
export const THEME_LAB_AXIS_META: Record<ThemeLabAxis, ThemeLabAxisMeta> = {
  hue: {
    labelAr: "الصبغة",
    labelEn: "Hue",
    hintAr: "لون العلامة نفسه — أدر العجلة حتى يظهر لون عيادتك.",
    hintEn: "The brand colour itself — spin until you see your clinic.",
    minAr: "أحمر",
    maxAr: "أحمر",
    minEn: "Red",
    maxEn: "Red",
  },
  richness: {
    labelAr: "الغنى",
    labelEn: "Richness",
    hintAr: "قوّة اللون: هادئ ورمادي، أو غنيّ ومشبع.",
    hintEn: "Colour strength: muted and grey, or rich and saturated.",
    minAr: "هادئ",
    maxAr: "غنيّ",
    minEn: "Muted",
    maxEn: "Rich",
  },
  depth: {
    labelAr: "العمق",
    labelEn: "Depth",
    hintAr: "عمق اللون الداكن في التذييل والأشرطة الغامقة.",
    hintEn: "How deep the footer and dark bands sit.",
    minAr: "سطحي",
    maxAr: "عميق",
    minEn: "Shallow",
    maxEn: "Deep",
  },
  warmth: {
    labelAr: "الدفء",
    labelEn: "Warmth",
    hintAr: "حرارة الورق خلف المحتوى — بارد نظيف أو دافئ مريح.",
    hintEn: "The paper behind the content — cool and clean, or warm and easy.",
    minAr: "بارد",
    maxAr: "دافئ",
    minEn: "Cool",
    maxEn: "Warm",
  },
  contrast: {
    labelAr: "التباين",
    labelEn: "Contrast",
    hintAr: "بُعد النص عن الخلفية. لا يمكن أن ينزل تحت حدّ الوضوح.",
    hintEn: "How far the text sits from the paper. It cannot go below the legible floor.",
    minAr: "ناعم",
    maxAr: "صريح",
    minEn: "Soft",
    maxEn: "Stark",
  },
  finish: {
    labelAr: "اللمعان",
    labelEn: "Finish",
    hintAr: "ملمس السطوح: مطفي هادئ، أو لامع بانعكاسات وظلال حادّة.",
    hintEn: "Surface feel: flat and matt, or glossy with sheen and crisp shadow.",
    minAr: "مطفي",
    maxAr: "لامع",
    minEn: "Matt",
    maxEn: "Glossy",
  },
};

export type ThemeLabPreset = {
  id: string;
  nameAr: string;
  nameEn: string;
  descAr: string;
  descEn: string;
  /**
   * A full set, not a partial one: a preset fixes all six axes, so none of them falls back to a
   * default.
   */
  params: ThemeLabParams;
};

/**
 * Hue is in degrees, the other five axes run from 0 to 100. Values outside those ranges would
 * still compile, so check them by hand when adding a preset.
 */
export const THEME_LAB_PRESETS: ThemeLabPreset[] = [
  {
    id: "modern-sharp",
    nameAr: "عصري حاد",
    nameEn: "Modern & sharp",
    descAr: "ألوان واضحة وتباين عالٍ — عيادة حديثة تعرف ما تريد.",
    descEn: "Clear colour, high contrast — a modern practice that knows its mind.",
    params: { hue: 205, richness: 78, depth: 60, warmth: 12, contrast: 84, finish: 58 },
  },
  {
    id: "calm-matt",
    nameAr: "هادئ مطفي",
    nameEn: "Calm & matt",
    descAr: "ألوان مهدّئة بلا لمعان — مريحة للمريض القلق.",
    descEn: "Soothing, no shine — easy on an anxious patient.",
    params: { hue: 176, richness: 32, depth: 48, warmth: 30, contrast: 58, finish: 8 },
  },
  {
    id: "deep-luxe",
    nameAr: "عميق فاخر",
    nameEn: "Deep & luxurious",
    descAr: "قاعدة داكنة وورق دافئ ولمعان راقٍ — عيادة تجميل راقية.",
    descEn: "Dark anchor, warm paper, a refined sheen — a premium aesthetic clinic.",
    params: { hue: 268, richness: 58, depth: 92, warmth: 62, contrast: 72, finish: 82 },
  },
  {
    id: "bright-vivid",
    nameAr: "مشرق حيوي",
    nameEn: "Bright & lively",
    descAr: "لون غنيّ وطاقة عالية — عيادة أطفال أو عائلية.",
    descEn: "Rich colour, high energy — a family or paediatric practice.",
    params: { hue: 148, richness: 94, depth: 34, warmth: 24, contrast: 66, finish: 66 },
  },
  {
    id: "warm-welcome",
    nameAr: "دافئ ودود",
    nameEn: "Warm & welcoming",
    descAr: "ورق دافئ وحواف ناعمة — إحساس بيت لا بمستشفى.",
    descEn: "Warm paper, soft edges — a home, not a hospital.",
    params: { hue: 28, richness: 62, depth: 52, warmth: 88, contrast: 62, finish: 34 },
  },
  {
    id: "clinical-pure",
    nameAr: "طبي نقي",
    nameEn: "Clinical & pure",
    descAr: "أبيض بارد وأزرق طبي وتباين صريح — ثقة سريرية.",
    descEn: "Cool white, medical blue, plain contrast — clinical trust.",
    params: { hue: 226, richness: 46, depth: 66, warmth: 4, contrast: 90, finish: 22 },
  },
];

/** Where the sliders stand for this colour. Only hue and richness follow from it. */
export function paramsFromHex(colour: string, base: ThemeLabParams = THEME_LAB_DEFAULTS): ThemeLabParams {
  // Null for a text that is no colour, which the next step relies on.
  const channels = parseHexColour(colour);
  // A copy, so that a caller who changes the result doesn't change the shared defaults.
  if (!channels) return { ...base };
  const { chroma, hue } = chromaAndHue(channels);
  // Chroma 0.055 stands at 0 and chroma 0.2 at 100, in a straight line between them: 0.1275 gives
  // (0.0725 / 0.145) * 100 = 50. Colours outside that span are clamped, so a pure grey with chroma
  // near 0 would come to about -38 and gets 0. Different colours beyond an end therefore share one
  // slider position.
  const richness = Math.min(100, Math.max(0, ((chroma - 0.055) / 0.145) * 100));
  // The base goes first, so that hue and richness replace its own while depth, warmth, contrast
  // and finish stay. Rounding can lift a hue of 359.6 to 360, which is still a position of the
  // slider.
  return { ...base, hue: Math.round(hue), richness: Math.round(richness) };
}

/** How rich a colour is, and its hue in degrees. */
function chromaAndHue(channels: Channels): { chroma: number; hue: number } {
  // The matrices below hold for linear light only, so each channel is converted first. The cast is
  // needed because map() returns a plain array and loses the length of three.
  const [red, green, blue] = channels.map(toLinear) as Channels;
  // First half of the conversion to OKLab: three weighted sums of the channels, then their cube
  // roots. The weights of each sum add up to about 1, so a grey gives three nearly equal values.
  const l = Math.cbrt(0.4122214708 * red + 0.5363325363 * green + 0.0514459929 * blue);
  const m = Math.cbrt(0.2119034982 * red + 0.6806995451 * green + 0.1073969566 * blue);
  const s = Math.cbrt(0.0883024619 * red + 0.2817188376 * green + 0.6299787005 * blue);
  // The opponent axes of OKLab, roughly green to red here and blue to yellow in the next line. The
  // weights in each add up to about 0, so greys land close to the origin, where chroma is almost
  // nothing and the hue is only rounding noise.
  const a = 1.9779984951 * l - 2.428592205 * m + 0.4505937099 * s;
  const b = 0.0259040371 * l + 0.7827717662 * m - 0.808675766 * s;
  const degrees = (Math.atan2(b, a) * 180) / Math.PI;
  // Chroma is the distance from the origin, hue the angle around it. atan2 answers from -180 to
  // 180, so negative angles go once round: with a = 0 and b = -0.1 it says -90, which becomes 270.
  return { chroma: Math.hypot(a, b), hue: degrees < 0 ? degrees + 360 : degrees };
}

export type LabContrastRow = {
  id: string;
  labelAr: string;
  labelEn: string;
  /** With two decimals. */
  ratio: number;
  /**
   * The two thresholds in use: 4.5 for texts, 3 for lines and rings that only need to be noticed.
   * The literal type keeps out a third one.
   */
  min: 4.5 | 3;
  /**
   * Decided from the rounded ratio, so that it agrees with the number in the same row.
   */
  pass: boolean;
};

/** How well the palette of these sliders can be read. */
export function labContrastReport(params: GivenParams): LabContrastRow[] {
  // The colours are derived afresh from the sliders, so the report needs no tokens. Its parameters
  // may be incomplete, as labColours accepts them that way.
  const { ink, inkSoft, canvas, brand, brandHover, brandDeep, goldInk, lineStrong, focus } =
    labColours(params);
  const row = (
    id: string,
    [front, back]: [string, string],
    min: 4.5 | 3,
    labelEn: string,
    labelAr: string,
  ): LabContrastRow => {
    // Rounded before the comparison: 4.496 becomes 4.5 and passes, 4.494 becomes 4.49 and fails.
    const ratio = Math.round(contrastRatio(front, back) * 100) / 100;
    // The 1e-9 is slack for floating point. It is far smaller than the 0.01 between two rounded
    // ratios, so it can't let a 4.49 through.
    return { id, labelAr, labelEn, ratio, min, pass: ratio + 1e-9 >= min };
  };
  // Eight pairs of text, then two of lines. White is written out for cards and button texts, since
  // the lab doesn't vary it. The deep brand colour is tested twice because it has two roles: a
  // band under white text, and a text on the canvas. Changing it for one role can break the other.
  return [
    row("ink-canvas", [ink, canvas], 4.5, "Body ink on canvas", "النص على الخلفية"),
    row("ink-surface", [ink, "#ffffff"], 4.5, "Body ink on card", "النص على البطاقة"),
    row("inksoft-canvas", [inkSoft, canvas], 4.5, "Secondary text", "النص الثانوي"),
    row("white-brand", ["#ffffff", brand], 4.5, "Button text on brand", "نص الزر على لون العلامة"),
    row("white-hover", ["#ffffff", brandHover], 4.5, "Button text (hover)", "نص الزر عند الضغط"),
    row("white-deep", ["#ffffff", brandDeep], 4.5, "Text on the dark band", "النص على الشريط الداكن"),
    row("deep-canvas", [brandDeep, canvas], 4.5, "Brand as text", "لون العلامة كنص"),
    row("gold-canvas", [goldInk, canvas], 4.5, "Gold as text", "اللون الذهبي كنص"),
    row("line-canvas", [lineStrong, canvas], 3, "Control borders", "حدود عناصر التحكم"),
    row("focus-canvas", [focus, canvas], 3, "Focus ring", "حلقة التركيز"),
  ];
}
