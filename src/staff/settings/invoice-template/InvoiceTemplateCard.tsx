// The clinic's own Word file for invoices. Everybody can download the one to begin with; its owner and content admins
// upload theirs.
import { DOCX_TYPE } from "../../../data/api/invoice-template.ts";
import { intoView } from "../../../kit/into-view.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { FileActions } from "../parts/FileActions.tsx";
import { NotLoaded } from "../parts/NotLoaded.tsx";
import notes from "../parts/notes.module.css";
import { SettingsBlock } from "../parts/SettingsBlock.tsx";
import styles from "./InvoiceTemplateCard.module.css";
import { type TemplateFault, useInvoiceTemplate } from "./use-invoice-template.ts";

const COPY = {
  en: {
    title: "Invoice template",
    hint: "Upload a Word .docx to get invoices as Word files in your own layout. Download the reference first, edit it keeping the {tags}, then upload. PDFs and prints always have the standard layout.",
    loading: "Loading…",
    unread: "Whether you have a template of your own could not be read.",
    own: "Word files use your template",
    builtIn: "Using the built-in invoice layout",
    reference: "Download reference",
    upload: "Upload template",
    replace: "Replace template",
    remove: "Remove",
    readOnly: "Only the clinic owner or an assigned content admin can change the invoice template.",
  },
  ar: {
    title: "قالب الفاتورة",
    hint: "ارفع ملف Word بصيغة \u200E.docx\u200E لتحصل على فواتير Word بتصميمك الخاص. نزّل النموذج المرجعي أولاً، عدّله مع الإبقاء على الوسوم {tags}، ثم ارفعه. أما ملفات PDF والطباعة فتبقى بالتصميم الافتراضي.",
    loading: "جارٍ التحميل…",
    unread: "تعذّر التحقق من وجود قالب خاص بك.",
    own: "ملفات Word بقالبك",
    builtIn: "يُستخدم تصميم الفاتورة الافتراضي",
    reference: "تنزيل النموذج المرجعي",
    upload: "رفع قالب",
    replace: "استبدال القالب",
    remove: "إزالة",
    readOnly: "يمكن لمالك العيادة أو مسؤول المحتوى المُعيَّن فقط تغيير قالب الفاتورة.",
  },
};

/**
 * The two `Record` types make the compiler demand a text for each fault in each language, so a new
 * member of `TemplateFault` has to be worded here as well. A refusal that brings its own words is
 * shown with those instead.
 */
const FAULTS: Record<Lang, Record<TemplateFault, string>> = {
  en: {
    saving: "Could not save the file",
    reference: "Could not download the reference — please try again.",
    type: "Please choose a Word .docx file.",
    size: "File is too large (max 5 MB).",
    denied: "Only the clinic owner or an assigned content admin can change the template.",
    invalid: "This file is not a valid template. Keep the {tags} from the reference and re-upload.",
    upload: "Could not upload — please try again.",
    removal: "Could not remove — please try again.",
  },
  ar: {
    saving: "تعذّر حفظ الملف",
    reference: "تعذّر تنزيل النموذج المرجعي — يرجى المحاولة مجدداً.",
    type: "يرجى اختيار ملف Word بصيغة \u200E.docx\u200E.",
    size: "حجم الملف كبير جداً (الحد الأقصى 5 ميغابايت).",
    denied: "يمكن لمالك العيادة أو مسؤول المحتوى المُعيَّن فقط تغيير القالب.",
    invalid: "هذا الملف ليس قالباً صالحاً. أبقِ الوسوم {tags} من النموذج المرجعي ثم أعِد الرفع.",
    upload: "تعذّر الرفع — يرجى المحاولة مجدداً.",
    removal: "تعذّر الحذف — يرجى المحاولة مجدداً.",
  },
};

/**
 * Draws what `useInvoiceTemplate` knows and hands its actions to the buttons; the card keeps no
 * state of its own. When the template could not be read, `NotLoaded` takes the place of the status
 * line, so that the built-in layout isn't claimed by mistake. The buttons stay in either case. The
 * reference button is passed as a child of `FileActions`, which shows its children to everybody,
 * while the upload and remove buttons depend on `canEdit`.
 */
export function InvoiceTemplateCard() {
  const { lang, session, t } = useStaff();
  // The hook keeps a fault by its name and looks up the words at each rendering, so a fault
  // without words of its own follows a change of language.
  const template = useInvoiceTemplate(FAULTS[lang]);
  // `busy` covers upload, removal and the reference download together: while one of them runs, the
  // buttons for all three are disabled. `status` is null until a first answer has arrived, and the
  // line then reads `copy.loading`.
  const { status, isUnread, fault, busy, upload, remove, downloadReference } = template;
  const copy = COPY[lang];
  // An unknown status counts as no template. Until the answer arrives, the button therefore says
  // "Upload template" and there is no Remove button, but an upload is already possible.
  const hasTemplate = status?.hasTemplate ?? false;
  return (
    <SettingsBlock title={copy.title} hint={copy.hint} data-invoice-template-card="">
      {isUnread ? (
        <NotLoaded text={copy.unread} onRetry={template.retry} data-invoice-template-unread="" />
      ) : (
        <p
          className={styles.status}
          role="status"
          data-own={hasTemplate ? "" : undefined}
          data-invoice-template-status=""
        >
          {!status && copy.loading}
          {status && (hasTemplate ? copy.own : copy.builtIn)}
          {hasTemplate && status?.filename && (
            <>
              {" · "}
              <bdi>{status.filename}</bdi>
            </>
          )}
        </p>
      )}
      <FileActions
        name="invoice-template"
        texts={copy}
        accept={`${DOCX_TYPE},.docx`}
        canEdit={session.isSuperAdmin || session.isContentAdmin}
        hasFile={hasTemplate}
        busy={busy}
        onUpload={upload}
        onRemove={remove}
      >
        <button
          type="button"
          data-btn="back"
          disabled={busy}
          onClick={() => downloadReference(t.fileChooseFolder)}
          data-invoice-template-reference=""
        >
          {copy.reference}
        </button>
      </FileActions>
      {fault && (
        <p ref={intoView} className={notes.fault} role="alert">
          {fault}
        </p>
      )}
    </SettingsBlock>
  );
}
