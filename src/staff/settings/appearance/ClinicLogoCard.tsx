// Shows the clinic's logo, which its owner and content admins may change. The header follows every change.
import { ClinicLogoError, removeClinicLogo, uploadClinicLogo } from "../../../data/api/change-clinic-logo.ts";
import { LOGO_TYPES } from "../../../data/tables/upload-limits.ts";
import { intoView } from "../../../kit/into-view.ts";
import { refreshAppIconsFromLogo } from "../../staff-kit/app-icons.ts";
import { clinicInitial } from "../../workspace/layout/ClinicTile.tsx";
import { useClinicLogo } from "../../workspace/layout/use-clinic-logo.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { wordsOfRefusal } from "../../workspace/words-of-refusal.ts";
import { FileActions } from "../parts/FileActions.tsx";
import { NotLoaded } from "../parts/NotLoaded.tsx";
import notes from "../parts/notes.module.css";
import { SettingsBlock } from "../parts/SettingsBlock.tsx";
import { useFileWrites } from "../parts/use-file-writes.ts";
import styles from "./ClinicLogoCard.module.css";

/**
 * The keys are also the names by which a fault is told. A code of `ClinicLogoError` other than
 * "upload" is used as a key as it stands, so it needs its words here in both languages. `denied`
 * also serves as the note for those who may not change the logo.
 */
const COPY = {
  en: {
    title: "Clinic logo",
    hint: "Shown in the corner of this app, on the website and on papers, and as the icon of the patient app. Without a logo, this app shows the clinic’s initial.",
    unread: "The clinic’s logo could not be read.",
    upload: "Upload logo",
    replace: "Change logo",
    remove: "Remove",
    type: "Unsupported file type — use JPG, PNG or WEBP.",
    size: "File is too large (max 20 MB).",
    denied: "Only the clinic owner or an assigned content admin can change the logo.",
    failed: "Could not upload — please try again.",
    removal: "Could not remove — please try again.",
  },
  ar: {
    title: "شعار العيادة",
    hint: "يظهر في زاوية هذا التطبيق وعلى الموقع والمطبوعات، وهو أيقونة تطبيق المريض. ومن دون شعار يظهر هنا الحرف الأول من اسم العيادة.",
    unread: "تعذّرت قراءة شعار العيادة.",
    upload: "رفع شعار",
    replace: "تغيير الشعار",
    remove: "إزالة",
    type: "نوع الملف غير مدعوم — استخدم JPG أو PNG أو WEBP.",
    size: "حجم الملف كبير جداً (الحد الأقصى 20 ميغابايت).",
    denied: "يمكن لمالك العيادة أو مسؤول المحتوى المُعيَّن فقط تغيير الشعار.",
    failed: "تعذّر الرفع — يرجى المحاولة مجدداً.",
    removal: "تعذّر الحذف — يرجى المحاولة مجدداً.",
  },
};

export function ClinicLogoCard() {
  const { lang, isAr, session } = useStaff();
  // `url` is undefined until the logo has been read, and empty if the clinic has none. `src` is
  // what can be drawn: it may be missing although there is a `url`, when the picture doesn't load.
  const { url, src, onError, isUnread, retry } = useClinicLogo();
  const t = COPY[lang];
  // Both changes go through this one `begin`, so they share `busy` and `fault`, and an upload and
  // a removal can't overlap.
  const { busy, fault, begin, tell } = useFileWrites(t, url);
  /** Another logo than the one that was known before. */
  const isChanged = (now: typeof url) => url !== undefined && now !== url;

  // The icons are made from the same file, but after the upload: one that fails leaves them as
  // they were.
  const upload = (file: File) =>
    begin(async () => {
      try {
        await uploadClinicLogo(file);
        await refreshAppIconsFromLogo(file);
      } catch (error) {
        // An error of another kind, such as a lost connection, has no code and counts as a failed
        // upload.
        const code = error instanceof ClinicLogoError ? error.code : "upload";
        // "upload" has another meaning in the texts, the button's label, so it is told as
        // "failed"; a code such as "denied" keeps its name. If the clinic gave a reason of its
        // own, those words are shown instead. `isChanged` lets the message go once a later reading
        // finds another logo, as when just the answer to an upload was lost.
        tell(code === "upload" ? "failed" : code, isChanged, wordsOfRefusal(error, lang));
      }
    });
  const remove = () =>
    begin(async () => {
      // A refusal comes back as a false result and not as an error with a code, so there is one
      // message for it.
      if (!(await removeClinicLogo())) tell("removal", isChanged);
    });

  // The preview has three states. While `url` is undefined it stays empty, with a `src` it shows
  // the picture, and otherwise the clinic's initial. `hasFile` goes by `url` and not by `src`, so
  // a logo that doesn't load can still be removed.
  return (
    <SettingsBlock title={t.title} hint={t.hint} data-clinic-logo-card="">
      <div className={styles.logo}>
        <div className={styles.preview} data-clinic-logo-preview="" data-logo-bare={src ? "1" : undefined}>
          {src && <img src={src} alt="" onError={onError} data-clinic-logo-img="" />}
          {!src && url !== undefined && clinicInitial(session.clinic, isAr)}
        </div>
        <FileActions
          name="clinic-logo"
          texts={{ ...t, readOnly: t.denied }}
          accept={LOGO_TYPES.join()}
          canEdit={session.isSuperAdmin || session.isContentAdmin}
          hasFile={Boolean(url)}
          busy={busy}
          onUpload={upload}
          onRemove={remove}
        />
      </div>
      {isUnread && <NotLoaded text={t.unread} onRetry={retry} data-clinic-logo-unread="" />}
      {fault && (
        <p ref={intoView} className={notes.fault} role="alert">
          {fault}
        </p>
      )}
    </SettingsBlock>
  );
}
