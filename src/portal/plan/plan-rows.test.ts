/*
 * Checks, without drawing anything, how records become the rows that the plan tab shows. The main
 * subject is the choice of language when a text exists only in the other one, and the rule
 * differs: medicines, advice and gallery names fall back, while an English timeline leaves Arabic
 * labels out. Grouping, order and the mark for the latest photo are covered as well.
 */
import { expect, test } from "vitest";
import type { SharedAdvice, SharedImage, SharedRegimen } from "../../data/records/portal.ts";
import { texts as ar } from "../dictionary/ar.ts";
import { texts as en } from "../dictionary/en.ts";
import { adviceGroups, galleryAlt, medicationRow, timelineItems } from "./plan-rows.ts";

// Each case has the fields of a medicine, whether the page is Arabic, and the part of the row that
// must match. Fields that a case doesn't name, such as isOver, are not compared.
test.each<[Partial<SharedRegimen>, boolean, object]>([
  [
    { drugName: "Amoxicillin", strength: "500 mg", duration: "5 days", doseQty: "1", form: "capsule" },
    false,
    { drug: "Amoxicillin", strength: "500 mg", how: ["1 capsule", "for 5 days"] },
  ],
  [{ drugName: "", drugNameAr: "غسول" }, true, { drug: "غسول", strength: "", how: [], instructions: "" }],
  [{ drugName: "Mouthwash", instructionsEn: "Twice" }, true, { drug: "Mouthwash", instructions: "Twice" }],
])("medicine %j, in Arabic: %j", (regimen, isAr, row) => {
  // The records are incomplete and need the cast; fields that are absent must not break the row.
  expect(medicationRow({ id: "r1", ...regimen } as SharedRegimen, isAr, "Asia/Baghdad")).toMatchObject(row);
});

test("advice is grouped by kind, each text in the page's language or the one that there is", () => {
  // All four texts are empty unless given, so a card shows which single text the choice has to
  // find.
  const card = (id: string, kind: string, texts: Partial<SharedAdvice>) =>
    ({ id, kind, titleEn: "", titleAr: "", bodyEn: "", bodyAr: "", ...texts }) as SharedAdvice;
  // Deliberately out of order and with the routine cards apart, so that neither the order of the
  // groups nor their members can be right by chance.
  const advice = [
    card("1", "warning", { bodyAr: "اتصل" }),
    card("2", "routine", { titleEn: "Brush", titleAr: "فرّش" }),
    card("3", "post_op", { titleEn: "Rest" }),
    card("4", "routine", { titleEn: "Floss" }),
    card("5", "of another kind", { titleEn: "Hidden" }),
  ];
  // Reduces each group to its label and one text per card; the body stands in where there is no
  // title.
  const shown = adviceGroups(advice, false, en).map(({ label, items }) => [
    label,
    ...items.map(({ title, body }) => title || body),
  ]);
  // The order of the groups is fixed and not that of the input: the warning came first and ends
  // last. Within a group the input order stays, so Brush is before Floss. The card of an unknown
  // kind is gone.
  expect(shown).toEqual([
    ["After your procedure", "Rest"],
    ["Everyday care", "Brush", "Floss"],
    ["When to seek urgent help", "اتصل"],
  ]);
  // Place 1 is the routine group, after the one for procedures. Its first card has both titles,
  // and the Arabic page takes the Arabic one.
  expect(adviceGroups(advice, true, ar)[1]?.items[0]?.title).toBe("فرّش");
});

const image = (texts: Partial<SharedImage>) =>
  ({
    id: "i",
    capturedOn: "2025-03-09",
    stageLabel: "",
    stageLabelAr: "",
    caption: "",
    captionAr: "",
    ...texts,
  }) as SharedImage;

test("an English timeline has no Arabic labels, an Arabic one takes the English ones where it must", () => {
  const images = [
    image({ stageLabelAr: "قبل", captionAr: "أول زيارة" }),
    image({ stageLabel: "Now", caption: "Almost there" }),
  ];
  // The first photo has only Arabic labels, so in English its stage and caption are empty and its
  // alt is the date alone. The second shows the full form, stage and date joined by a dash.
  expect(timelineItems(images, false)).toMatchObject([
    { stage: "", caption: "", alt: "9 March 2025", isLatest: false },
    { stage: "Now", caption: "Almost there", alt: "Now — 9 March 2025", isLatest: true },
  ]);
  expect(timelineItems(images, true)).toMatchObject([
    { stage: "قبل", caption: "أول زيارة" },
    { stage: "Now", caption: "Almost there" },
  ]);
  // A lone photo is the last one too, yet isn't marked as latest, since there is no earlier one to
  // set it apart from.
  expect(timelineItems(images.slice(0, 1), false)[0]?.isLatest).toBe(false);
});

test("a photo without a caption is named after the gallery", () => {
  // Unlike the timeline, the gallery uses an Arabic caption on an English page rather than drop
  // it. Only with no caption in either language does the name of the gallery step in.
  expect([galleryAlt(image({}), true, ar), galleryAlt(image({ captionAr: "أشعة" }), false, en)]).toEqual([
    "المعرض",
    "أشعة",
  ]);
});
