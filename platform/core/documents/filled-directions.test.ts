/*
 * Builds short paragraphs of Word XML, runs them through `setFilledDirections` and compares the
 * whole result as a string, so the order of the elements counts too. The filled-in names come from
 * `inItself`, whose marks are what makes a paragraph be changed at all. `run` writes what goes in
 * and `piece` what must come out.
 */
import { expect, test } from "vitest";
import { inItself } from "./directions.ts";
import { setFilledDirections } from "./filled-directions.ts";

const run = (text: string, look = "") => `<w:r>${look}<w:t>${text}</w:t></w:r>`;
/**
 * The marks stay in the written texts but can't be seen, so they are taken out before comparing.
 */
const plain = (xml: string) => xml.replace(/[\u200e\u200f]/g, "");
const piece = (text: string, isRtl: boolean) =>
  `<w:r><w:rPr><w:rtl w:val="${isRtl ? 1 : 0}"/></w:rPr><w:t xml:space="preserve">${text}</w:t></w:r>`;
const arabic = inItself("سارة");
const latin = inItself("Sara");

// In the third case a word stands before the first mark, so the paragraph keeps its direction.
// There "Sara" has level 2, which is even, and gets `w:rtl` 0, put between `w:b` and `w:lang`.
test.each([
  {
    what: "a name turns its paragraph, and stays on its side",
    given: `<w:p><w:pPr><w:spacing w:after="1"/></w:pPr>${run(arabic)}</w:p>`,
    wanted: `<w:p><w:pPr><w:bidi w:val="1"/><w:spacing w:after="1"/><w:jc w:val="end"/></w:pPr>${piece("سارة", true)}</w:p>`,
  },
  {
    what: "the same in an Arabic file, whose usual style runs from right to left",
    styles:
      '<w:styles><w:style w:type="paragraph" w:default="1" w:styleId="a"><w:pPr><w:bidi/><w:jc w:val="right"/></w:pPr></w:style>',
    given: `<w:p w:a="1">${run(latin)}</w:p>`,
    wanted: `<w:p w:a="1"><w:pPr><w:bidi w:val="0"/><w:jc w:val="start"/></w:pPr>${piece("Sara", false)}</w:p>`,
  },
  {
    what: "other words keep their paragraph as it is, and each direction gets its run",
    given: `<w:p><w:pPr><w:bidi/></w:pPr>${run(`المريض &amp; ${latin}`, "<w:rPr><w:b/><w:lang/></w:rPr>")}</w:p>`,
    wanted: `<w:p><w:pPr><w:bidi/></w:pPr>${[
      ["المريض &amp; ", 1],
      ["Sara", 0],
    ]
      .map(
        ([text, rtl]) =>
          `<w:r><w:rPr><w:b/><w:rtl w:val="${rtl}"/><w:lang/></w:rPr><w:t xml:space="preserve">${text}</w:t></w:r>`,
      )
      .join("")}</w:p>`,
  },
  {
    what: "a text box is looked at alone, and nothing else of its paragraph changes",
    given: `<w:p>${run("Box")}<w:r><w:txbxContent><w:p/><w:p>${run(arabic)}</w:p></w:txbxContent></w:r></w:p>`,
    wanted: `<w:p>${run("Box")}<w:r><w:txbxContent><w:p/><w:p><w:pPr><w:bidi w:val="1"/><w:jc w:val="end"/></w:pPr>${piece("سارة", true)}</w:p></w:txbxContent></w:r></w:p>`,
  },
])("$what", ({ given, wanted, styles = "" }) => {
  expect(plain(setFilledDirections(given, styles))).toBe(wanted);
});
