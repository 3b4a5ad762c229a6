// What the documents that the clinic gives to people have in common, in the language of the document.
import type { ClinicIdentity } from "../../../src/data/tables/clinic-identity.ts";
import type { Lang } from "../../../src/data/tables/in-language.ts";
import type { Logo } from "./logo.ts";

export type Paper = {
  lang: Lang;
  clinic: ClinicIdentity;
  logo: Logo | null;
  title: string;
  /** Under the title: the number or the date. */
  mark: string;
  patient: string;
  /** What stands under the letterhead. */
  facts: Fact[];
};

export type Fact = { name: string; value: string };

export type Table = {
  title: string;
  /** `share` of the width, in percent. */
  columns: { name: string; share: number; isAmount?: true }[];
  rows: string[][];
};

/** They stand before the number of a page and before the number of all pages. */
export const PAGE_WORDS = { en: ["Page", "of"], ar: ["صفحة", "من"] } as const;
