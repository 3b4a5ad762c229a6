import { siteContentErrorText } from "../../../data/api/site-content.ts";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useSiteTexts } from "./use-site-texts.ts";

/** What to tell somebody whose change of the site wasn't saved. `refused` is for a refusal that says nothing to people. */
export function useWhyNotSaved(): (error: unknown, refused?: string) => string {
  const { lang, isAr } = useStaff();
  const t = useSiteTexts();
  return (error, refused = t.webSaveFailed) =>
    whyNotSaved(error, lang, siteContentErrorText(error, isAr) ?? refused);
}
