// The clinic's name, look and words, as visitors read them first. The texts are one form with one "Save"; pictures are saved
// as soon as they are uploaded, and the app gallery is staged.
import { type FormEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import type { SiteBrand } from "../../../data/records/site.ts";
import { BRAND_TEXTS } from "../../../data/tables/site-limits.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { SaveBar } from "../../staff-kit/save-bar/SaveBar.tsx";
import { ReadFailure } from "../../workspace/reads/ReadFailure.tsx";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ContentState } from "../parts/ContentState.tsx";
import { useSiteRead } from "../parts/site-reads.ts";
import { useAskFirst } from "../parts/UnsavedQuestion.tsx";
import { type OnDirtyChange, useTellDirty } from "../parts/unsaved.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { AppGalleryCard } from "./AppGalleryCard.tsx";
import { BrandCard } from "./BrandCard.tsx";
import styles from "./BrandEditor.module.css";
import { BrandTexts, type FormPart } from "./BrandTexts.tsx";
import { BusySign } from "./BusySign.tsx";
import { ADDRESS, HERO, MISSION } from "./brand-fields.ts";
import { DraftBanner } from "./DraftBanner.tsx";
import { HeroImageCard } from "./HeroImageCard.tsx";
import { IdentityCard } from "./IdentityCard.tsx";
import { LinkField } from "./LinkField.tsx";
import { LogoCard } from "./LogoCard.tsx";
import { SocialsCard } from "./SocialsCard.tsx";
import { useBrandDraft } from "./use-brand-draft.ts";
import { useBrandForm } from "./use-brand-form.ts";
import { StatsCard, ValuesCard } from "./ValuesAndStats.tsx";

const COPY = {
  en: "Whether changes wait to be published could not be read.",
  ar: "تعذّر التحقق من وجود تغييرات تنتظر النشر.",
};

/**
 * Reads the brand and mounts the form only once there is one, so everything in `BrandForms` can
 * count on a stored brand to compare with.
 */
export function BrandEditor({ onDirtyChange }: { onDirtyChange?: OnDirtyChange }) {
  const brand = useSiteRead<SiteBrand>("/brand");
  return (
    <ContentState read={brand}>
      {brand.value && <BrandForms stored={brand.value} brand={brand} onDirtyChange={onDirtyChange} />}
    </ContentState>
  );
}

type BrandFormsProps = { stored: SiteBrand; brand: Read<SiteBrand>; onDirtyChange?: OnDirtyChange };

/**
 * Brings together two things that are saved separately: the typed texts in `edit`, written by the
 * form's submit, and the staged draft in `draft`, ended from the banner. They meet in two places.
 * While either is being written the text fields are locked, and a draft that was published or
 * dropped takes the unsaved text with it. The cards for logo and hero image get the stored brand
 * and its read instead, as they save on their own.
 */
