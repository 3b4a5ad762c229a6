// Where staff add photos, films and reports to a patient's file, above what is stored there already.

import { useCallback, useEffect, useEffectEvent, useMemo } from "react";
import { isPendingId } from "../../../../../data/offline/read-policy.ts";
import { isOutOfReach } from "../../../../../data/offline/sync-status.ts";
import type { Id } from "../../../../../data/records/session.ts";
import { statusOf } from "../../../../../data/requests/request-errors.ts";
import { counted } from "../../../../../data/tables/counted.ts";
import { inLanguage } from "../../../../../data/tables/in-language.ts";
import { Icon } from "../../../../../kit/Icon.tsx";
import { useStore } from "../../../../../kit/store.ts";
import { useFindPlace } from "../../../../workspace/drafts.tsx";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { useKept } from "../../../../workspace/use-kept.ts";
import { MediaGallery } from "../gallery/MediaGallery.tsx";
import { DropZone } from "./DropZone.tsx";
import styles from "./MediaUploader.module.css";
import { UploadCard } from "./UploadCard.tsx";
import { type Upload, uploadsOf } from "./uploads.ts";
import { whyStopped } from "./why-stopped.ts";

/**
 * Takes the uploads of one patient out of a list that can hold those of others, and hands their
 * cards to the gallery. Picked files go in through `uploads.add`, wait as "choosing" until a card
 * or the button for all of them starts them, and their later states come back through the store.
 * `useUploads` adds the messages for what happens out of sight: a failure whose card isn't
 * visible, and files that are left when the album closes. Those messages can come after the screen
 * has moved on, so they look up the patient by the id they were given.
 */
const COPY = {
  en: {
    // English has the same words for any number here, while Arabic needs its plural forms. Both
    // are called with just the number.
    uploadAll: (n: number) => `Upload ${n}`,
    uploading: counted("en", { one: "Uploading {n} file…", other: "Uploading {n} files…" }),
    noSeries: "Progress series isn’t set up on this clinic yet.",
    notInSeries:
      "The picture is stored, but could not be added to the progress series. Add it from its card in the media album.",
    close: "Close",
    notUploaded: (patient: string, why: string) => `A file for ${patient} was not uploaded. ${why}`,
    left: counted("en", {
      one: "1 file for {patient} isn’t uploaded yet.",
      other: "{n} files for {patient} aren’t uploaded yet.",
    }),
    upload: "Upload",
    away: "The clinic can’t be reached right now. The upload goes on by itself once it can. Keep the app open.",
  },
  ar: {
    uploadAll: counted("ar", {
      one: "رفع ملف واحد",
      two: "رفع ملفين",
      few: "رفع {n} ملفات",
      many: "رفع {n} ملفاً",
      other: "رفع {n} ملف",
    }),
    uploading: counted("ar", {
      one: "جارٍ رفع ملف واحد…",
      two: "جارٍ رفع ملفين…",
      few: "جارٍ رفع {n} ملفات…",
      many: "جارٍ رفع {n} ملفاً…",
      other: "جارٍ رفع {n} ملف…",
    }),
    noSeries: "سلسلة المتابعة غير مُفعّلة لهذه العيادة بعد.",
    notInSeries: "حُفظت الصورة، لكن تعذّرت إضافتها إلى سلسلة المتابعة. أضفها من بطاقتها في ألبوم الوسائط.",
    close: "إغلاق",
    notUploaded: (patient: string, why: string) => `لم يُرفع ملف يخصّ «${patient}». ${why}`,
    left: counted("ar", {
      one: "ملف واحد يخصّ «{patient}» لم يُرفع بعد.",
      two: "ملفان يخصّان «{patient}» لم يُرفعا بعد.",
      few: "{n} ملفات تخصّ «{patient}» لم تُرفع بعد.",
      many: "{n} ملفاً تخصّ «{patient}» لم تُرفع بعد.",
      other: "{n} ملف تخصّ «{patient}» لم تُرفع بعد.",
    }),
    upload: "رفع",
    away: "لا يوجد اتصال بالعيادة الآن. عندما يعود سيُستكمل الرفع تلقائياً، فأبقِ التطبيق مفتوحاً.",
  },
};

/**
 * With these statuses the notice says that the series isn't set up. A failure without a status
 * counts as 0, and so gets the other text, which sends staff to the picture's card.
 */
const NOT_OFFERED = [404, 501];

type MediaUploaderProps = {
  patientId: Id;
  /** False while it is only hidden. */
  isOpen?: boolean;
};

/**
 * `isOpen` changes nothing in what is drawn. It only tells `useUploads` when the album closes
 * while this component stays mounted.
 */
