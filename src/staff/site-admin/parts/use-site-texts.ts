// The texts of the public site's editors, which no other screen loads.
import { siteBrand as brandAr } from "../../workspace/dictionary/ar/site-brand.ts";
import { siteContent as contentAr } from "../../workspace/dictionary/ar/site-content.ts";
import { siteBrand as brand } from "../../workspace/dictionary/en/site-brand.ts";
import { siteContent as content } from "../../workspace/dictionary/en/site-content.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const TEXTS = { en: { ...content, ...brand }, ar: { ...contentAr, ...brandAr } };

export const useSiteTexts = (): typeof TEXTS.en => TEXTS[useStaff().lang];
