// The people whom the public site presents, each with a portrait and with what patients say about them.
import { patchSiteTeamMember } from "../../../data/api/site-content.ts";
import type { SiteTeamMember } from "../../../data/records/site.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { MAX_YEARS, TEAM_TEXTS } from "../../../data/tables/site-limits.ts";
import { typedDigits } from "../../../data/tables/typed-number.ts";
import { Field } from "../../../kit/fields/Field.tsx";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ContentFrame } from "../parts/ContentFrame.tsx";
import { RecordCard } from "../parts/RecordCard.tsx";
import { TextPair } from "../parts/TextPair.tsx";
import { trimmed } from "../parts/trimmed.ts";
import type { OnDirtyChange } from "../parts/unsaved.ts";
import { type ContentKind, type OpenForm, useContentList } from "../parts/use-content-list.ts";
import { usePictures } from "../parts/use-pictures.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { PortraitRow } from "./PortraitRow.tsx";
import styles from "./TeamEditor.module.css";
import { TestimonialsEditor } from "./TestimonialsEditor.tsx";

const COPY = {
  en: "Write a dentist’s name as in their account: then patients can book them.",
  ar: "اكتب اسم الطبيب كما في حسابه، ليتمكّن المرضى من الحجز عنده.",
};

/**
 * The keys come from the table of limits, so a text can't be in the draft without having a limit.
 */
type TeamTexts = Pick<SiteTeamMember, keyof typeof TEAM_TEXTS>;
/** `years`: as `typedDigits` leaves it. */
type TeamMemberDraft = TeamTexts & { years: string };

/**
 * Names the texts one by one, because a whole member would bring `id`, `published` and the rest
 * into the draft, and `teamMemberPayload` passes on whatever it finds there.
 */
const textsOf = (source: TeamTexts): TeamTexts => {
  const { nameEn, nameAr, titleEn, titleAr, bioEn, bioAr, credentialsEn, credentialsAr } = source;
  return { nameEn, nameAr, titleEn, titleAr, bioEn, bioAr, credentialsEn, credentialsAr };
};

/**
 * Tells `useContentList` how members are read, checked and saved. A member goes through `draftOf`
 * into the form and through `fieldsOf` back into a payload, so a new field has to be added to
 * both, and to `empty`. `teamMemberPayload` can be named before its place because function
 * declarations are hoisted.
 */
const TEAM: ContentKind<SiteTeamMember, TeamMemberDraft> = {
  entity: "team",
  path: "/team",
  patch: patchSiteTeamMember,
  empty: {
    ...{ nameEn: "", nameAr: "", titleEn: "", titleAr: "" },
    ...{ bioEn: "", bioAr: "", credentialsEn: "", credentialsAr: "", years: "" },
  },
  // Null becomes an empty field and 12 becomes "12"; `teamMemberPayload` turns them back.
  draftOf: (member) => ({ ...textsOf(member), years: `${member.yearsExperience ?? ""}` }),
  fieldsOf: teamMemberPayload,
  // One name in either language is enough, and spaces alone are not a name.
  isFilled: ({ nameEn, nameAr }) => (nameEn + nameAr).trim() !== "",
  staysOpen: true,
};

/**
 * Limits the years here and not while typing, so the field keeps what was typed until it is saved.
 * Empty is tested apart, because `Number("")` is 0 and would claim no experience instead of an
 * unknown one.
 */
function teamMemberPayload({ years, ...texts }: TeamMemberDraft) {
  // Expects text that `Number` can read, as other text would give NaN. "7.5" gives 7 and "007"
  // gives 7.
  const whole = Math.floor(Number(years));
  return { ...trimmed(texts), yearsExperience: years === "" ? null : Math.min(whole, MAX_YEARS) };
}

export function TeamEditor({ onDirtyChange }: { onDirtyChange?: OnDirtyChange }) {
  const { isAr } = useStaff();
  const t = useSiteTexts();
  // Counts the reviews' unsaved changes too: the editor inside each card reports to
  // `list.inside.tell`, so `onDirtyChange` speaks for both.
  const list = useContentList(TEAM, onDirtyChange);
  // Held above the cards, so an upload outlives the closing of the card in which it was started.
  const pictures = usePictures();
  // Serves the form for a new member as well as each card. `MemberFields` is declared outside, so
  // it stays the same component between renders and typing doesn't cost an input its focus.
  const fields = (open: OpenForm<TeamMemberDraft>) => <MemberFields {...open} />;
  return (
    <ContentFrame
      list={list}
      texts={{ lede: t.wtLede, add: t.wtNew, create: t.wtCreate, empty: t.wtEmpty }}
      fields={fields}
      isEmpty={list.items.length === 0}
    >
      {list.items.map((member) => (
        <RecordCard
          key={member.id}
          list={list}
          item={member}
          title={inLanguage(member.nameEn, member.nameAr, isAr)}
          texts={{
            save: t.wtSave,
            publish: t.wtPublish,
            unpublish: t.wtUnpublish,
            archive: t.wtArchive,
            restore: t.wtRestore,
          }}
          above={<PortraitRow member={member} pictures={pictures} attach={list.attach} />}
          fields={fields}
        >
          <TestimonialsEditor teamId={member.id} onDirtyChange={list.inside.tell} />
        </RecordCard>
      ))}
    </ContentFrame>
  );
}

/**
 * Holds no state: each field shows `draft` and hands `change` only the part that differs. The
 * years pass through `typedDigits` at every change, together with their previous text, so the
 * draft gets the filtered text and not the raw input.
 */
function MemberFields({ draft, change, isSaving }: OpenForm<TeamMemberDraft>) {
  const { lang } = useStaff();
  const t = useSiteTexts();
  const pair = { draft, change, isSaving, limits: TEAM_TEXTS };
  return (
    <>
      <div className={form.langGrid}>
        <TextPair {...pair} label={t.wtName} name="name" placeholder={t.wtNamePh} />
      </div>
      <p className={form.hint}>{COPY[lang]}</p>
      <div className={form.langGrid}>
        <TextPair {...pair} label={t.wtTitle} name="title" placeholder={t.wtTitlePh} />
      </div>
      <div className={form.langGrid}>
        <TextPair {...pair} label={t.wtBio} name="bio" placeholder={t.wtBioPh} rows={4} />
      </div>
      <div className={form.langGrid}>
        <TextPair {...pair} label={t.wtCredentials} name="credentials" placeholder={t.wtCredsPh} />
      </div>
      <div className={styles.years}>
        <Field
          label={t.wtYears}
          value={draft.years}
          onChange={(text) => change({ years: typedDigits(text, draft.years) })}
          placeholder={t.wtYearsPh}
          readOnly={isSaving}
          inputMode="numeric"
          dir="ltr"
        />
      </div>
    </>
  );
}
