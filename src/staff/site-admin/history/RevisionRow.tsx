// An earlier version: whose it is, who saved it, when, and which fields had changed.

import type { RevisionEntity, SiteRevision } from "../../../data/records/site.ts";
import { clockInTz } from "../../../data/tables/clinic-days.ts";
import { formatsIn } from "../../../data/tables/date-formats.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { joinParts } from "../../../kit/join-parts.tsx";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { AUTO_DIR, type Lang } from "../../../shell/boot/language.ts";
import { Pill } from "../../staff-kit/admin-form/Pill.tsx";
import { DeleteQuestion } from "../../staff-kit/sections/DeleteQuestion.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { fieldWords } from "./field-words.ts";
import styles from "./RevisionRow.module.css";

/**
 * One sentence for both kinds in `ALSO` that have a gallery, posts and services.
 */
const GALLERY = {
  en: "Its gallery comes back too, with pictures that were removed since.",
  ar: "سيعود معها معرض الصور كما كان، بما فيه الصور التي أُزيلت لاحقاً.",
};

/** What else a version brings along. Who sees the record stays as it is. */
const ALSO: Partial<Record<RevisionEntity, Record<Lang, string>>> = {
  brand: {
    en: "The photos come back too, with those that were removed since.",
    ar: "ستعود معها الصور أيضاً، بما فيها التي أُزيلت لاحقاً.",
  },
  team: {
    en: "The person’s photo comes back too, even if it was removed since.",
    ar: "ستعود معها صورة العضو أيضاً، حتى لو أُزيلت لاحقاً.",
  },
  post: GALLERY,
  service: GALLERY,
  result: {
    en: "If it has other photos, the case leaves the site until you confirm the patient’s consent and publish it again.",
    ar: "إذا كانت صورها مختلفة، فلن تظهر الحالة للزوار حتى تؤكّد موافقة المريض وتنشرها من جديد.",
  },
};

/**
 * Built once when the module loads, not for each row. `timeOf` picks the formatter by `lang`. The
 * clinic's zone isn't among these options, because `timeOf` applies it through `clockInTz` before
 * it formats.
 */
const TIMES = formatsIn({
  ...{ day: "numeric", month: "short", year: "numeric" },
  ...{ hour: "numeric", minute: "2-digit" },
});

type RevisionRowProps = {
  /**
   * Its `summary` lists changed columns, such as "title_en". They also serve as React keys, so a
   * column may stand there only once. An empty list shows a pill in place of the words.
   */
  revision: SiteRevision;
  /** There is nothing to bring back. */
  standsNow: boolean;
  /**
   * Picks the sentence from `ALSO` and the Arabic words of the fields: for "team", the column
   * "title_ar" is looked up as "team title" before plain "title".
   */
  entity: RevisionEntity;
  /** For a version whose record has no name. */
  name: string;
  /** It asks whether to bring this version back. */
  isAsked: boolean;
  /**
   * Disables the button that asks, and is passed on to the question.
   */
  busy: boolean;
  onAsk: () => void;
  onCancel: () => void;
  /**
   * Called without arguments, so the caller has to bind it to this revision. Only the "yes" of the
   * question leads here.
   */
  onRestore: () => void;
};

/**
 * The row doesn't remember whether it asks. `onAsk` and `onCancel` only report the press, and the
 * question comes or goes when the parent changes `isAsked`. What isn't destructured stays in
 * `props`, among it the fallback `name`.
 */
export function RevisionRow({ revision, standsNow, entity, isAsked, busy, ...props }: RevisionRowProps) {
  const { lang, isAr } = useStaff();
  const t = useSiteTexts();
  const zone = useClinicZone();
  // The button is taken out of the page while the question stands, and the focus it had goes with
  // it. The hook follows `isAsked` to give the focus back once the button is there again.
  const restore = useFocusBack(isAsked);
  const { id, createdAt, summary } = revision;
  // With `||` an empty name falls back too, not just a missing one.
  const name = inLanguage(revision.name, revision.nameAr, isAr) || props.name;
  // A version without a name for its author in this language is put down to `t.whSystem`.
  const author = (isAr ? revision.changedByNameAr : revision.changedByName) || t.whSystem;
  // Used twice, in the head and in the question, so both show the same time. The `dateTime`
  // attribute keeps the raw `createdAt`.
  const time = timeOf(createdAt, lang, zone);
  return (
    <li className={styles.row} data-revision-row={id}>
      <div className={styles.head}>
        <div>
          <strong {...AUTO_DIR}>{name}</strong>
          <p className={styles.soft}>
            <span>
              {t.whBy} <bdi>{author}</bdi>
            </span>
            <time dir="auto" dateTime={createdAt}>
              {time}
            </time>
          </p>
        </div>
        {!isAsked && !standsNow && (
          <button
            ref={restore}
            type="button"
            data-btn="back"
            disabled={busy}
            onClick={props.onAsk}
            data-revision-revert={id}
          >
            <Icon name="restore" />
            {t.whRestore}
          </button>
        )}
      </div>
      {summary.length === 0 ? (
        <p>
          <Pill tone="draft">{t.whNoChanges}</Pill>
        </p>
      ) : (
        <p className={styles.changes}>
          {t.whChanged}:
          {summary.map((field) => (
            <span key={field} dir={isAr ? "auto" : "ltr"}>
              {fieldWords(entity, field, lang)}
            </span>
          ))}
        </p>
      )}
      {isAsked && (
        <DeleteQuestion
          isHarmless
          question={t.whRestoreConfirm}
          more={
            <>
              <span className={styles.named}>{joinParts([name, time, `${t.whBy} ${author}`])}</span>
              {ALSO[entity]?.[lang]}
            </>
          }
          yes={t.whRestoreYes}
          no={t.whRestoreNo}
          busy={busy}
          onYes={props.onRestore}
          onNo={props.onCancel}
          yesMarks={{ "data-revision-confirm": id }}
        />
      )}
    </li>
  );
}

/** By the clinic's clock. A time that can't be read is shown as it is. */
const timeOf = (at: string, lang: Lang, zone: string): string =>
  Number.isNaN(Date.parse(at)) ? at : TIMES[lang].format(clockInTz(at, zone));
