// Sets the directions in a Word file that was filled in. Word orders words by what each run says of its direction, and
// whoever made the file could not know whether a name would be Arabic or Latin.
import { bidi, RLM, stretches } from "./directions.ts";

/** What comes after an element in its properties: Word insists on the order. */
const AFTER_BIDI =
  "adjustRightInd|snapToGrid|spacing|ind|contextualSpacing|mirrorIndents|suppressOverlap|jc|textDirection|textAlignment|textboxTightWrap|outlineLvl|divId|cnfStyle|rPr|sectPr|pPrChange";
const AFTER_JC = AFTER_BIDI.slice(AFTER_BIDI.indexOf("textDirection"));
const AFTER_RTL = "cs|em|lang|eastAsianLayout|specVanish|oMath|rPrChange";

/** Changes the paragraphs of a part in which marks of direction stand, as `inItself` puts them around a text. */
export function setFilledDirections(xml: string, styles: string): string {
  // A paragraph may hold others, in a text box. They are laid aside, so that each is looked at alone.
  const done: string[] = [];
  const open = [""];
  const add = (text: string) => open.push((open.pop() ?? "") + text);
  for (const piece of xml.split(/(<w:p(?: [^>]*[^/>])?>|<\/w:p>)/)) {
    if (/^<w:p[ >]/.test(piece) && !piece.includes("/>")) open.push(piece);
    else if (piece === "</w:p>") {
      const paragraph = open.pop() + piece;
      add(`\0${done.push(setDirections(paragraph, styles)) - 1}\0`);
    } else add(piece);
  }
  const putBack = (text: string): string =>
    text.replace(/\0(\d+)\0/g, (_, place) => putBack(done[Number(place)] ?? ""));
  return putBack(open.join(""));
}

function setDirections(paragraph: string, styles: string): string {
  const texts = [...paragraph.matchAll(/<w:t(?: [^>]*)?>([^<]*)/g)].map(([, text]) => text);
  // Signs such as "&amp;" have no direction.
  const text = texts.join("").replace(/&[^;]*;/g, (sign) => ";".repeat(sign.length));
  if (!/[\u200e\u200f]/.test(text)) return paragraph;

  const [, start = "", given = "<w:pPr></w:pPr>", content = ""] =
    /^(<w:p(?: [^>]*)?>)(?:<w:pPr\/>)?(<w:pPr>.*?<\/w:pPr>(?!<\/w:pPrChange>))?(.*)$/s.exec(paragraph) ?? [];
  const wasRtl = !/^(0|false|off)$/.test(settingOf("bidi", given, styles) ?? "0");
  // A paragraph that is nothing but one filled-in text runs like it. With other words around, it stays as it was made.
  const mark = /^\s*([\u200e\u200f]).*\1\s*$/s.exec(text)?.[1];
  const isRtl = mark ? mark === RLM : wasRtl;
  const properties = isRtl === wasRtl ? given : turn(given, isRtl, settingOf("jc", given, styles));

  const { levels } = bidi.getEmbeddingLevels(text, isRtl ? "rtl" : "ltr");
  let place = 0;
  const cutRun = (_: string, run: string, look: string | undefined, inside: string): string =>
    inside.replace(/<w:t(?: [^>]*)?>([^<]*)<\/w:t>|(?:(?!<w:t[ >]).)+/gs, (piece, written?: string) => {
      if (written === undefined) return `${run}${look ?? ""}${piece}</w:r>`;
      const from = place;
      place += written.length;
      return stretches(written, (index) => (levels[from + index] ?? 0) % 2 === 1)
        .map(({ text, key }) => `${run}${directed(look, key)}<w:t xml:space="preserve">${text}</w:t></w:r>`)
        .join("");
    });
  const run = /(<w:r(?: [^>]*)?>)(<w:rPr>.*?<\/w:rPr>(?!<\/w:rPrChange>))?(.*?)<\/w:r>/gs;
  return start + properties + content.replace(run, cutRun);
}

/** The text stays on its side of the page: where the paragraph began, it now ends. */
function turn(properties: string, isRtl: boolean, side = "start"): string {
  const turned = put(properties, "bidi", isRtl ? "1" : "0", AFTER_BIDI);
  if (/^(start|left)$/.test(side)) return put(turned, "jc", "end", AFTER_JC);
  return /^(end|right)$/.test(side) ? put(turned, "jc", "start", AFTER_JC) : turned;
}

const directed = (look = "<w:rPr></w:rPr>", isRtl: boolean): string =>
  put(look, "rtl", isRtl ? "1" : "0", AFTER_RTL);

function put(properties: string, name: string, value: string, after: string): string {
  const rest = properties.replace(new RegExp(`<w:${name}(?: [^>]*)?/>`), "");
  const place = rest.search(new RegExp(`<w:(?:${after})[ />]|</w:[pr]Pr>$`));
  return `${rest.slice(0, place)}<w:${name} w:val="${value}"/>${rest.slice(place)}`;
}

/** What the paragraph says itself, or else its style, the styles that this one is based on, and the whole document. */
function settingOf(name: string, properties: string, styles: string): string | undefined {
  const setting = new RegExp(`<w:${name}(?: w:val="([^"]*)")?/>`);
  const [ofDocument = "", ...all] = styles.split(/(?=<w:style )/);
  const usual = all.find((style) => /^[^>]* w:type="paragraph"[^>]* w:default="1"/.test(style));
  const looked = new Set<string>();
  for (let from: string | undefined = properties; from && !looked.has(from); ) {
    const found = setting.exec(from);
    if (found) return found[1] ?? "1";
    looked.add(from);
    const id: string | undefined = /<w:(?:pStyle|basedOn) w:val="([^"]*)"/.exec(from)?.[1];
    from = id ? all.find((style) => /^[^>]*/.exec(style)?.[0].includes(` w:styleId="${id}"`)) : usual;
  }
  const found = setting.exec(ofDocument);
  return found ? (found[1] ?? "1") : undefined;
}
