// Where else on the web the clinic is.
import { SOCIAL_SITES } from "../../../data/records/site.ts";
import { SOCIAL_LINK } from "../../../data/tables/site-limits.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { BrandCard } from "./BrandCard.tsx";
import type { CheckedPart } from "./BrandTexts.tsx";
import { SOCIALS } from "./brand-fields.ts";
import { LinkField } from "./LinkField.tsx";

/**
 * `change` replaces `socials` as a whole, so each field spreads the other links around its own;
 * without that, typing the Instagram link would drop the Facebook one. A site without a link reads
 * as "", which keeps its input controlled from the start.
 */
export function SocialsCard({ fields: { socials }, change, isSaving, isChecked }: CheckedPart) {
  const t = useSiteTexts();
  return (
    <BrandCard title={t.wbSocials}>
      <div className={form.langGrid}>
        {SOCIAL_SITES.map((site) => (
          <LinkField
            key={site}
            label={t[SOCIALS[site]]}
            value={socials[site] ?? ""}
            onChange={(link) => change({ socials: { ...socials, [site]: link } })}
            maxLength={SOCIAL_LINK}
            readOnly={isSaving}
            isChecked={isChecked}
          />
        ))}
      </div>
    </BrandCard>
  );
}
