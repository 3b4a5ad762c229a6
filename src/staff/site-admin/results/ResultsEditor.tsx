// Cases of the clinic, before and after their treatment. Visitors see one only while its patient agrees.
import { useRef } from "react";
import { patchSiteResult } from "../../../data/api/site-content.ts";
import type { Id } from "../../../data/records/session.ts";
import type { SiteResult, SiteService } from "../../../data/records/site.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { RESULT_TEXTS } from "../../../data/tables/site-limits.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { ReadFailure } from "../../workspace/reads/ReadFailure.tsx";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ContentFrame } from "../parts/ContentFrame.tsx";
import { RecordCard } from "../parts/RecordCard.tsx";
import { useSiteRead } from "../parts/site-reads.ts";
import { TextPair } from "../parts/TextPair.tsx";
import { trimmed } from "../parts/trimmed.ts";
import type { OnDirtyChange } from "../parts/unsaved.ts";
import { type ContentKind, type OpenForm, useContentList } from "../parts/use-content-list.ts";
import { usePictures } from "../parts/use-pictures.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { ConsentBox } from "./ConsentBox.tsx";
import { type Photos, ResultPhotoSlot } from "./ResultPhotoSlot.tsx";
import styles from "./ResultsEditor.module.css";

const COPY = {
  en: "The services could not be loaded.",
  ar: "تعذّر تحميل الخدمات.",
};

/**
 * The texts as they are stored, but the service as a plain string, because a select has no null
 * among its values.
 */
type ResultDraft = Pick<SiteResult, "titleEn" | "titleAr" | "captionEn" | "captionAr"> & {
  /** Empty for none. */
  serviceId: string;
};

/**
 * How cases differ from other site content, for useContentList. `draftOf` and `fieldsOf` must stay
 * each other's reverse for the service: null becomes "" in the form and null again when it is
 * saved.
 */
const RESULTS: ContentKind<SiteResult, ResultDraft> = {
  entity: "result",
  path: "/results",
  patch: patchSiteResult,
  empty: { titleEn: "", titleAr: "", captionEn: "", captionAr: "", serviceId: "" },
  draftOf: ({ titleEn, titleAr, captionEn, captionAr, serviceId }) => ({
    ...{ titleEn, titleAr, captionEn, captionAr },
    serviceId: serviceId ?? "",
  }),
  // The service is taken out before the trimming, since it is an id and not a text that somebody
  // typed.
  fieldsOf: ({ serviceId, ...texts }) => ({ ...trimmed(texts), serviceId: serviceId || null }),
  // A new case needs something other than spaces in one of its four texts; a service alone won't
  // do. An existing case passes even when all are empty, so its texts can be cleared.
  isFilled: ({ serviceId: _, ...texts }, isNew) => !isNew || Object.values(texts).join("").trim() !== "",
  staysOpen: true,
};

/**
 * Joins what the parts of a card have to share. A photo slot notes each photo it sends, and the
 * consent box of the same case reads those notes when it is clicked, so consent also covers a
 * photo whose answer is still on its way.
 */
