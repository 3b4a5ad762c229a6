// What the clinic stands for, and a few numbers that it is proud of.
import type { BrandStat, BrandValue } from "../../../data/records/site.ts";
import { MAX_STATS, MAX_VALUES, STAT_TEXT, VALUE_TEXT } from "../../../data/tables/site-limits.ts";
import { Field } from "../../../kit/fields/Field.tsx";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { NamedPair } from "../parts/TextPair.tsx";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import type { FormPart } from "./BrandTexts.tsx";
import { ItemsCard } from "./ItemsCard.tsx";
import styles from "./ValuesAndStats.module.css";

/**
 * Serves twice: it is what the add button appends, and `ItemsCard` lays each stored value over it
 * so that missing texts read as "". Lists may hold this very object, so it must not be changed in
 * place.
 */
const NO_VALUE: BrandValue = { title_en: "", title_ar: "", desc_en: "", desc_ar: "" };
/**
 * Keyed like the item, since `NamedPair` is given the names of the two texts it edits.
 */
const VALUE_LIMITS = {
  title_en: VALUE_TEXT,
  title_ar: VALUE_TEXT,
  desc_en: VALUE_TEXT,
  desc_ar: VALUE_TEXT,
};

/**
 * A typed title goes from `changeValue` to `ItemsCard`, which merges it into its item and builds a
 * new list. That list then replaces `valuesList` in the form.
 */
export function ValuesCard({ fields: { valuesList }, change, isSaving }: FormPart) {
  const t = useSiteTexts();
  return (
    <ItemsCard
      title={t.wbValues}
      add={t.wbAddValue}
      items={valuesList}
      empty={NO_VALUE}
      max={MAX_VALUES}
      isSaving={isSaving}
      onChange={(items) => change({ valuesList: items })}
      fields={(value, changeValue) => {
        // Both pairs edit the same draft. Each reports only its own keys, and the merge in
        // `ItemsCard` keeps the others, so a new title leaves the description as it was.
        const pair = { draft: value, change: changeValue, isSaving, limits: VALUE_LIMITS };
        return (
          <div className={styles.value}>
            <div className={form.langGrid}>
              <NamedPair {...pair} label={t.wbValueTitle} names={["title_en", "title_ar"]} />
            </div>
            <div className={form.langGrid}>
              <NamedPair {...pair} label={t.wbValueDesc} names={["desc_en", "desc_ar"]} />
            </div>
          </div>
        );
      }}
    />
  );
}

/**
 * `value` is a text and not a number, so something like "10+" can be entered.
 */
const NO_STAT: BrandStat = { value: "", label_en: "", label_ar: "" };
/**
 * Covers the labels alone; the field of `value` gets `STAT_TEXT` directly.
 */
const STAT_LIMITS = { label_en: STAT_TEXT, label_ar: STAT_TEXT };

/**
 * The figure is shared by both languages and only its label comes in two. Typing "12" calls
 * `changeStat({ value: "12" })`, which turns { value: "", label_en: "Doctors", label_ar: "" } into
 * the same stat with "12".
 */
export function StatsCard({ fields: { stats }, change, isSaving }: FormPart) {
  const t = useSiteTexts();
  return (
    <ItemsCard
      title={t.wbStats}
      add={t.wbAddStat}
      items={stats}
      empty={NO_STAT}
      max={MAX_STATS}
      isSaving={isSaving}
      onChange={(items) => change({ stats: items })}
      fields={(stat, changeStat) => (
        <div className={styles.stat}>
          <Field
            label={t.wbStatValue}
            value={stat.value}
            onChange={(value) => changeStat({ value })}
            maxLength={STAT_TEXT}
            readOnly={isSaving}
            dir="ltr"
          />
          <NamedPair
            label={t.wbStatLabel}
            names={["label_en", "label_ar"]}
            draft={stat}
            change={changeStat}
            isSaving={isSaving}
            limits={STAT_LIMITS}
          />
        </div>
      )}
    />
  );
}