export function MediaUploader({ patientId, isOpen = true }: MediaUploaderProps) {
  const { lang } = useStaff();
  const t = COPY[lang];
  const uploads = useUploads(patientId, isOpen);
  const findPlace = useFindPlace();
  const all = useStore(uploads.list);
  const outsideSeries = useStore(uploads.outsideSeries).get(patientId);
  // Keeps the same array until the list or the patient changes. Without that, the two memos below
  // would be made anew at every render.
  const own = useMemo(() => all.filter((upload) => upload.patientId === patientId), [all, patientId]);
  const waiting = own.filter(({ state }) => state === "choosing");
  const running = own.filter(({ state }) => state === "uploading" || state === "processing").length;
  // The percentage isn't part of this list: the cards read it from the store in `upload.progress`,
  // so progress alone doesn't rebuild them.
  const cards = useMemo(
    () =>
      own.length > 0
        ? own.map((upload) => <UploadCard key={upload.id} upload={upload} uploads={uploads} />)
        : null,
    [own, uploads],
  );
  // An upload without a record yet adds nothing, because `flatMap` drops the empty array. Three
  // uploads of which one is recorded give one id.
  const uploadedIds = useMemo(() => own.flatMap(({ record }) => record?.id ?? []), [own]);

  return (
    <div className={styles.uploader}>
      {outsideSeries !== undefined && (
        <div role="alert" className={styles.notice} data-series-notice="">
          {NOT_OFFERED.includes(statusOf(outsideSeries) ?? 0) ? t.noSeries : t.notInSeries}
          <button
            type="button"
            aria-label={t.close}
            data-tap44=""
            onClick={() => uploads.closeSeriesNotice(patientId)}
          >
            <Icon name="cross" />
          </button>
        </div>
      )}
      {!isPendingId(patientId) && (
        <DropZone onFiles={(files) => void uploads.add({ patientId, findPlace }, files)} />
      )}
      {waiting.length > 0 && (
        <button
          type="button"
          data-btn="solid"
          className={styles.all}
          onClick={() => {
            // `waiting` is the list of this render, so the loop isn't disturbed when a start
            // changes the state of an upload.
            for (const { id } of waiting) uploads.start(id);
          }}
        >
          {t.uploadAll(waiting.length)}
        </button>
      )}
      <p className={styles.status} aria-live="polite">
        {running > 0 && t.uploading(running)}
      </p>
      <MediaGallery patientId={patientId} uploads={cards} uploadedIds={uploadedIds} />
    </div>
  );
}

function useUploads(patientId: Id, isOpen: boolean) {
  const { db, lang, t, showToast, showFailure } = useStaff();
  const uploads = useKept(() => uploadsOf(db));
  useEffect(() => uploads.dropRefusedOfOthers(patientId), [uploads, patientId]);

  const nameOf = useCallback(
    async (id: Id) => {
      // A name that can't be read must not swallow the message it is for. The failure becomes
      // null, and the text then says `t.rbUnnamed`.
      const patient = await db.getPatient(id).catch(() => null);
      return inLanguage(patient?.fullName, patient?.fullNameAr, lang === "ar") || t.rbUnnamed;
    },
    [db, lang, t],
  );

  // Visibility is checked first, before the wait for the name. The name belongs to the upload's
  // own patient, who need not be the one on the screen.
  const tell = useCallback(
    async (upload: Upload) => {
      if (isSeen(upload)) return;
      showFailure(COPY[lang].notUploaded(await nameOf(upload.patientId), whyStopped(upload, lang)));
    },
    [nameOf, lang, showFailure],
  );
  // Stays set after the album is closed, because nobody sees the card then.
  useEffect(() => {
    // There is one place for a handler, so a new `tell`, for instance after a change of language,
    // replaces the old one instead of telling the failure twice.
    uploads.onFailure = tell;
  }, [uploads, tell]);

  // As an effect event it reads the current language and functions without being a dependency of
  // the effect below. Otherwise a change of language would run that effect's cleanup and tell of
  // left files while the album is still open.
  const tellLeft = useEffectEvent(async (closed: Id) => {
    if (uploads.leftOf(closed).length === 0) return;
    const name = await nameOf(closed);
    // On a slow line somebody may have gone back to them meanwhile.
    const left = uploads.leftOf(closed).length;
    if (left === 0) return;
    const uploadThem = () => {
      // Asked again at the press, because the toast may have stood there while files were started
      // or removed.
      for (const { id } of uploads.leftOf(closed)) uploads.start(id);
      // Their cards would say so, but nobody sees them.
      if (isOutOfReach()) showFailure(COPY[lang].away);
    };
    // The name is put in by a function, since `replace` gives signs such as `$&` in a plain string
    // a meaning of their own.
    const text = COPY[lang].left(left).replace("{patient}", () => name);
    showToast(text, { label: COPY[lang].upload, run: uploadThem });
  });
  // The work is in the cleanup, which runs when `isOpen` turns false, when the patient changes and
  // when the component goes. It keeps the id it was made with: going from patient A to B asks
  // about A's files.
  useEffect(() => (isOpen ? () => void tellLeft(patientId) : undefined), [isOpen, patientId]);
  return uploads;
}

/**
 * A card can be in the document and still be hidden with its album, so finding it isn't enough.
 * One that is merely scrolled out of view counts as seen, because `checkVisibility` doesn't look
 * at the scroll position.
 */
const isSeen = ({ id }: Upload): boolean =>
  [...document.querySelectorAll(`[data-media-card="${id}"]`)].some((card) => card.checkVisibility());