function BrandForms({ stored, brand, onDirtyChange }: BrandFormsProps) {
  const { lang } = useStaff();
  const t = useSiteTexts();
  const askFirst = useAskFirst();
  const edit = useBrandForm(stored, brand);
  const draft = useBrandDraft(brand);
  // Lets the gallery card, far down the page, send the focus up to the banner.
  const banner = useRef<HTMLElement>(null);
  /** Somebody wanted to save, so faults are told. */
  const [isChecked, setChecked] = useState(false);
  const { fields, change, isDirty } = edit;
  // Makes unsaved text known outside this form, together with the way to drop it.
  useTellDirty(isDirty, edit.discard, onDirtyChange);

  // What was typed goes once the draft is published or dropped, so nobody may type on meanwhile.
  const part: FormPart = { fields, change, isSaving: edit.isSaving || draft.busy };

  // Checks the fields by what they show: each field marks its own fault with `aria-invalid`, and
  // the first one in the order of the page gets the focus. Nothing is sent while there is one, so
  // a wrong link also holds back a changed name.
  function save(event: FormEvent<HTMLFormElement>): void {
    event.preventDefault();
    // The button is only marked as disabled and Enter submits as well, so an unchanged or locked
    // form has to be stopped here.
    if (!isDirty || part.isSaving) return;
    const { currentTarget } = event;
    // The fields mark their faults only when `isChecked` is set. Without the flush that would be
    // rendered after the search below, which would find nothing and let a wrong form through.
    flushSync(() => setChecked(true));
    const wrong = currentTarget.querySelector<HTMLElement>('[aria-invalid="true"]');
    if (wrong) {
      wrong.focus();
      // The reason stands under the field, where the bar would cover it.
      wrong.scrollIntoView({ block: "center" });
    } else {
      // With the check passed, faults are no longer told, so a field that is half typed later
      // isn't marked until somebody wants to save again.
      setChecked(false);
      void edit.save();
    }
  }

  // Both ways of ending a draft pass through here. With unsaved text the person is asked first,
  // and keeping on editing leaves draft and text alone.
  const endDraft = (end: () => Promise<boolean>) =>
    askFirst(isDirty, async () => {
      // The text is dropped only when the draft has really ended. When publishing fails, `end`
      // gives false and what was typed stays in the fields.
      if (await end()) edit.discard();
    });

  return (
    <form className={styles.editor} noValidate onSubmit={save}>
      <p className={form.hint}>{t.wbLede}</p>
      {!draft.read.value && (
        <ReadFailure reads={[draft.read]} mark="data-brand-draft">
          {COPY[lang]}
        </ReadFailure>
      )}
      {draft.isStaged && (
        <DraftBanner
          ref={banner}
          busy={draft.busy}
          disabled={edit.isSaving}
          onPublish={() => endDraft(draft.publish)}
          onDiscard={() => endDraft(draft.discard)}
        />
      )}
      <IdentityCard {...part} isChecked={isChecked} />
      <BrandCard title={t.wbHero}>
        <BrandTexts {...part} rows={HERO} />
      </BrandCard>
      <BrandCard title={t.wbMission}>
        <BrandTexts {...part} rows={MISSION} />
      </BrandCard>
      <ValuesCard {...part} />
      <StatsCard {...part} />
      <SocialsCard {...part} isChecked={isChecked} />
      <BrandCard title={t.wbAddress}>
        <BrandTexts {...part} rows={ADDRESS} />
        <LinkField
          label={t.wbMapUrl}
          value={fields.mapUrl}
          onChange={(mapUrl) => change({ mapUrl })}
          maxLength={BRAND_TEXTS.mapUrl}
          placeholder={t.wbMapUrlPh}
          readOnly={part.isSaving}
          isChecked={isChecked}
        />
      </BrandCard>
      <LogoCard stored={stored} brand={brand} />
      <HeroImageCard stored={stored} brand={brand} />
      <AppGalleryCard
        stored={stored}
        draft={draft.read}
        onDraftStaged={(staged) => {
          // Puts the answer of the write straight into the draft's read, so the gallery and the
          // banner are up to date without waiting for another request.
          draft.read.change(() => ({ draft: staged }));
          // It knows where the pictures are that others have staged.
          void brand.reload();
        }}
        onSeeDraft={draft.isStaged ? () => banner.current?.focus() : undefined}
      />
      <SaveBar>
        {isDirty ? (
          <p className={styles.unsaved}>{t.webUnsaved}</p>
        ) : (
          <p className={styles.saved} aria-hidden="true">
            {t.webSaved}
          </p>
        )}
        <button
          type="submit"
          data-btn="solid"
          // A `disabled` button would lose the focus once the form is saved.
          aria-disabled={!isDirty || part.isSaving}
          aria-busy={edit.isSaving}
          data-brand-save=""
        >
          {edit.isSaving && <BusySign />}
          {t.wbSave}
        </button>
      </SaveBar>
    </form>
  );
}