export function ResultsEditor({ onDirtyChange }: { onDirtyChange?: OnDirtyChange }) {
  const { isAr } = useStaff();
  const t = useSiteTexts();
  const list = useContentList(RESULTS, onDirtyChange);
  // Read here once and passed down, so that the forms of all cases share one read and one failure.
  const services = useSiteRead<SiteService[]>("/services");
  const pictures = usePictures();
  /** Photos that were uploaded here, by their case. */
  const sent = useRef<Record<Id, Photos[]>>({});
  // Stores the new array as well as returning it. Otherwise a photo pushed by a slot would land in
  // an array that ConsentBox never gets. It is a ref because nothing on the page depends on it: a
  // push needs no render.
  const sentOf = ({ id }: SiteResult) => (sent.current[id] ??= []);
  const fields = (open: OpenForm<ResultDraft>) => <ResultFields {...open} services={services} />;
  return (
    <ContentFrame
      list={list}
      texts={{ lede: t.wrLede, add: t.wrNew, create: t.wrCreate, empty: t.wrEmpty }}
      fields={fields}
      isEmpty={list.items.length === 0}
    >
      {list.items.map((result) => (
        <RecordCard
          key={result.id}
          list={list}
          item={result}
          title={inLanguage(result.titleEn, result.titleAr, isAr)}
          badge={result.published && !result.archived && <span hidden data-result-live="" />}
          texts={{
            save: t.wrSave,
            publish: t.wrPublish,
            unpublish: t.wrUnpublish,
            archive: t.wrArchive,
            restore: t.wrRestore,
          }}
          notYet={result.consentConfirmed ? undefined : t.wrConsentRequired}
          above={
            <div className={styles.photos}>
              {(["before", "after"] as const).map((slot) => (
                <ResultPhotoSlot
                  key={slot}
                  slot={slot}
                  result={result}
                  pictures={pictures}
                  list={list}
                  onSend={(photo) => sentOf(result).push(photo)}
                />
              ))}
            </div>
          }
          fields={fields}
          below={<ConsentBox result={result} sent={() => sentOf(result)} list={list} />}
          data-result-card={result.id}
          toggleMarks={{ "data-result-expand": result.id }}
          publishMarks={{ "data-result-publish": "" }}
        />
      ))}
    </ContentFrame>
  );
}

type ResultFieldsProps = OpenForm<ResultDraft> & { services: Read<SiteService[]> };

/**
 * Draws the form for a new case and for an existing one. It must work before the services are
 * there: the texts can be edited, and the choice shows what it has, with "…" as a last entry that
 * can't be chosen.
 */
function ResultFields({ draft, change, isSaving, services: read }: ResultFieldsProps) {
  const { isAr, lang } = useStaff();
  const t = useSiteTexts();
  const pair = { draft, change, isSaving, limits: RESULT_TEXTS };
  // Call it with the service alone inside `map`: passed directly, it would get the index as
  // `isHidden`. A service without a name shows as "—", so its entry isn't blank.
  const optionOf = ({ id, nameEn, nameAr }: SiteService, isHidden = false) => (
    <option key={id} value={id} hidden={isHidden}>
      {inLanguage(nameEn, nameAr, isAr) || "—"}
    </option>
  );
  const { serviceId } = draft;
  const services = read.value ?? [];
  const offered = services.filter(({ archived }) => !archived);
  // False for an archived service, for one that isn't in the list and while the list hasn't
  // arrived. In these cases the chosen id gets a hidden option of its own: it is displayed but not
  // offered.
  const isOffered = offered.some(({ id }) => id === serviceId);
  // Used when the chosen id isn't in the list, for instance because the read failed. Without an
  // option for that id the select would look like "None", though the draft still has a service.
  // The cast is enough because `optionOf` reads just these three fields.
  const nameless = { id: serviceId, nameEn: "", nameAr: "" } as SiteService;
  return (
    <>
      <div className={form.langGrid}>
        <TextPair {...pair} label={t.wrTitle} name="title" placeholder={t.wrTitlePh} />
      </div>
      <div className={form.langGrid}>
        <TextPair {...pair} label={t.wrCaption} name="caption" placeholder={t.wrCaptionPh} rows={2} />
      </div>
      <label className={styles.service}>
        <span>{t.wrService}</span>
        <select
          value={serviceId}
          disabled={isSaving}
          onChange={({ target }) => change({ serviceId: target.value })}
          data-field=""
        >
          <option value="">{t.wrServiceNone}</option>
          {/* One that was archived since stays until somebody chooses another one. */}
          {serviceId && !isOffered && optionOf(services.find(({ id }) => id === serviceId) ?? nameless, true)}
          {offered.map((service) => optionOf(service))}
          {!read.value && <option disabled>…</option>}
        </select>
      </label>
      {!read.value && (
        <ReadFailure reads={[read]} mark="data-result-services">
          {COPY[lang]}
        </ReadFailure>
      )}
    </>
  );
}
