// What editors may write in the texts of the brand.
import { SOCIAL_SITES } from "../../../src/data/records/site.ts";
import {
  BRAND_TEXTS,
  MAX_STATS,
  MAX_VALUES,
  SOCIAL_LINK,
  STAT_TEXT,
  VALUE_TEXT,
} from "../../../src/data/tables/site-limits.ts";
import { isSiteLink } from "../../../src/data/tables/site-link.ts";
import {
  anyObject,
  listOf,
  optional,
  type Reader,
  readFields,
  readGiven,
  trimmedText,
} from "../../core/fields.ts";
import { Refusal } from "../../core/refusal.ts";

/** Empty, or the address of a site. Any other kind of address could do something on the visitor's device. */
const link =
  (name: string, maxLength: number): Reader<string> =>
  (value) => {
    // The text is trimmed and its length is checked first, so the link is judged in the form in
    // which it is returned.
    const typed = trimmedText(maxLength)(value);
    if (isSiteLink(typed)) return typed;
    // For a social link the detail is the site, such as "facebook", and not the field socials.
    throw new Refusal(400, "bad_request", {
      detail: name,
      messageEn: "A link has to be the address of a site and begin with https://.",
      messageAr: "يجب أن يكون الرابط عنوان موقع يبدأ بـ https://.",
    });
  };

/**
 * Turns each name with its maximum length into a reader of that name. The cast gives back the
 * names, which Object.fromEntries loses in its type.
 */
const textsOf = <Name extends string>(limits: Readonly<Record<Name, number>>) =>
  Object.fromEntries(
    Object.entries<number>(limits).map(([name, length]) => [name, trimmedText(length)]),
  ) as Record<Name, Reader<string>>;

const valueText = optional(trimmedText(VALUE_TEXT), "");
const statText = optional(trimmedText(STAT_TEXT), "");
/**
 * Each site gets its own reader, so that a refusal can name it.
 */
const socials = Object.fromEntries(SOCIAL_SITES.map((site) => [site, link(site, SOCIAL_LINK)]));

/**
 * mapUrl has to stand after the spread: it replaces the plain text reader that textsOf makes for
 * the same name.
 */
export const brandTexts = {
  ...textsOf(BRAND_TEXTS),
  mapUrl: link("mapUrl", BRAND_TEXTS.mapUrl),
  valuesList: listOf(
    (item) =>
      readFields(anyObject(item), {
        title_en: valueText,
        title_ar: valueText,
        desc_en: valueText,
        desc_ar: valueText,
      }),
    0,
    MAX_VALUES,
  ),
  stats: listOf(
    (item) => readFields(anyObject(item), { value: statText, label_en: statText, label_ar: statText }),
    0,
    MAX_STATS,
  ),
  // Sites that weren't sent are not filled in.
  socials: (sites: unknown) => readGiven(anyObject(sites), socials),
};
