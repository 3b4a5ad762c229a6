// The form of a service. Minutes and price are texts of digits: no price is "on request", and 0 is free.
import { patchSiteService } from "../../../data/api/site-content.ts";
import type { SiteService } from "../../../data/records/site.ts";
import { trimmed } from "../parts/trimmed.ts";
import type { ContentKind } from "../parts/use-content-list.ts";

export type ServiceDraft = Pick<SiteService, "nameEn" | "nameAr" | "descEn" | "descAr"> & {
  mins: string;
  priceIqd: string;
};

export const SERVICES: ContentKind<SiteService, ServiceDraft> = {
  entity: "service",
  path: "/services",
  patch: patchSiteService,
  empty: { nameEn: "", nameAr: "", descEn: "", descAr: "", mins: "30", priceIqd: "" },
  // The way from a stored service to its form. A price of null becomes an empty text, 0 becomes
  // "0", and `fieldsOf` turns both back unchanged.
  draftOf: ({ nameEn, nameAr, descEn, descAr, mins, priceIqd }) => ({
    ...{ nameEn, nameAr, descEn, descAr },
    mins: String(mins),
    priceIqd: priceIqd === null ? "" : String(priceIqd),
  }),
  // `Number("")` is 0, so empty minutes are saved as 0. For the price that would mean free, so the
  // empty text is caught first and becomes null.
  fieldsOf: ({ mins, priceIqd, ...texts }) => ({
    ...trimmed(texts),
    mins: Number(mins),
    priceIqd: priceIqd === "" ? null : Number(priceIqd),
  }),
  // A name in one language is enough. Spaces alone don't count.
  isFilled: ({ nameEn, nameAr }) => (nameEn + nameAr).trim() !== "",
};
