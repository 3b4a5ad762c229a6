// The profile as a Word file.
import { AlignmentType, HeadingLevel, ImageRun, Paragraph } from "docx";
import { asLine } from "../../core/documents/directions.ts";
import {
  ACCENT,
  COLUMN,
  HAIRLINE,
  HEADING,
  SMALL,
  STRONG,
  type Style,
  TEXT,
} from "../../core/documents/look.ts";
import type { Fact } from "../../core/documents/paper.ts";
import type { Picture } from "../../core/documents/small-picture.ts";
import {
  type Block,
  border,
  type Cell,
  gap,
  grid,
  line,
  lines,
  NO_BORDERS,
  table,
  twips,
  wordFile,
} from "../../core/documents/word.ts";
import type { Part } from "./parts.ts";
import type { ProfileText } from "./profile-text.ts";

const COPY = { en: { nothing: "Nothing recorded yet." }, ar: { nothing: "لا يوجد شيء مسجّل بعد." } };

const SECTION: Style = { size: 14, color: ACCENT, isBold: true };

/**
 * Each section becomes its title, the blocks of its parts and a gap, all in one flat list. A
 * section without parts is given one text part, so its title never stands alone.
 */
export function profileDocx(profile: ProfileText): Promise<ArrayBuffer> {
  const nothing: Part = { text: COPY[profile.lang].nothing };
  return wordFile(
    profile,
    profile.sections.flatMap(({ title, parts }, place) => [
      line(title, SECTION, profile, {
        heading: HeadingLevel.HEADING_1,
        keepNext: true,
        border: { bottom: { ...border(ACCENT, 1), space: 3 } },
        spacing: { before: twips(10), after: twips(6) },
      }),
      ...(parts.length > 0 ? parts : [nothing]).flatMap((part) => blocksOf(part, profile)),
      // Nothing more may stand below the last one: it could begin an empty page.
      gap(place < profile.sections.length - 1 ? 14 : 1),
    ]),
  );
}

/**
 * A part is known by the one property it has, and the table is what remains after the other kinds.
 * A new kind of part needs its own line before the last one.
 */
function blocksOf(part: Part, profile: ProfileText): Block[] {
  if ("heading" in part) return heading(part, profile);
  if ("text" in part) return lines(part.text, TEXT, profile);
  if ("fields" in part) return [fields(part.fields, profile)];
  if ("sums" in part) return [gap(4), sums(part.sums, profile)];
  if ("pictures" in part) return rowsOf(part.pictures).map((row) => pictures(row, profile));
  return [table(part.table, profile)];
}

/**
 * Both the heading and its remark hold on to the paragraph after them, so neither is left at the
 * foot of a page without what it introduces.
 */
function heading({ heading, remark }: Extract<Part, { heading: string }>, profile: ProfileText): Block[] {
  const title = line(heading, HEADING, profile, {
    heading: HeadingLevel.HEADING_2,
    keepNext: true,
    spacing: { before: twips(8), after: twips(2) },
  });
  return remark ? [title, line(remark, SMALL, profile, { keepNext: true })] : [title];
}

/** In characters. A shorter text stays on one page. */
const LONG_TEXT = 1000;

/**
 * Only the length of the value decides whether a row may run over to the next page. One of 1000
 * characters still stays whole and one of 1001 may be split, as a row taller than the page has to
 * be.
 */
function fields(facts: Fact[], profile: ProfileText): Block {
  const cell = (text: string, style: Style): Cell => ({
    margins: { top: twips(4), bottom: twips(4), left: twips(6), right: twips(6) },
    borders: { ...NO_BORDERS, bottom: border(HAIRLINE, 0.75) },
    children: lines(text, style, profile),
  });
  const rows = facts.map(({ name, value }) => ({
    cells: [cell(name, COLUMN), cell(value, TEXT)],
    isSplit: value.length > LONG_TEXT,
  }));
  return grid([28, 72], rows, profile);
}

/**
 * The empty first column, 48 of 100, moves the amounts towards the end of the line. Every row but
 * the last holds on to the next one, so the sums stay together; if the last did so too, it would
 * pull along whatever follows them.
 */
function sums(facts: Fact[], profile: ProfileText): Block {
  const margins = { top: twips(3), left: twips(6), right: twips(6) };
  const rows = facts.map(({ name, value }, place) => {
    const keepNext = place < facts.length - 1;
    return {
      cells: [
        { margins, children: [line("", STRONG, profile, { keepNext })] },
        { margins, children: [line(name, STRONG, profile, { keepNext })] },
        { margins, children: [line(value, STRONG, profile, { keepNext, atEnd: true })] },
      ],
    };
  });
  return grid([48, 24, 28], rows, profile);
}

type Captioned = Picture & { caption: string };

/** A panorama would be too small beside another picture. */
const isWide = ({ width, height }: Picture) => width > 1.8 * height;

/** Two beside each other, or a wide one alone. */
function rowsOf(all: Captioned[]): Captioned[][] {
  // The order of the album is kept, so a picture may stay without a partner: normal, normal, wide,
  // normal gives rows of two, one and one. Exactly 1.8 times as wide as high, such as 1800 by
  // 1000, is not yet wide.
  const rows: Captioned[][] = [];
  for (const picture of all) {
    const last = rows.at(-1);
    if (last?.length === 1 && !last.some(isWide) && !isWide(picture)) last.push(picture);
    else rows.push([picture]);
  }
  return rows;
}

/** The largest size on the page, in pixels of which an inch has 96. */
const ALONE = { width: 670, height: 400 };
const IN_PAIR = { width: 325, height: 270 };

/**
 * Both limits hold, and the 1 keeps a small picture from being enlarged. In a pair, 1200 by 900 is
 * scaled by the smaller of 325/1200 and 270/900 and becomes 325 by 244; a wide one of 1200 by 400
 * becomes 670 by 223.
 */
function pictures(row: Captioned[], profile: ProfileText): Block {
  const isAlone = row.some(isWide);
  const room = isAlone ? ALONE : IN_PAIR;
  const cells = row.map(({ bytes, width, height, caption }) => {
    const scale = Math.min(room.width / width, room.height / height, 1);
    const text = asLine(caption);
    // The type has to match the bytes: `makeProfile` asks for its small pictures as `jpg` too.
    const picture = new ImageRun({
      type: "jpg",
      data: bytes,
      transformation: { width: Math.round(width * scale), height: Math.round(height * scale) },
      altText: { name: text, description: text, title: text },
    });
    return {
      margins: { top: twips(6), bottom: twips(6), left: twips(6), right: twips(6) },
      children: [
        // Not `keepNext`: it would also keep this row with the next one, and so all pictures on one page.
        new Paragraph({ alignment: AlignmentType.CENTER, children: [picture] }),
        line(caption, SMALL, profile),
      ],
    };
  });
  if (isAlone) return grid([100], [{ cells }], profile);
  // A picture that is left without a partner keeps the size and the column that it would have in a
  // pair. The spare cell fills its row, and is cut off when there are already two.
  const empty = { children: [gap()] };
  return grid([50, 50], [{ cells: [...cells, empty].slice(0, 2) }], profile);
}
