// A booking without a file. A family shares a phone, so staff choose among the files with the booking's number, or make a new
// one from the booking.
import { useEffect, useState } from "react";
import type { Patient } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { phoneKey } from "../../../data/tables/phones.ts";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ButtonChoice } from "../ButtonChoice.tsx";
import type { PrescriptionTarget } from "../board.ts";
import { type FileChoice, useLinkFile } from "../use-link-file.ts";
import { FileButton } from "./FileButton.tsx";
import styles from "./NoChartSheet.module.css";

const COPY = {
  en: {
    /** The dictionary's text is for patients who have arrived. */
    notArrived: "There is no patient file to print from yet. Create the file from this booking and link it.",
    choose: "Choose the patient’s file",
    shared:
      "These files have the phone number of this booking. A family may share it, so go by the name: the visit is written into the file that you choose.",
    sex: "Sex, for a new file",
    create: "None of these — create a new file",
    unread:
      "The clinic’s files can’t be read right now. Without them nobody can tell whether this patient has one.",
  },
  ar: {
    notArrived: "لا يوجد ملف مريض للطباعة منه بعد. أنشئ الملف من هذا الحجز واربطه.",
    choose: "اختر ملف المريض",
    shared:
      "هذه الملفات تحمل رقم الهاتف نفسه، وقد يكون الرقم مشتركاً بين أفراد العائلة. اختر بحسب الاسم، فالزيارة تُسجَّل في الملف الذي تختاره.",
    sex: "الجنس في الملف الجديد",
    create: "الملف ليس بينها — إنشاء ملف جديد",
    unread: "تعذّرت قراءة ملفات العيادة الآن، فلا يُعرف إن كان لهذا المريض ملف.",
  },
};

/**
 * `onLinked` gets the patient once the booking has a file; `onClose` is for leaving without one.
 */
type NoChartSheetProps = {
  target: PrescriptionTarget;
  onClose: () => void;
  onLinked: (patient: { id: Id; fullName: string }) => void;
};

/**
 * Shows one of three things: the ways to get a file once the files are known, an alert with a
 * retry when they can't be read, or a loading text. Nothing can be created in the last two, since
 * a file that exists might be missed.
 */
export function NoChartSheet({ target, onClose, onLinked }: NoChartSheetProps) {
  const { t, lang, closeToast } = useStaff();
  const copy = COPY[lang];
  // The message of the arrival has led here. It would lie over the names.
  useEffect(closeToast, [closeToast]);
  // Held here and handed down to `Ways`, because the layer has to know too that a write is
  // running.
  const { busy, run } = useOneWrite();
  const { files, hasFailed, retry } = useFilesWithPhone(target.mobilePhone);
  // False both while the files are unknown and when there are none; the title tells these two
  // apart by `files` itself.
  const isShared = files !== null && files.length > 0;
  return (
    <Layer kind="dialog" busy={busy} onClose={onClose} data-role="res-rx-nochart">
      <LayerFrame
        title={isShared ? copy.choose : files ? t.rxDoorNoChart : t.resNoChart}
        lede={<strong {...AUTO_DIR}>{target.name}</strong>}
        close={{ "aria-label": t.cancel }}
      >
        {files ? (
          <Ways {...{ target, files, busy, run, onClose, onLinked }} />
        ) : hasFailed ? (
          <div role="alert" className={styles.buttons}>
            <p className={styles.hint}>{copy.unread}</p>
            <button type="button" data-btn="back" onClick={retry}>
              {t.staffRetry}
            </button>
          </div>
        ) : (
          <p className={styles.hint}>{t.skLoading}</p>
        )}
      </LayerFrame>
    </Layer>
  );
}

/**
 * `files` is not null here: the sheet renders `Ways` only after the read has answered.
 */
type WaysProps = NoChartSheetProps & { files: Patient[] } & Pick<
    ReturnType<typeof useOneWrite>,
    "busy" | "run"
  >;

function Ways({ target, files, busy, run, onClose, onLinked }: WaysProps) {
  const { t, lang } = useStaff();
  const copy = COPY[lang];
  // Gets the files that were on offer together with the choice, whether that is an existing file
  // or a new one.
  const linkFile = useLinkFile();
  // Starts with the sex on the booking and is used for a new file only. Choosing an existing file
  // sends its id and no sex.
  const [sex, setSex] = useState(target.sex);
  // Both ways, an existing file and a new one, go through the same `run`, so they share one `busy`
  // and all the file buttons are disabled together.
  const link = (to: FileChoice) =>
    void run(async () => {
      const patient = await linkFile(target, files, to);
      // Without a patient the sheet stays open, so that staff can choose again.
      if (patient) onLinked(patient);
    });
  const isShared = files.length > 0;
  // Used only when no file has the number. With files on offer, the text about the shared phone
  // takes its place.
  const hint = target.hasArrived ? t.rxDoorNoChartHint : copy.notArrived;
  const create = isShared ? copy.create : t.linkChartCta;
  return (
    <>
      <p className={styles.hint}>{isShared ? copy.shared : hint}</p>
      <div className={styles.buttons}>
        {files.map((file) => (
          <FileButton
            key={file.id}
            file={file}
            disabled={busy}
            onClick={() => link({ patientId: file.id })}
          />
        ))}
        {/* The booking may have been somebody else's before. */}
        <ButtonChoice
          label={copy.sex}
          words={{ female: t.female, male: t.male }}
          value={sex}
          onChange={setSex}
          mark="data-link-sex"
        />
        <button
          type="button"
          data-btn={isShared ? "back" : "solid"}
          disabled={busy}
          onClick={() => link({ sex })}
          data-role="res-rx-link-chart"
          data-res-id={target.reservationId}
        >
          {busy ? t.linkChartBusy : create}
        </button>
        <button type="button" data-btn="back" disabled={busy} onClick={onClose}>
          {t.cancel}
        </button>
      </div>
    </>
  );
}

/**
 * Null until the clinic itself has answered: with an old copy somebody could get a second file. Without a phone number there
 * is nothing to look for.
 */
function useFilesWithPhone(phone: string) {
  // Numbers are compared by this key and not as typed, so that two spellings of one number can
  // match. Null stands for a booking without a usable number.
  const key = phoneKey(phone);
  // Without a key the read is not asked for, and `value` can stay undefined without anything being
  // wrong.
  const read = useClinicReadWhen(key !== null, "listPatients", phone);
  const { value, failure, signals, retry } = read;
  // Two cases count as known: no number, which gives an empty list and leads straight to a new
  // file, and an answer that didn't come from the cache. A cached list leaves `files` null, even
  // if it has matches.
  const isKnown = key === null || (value !== undefined && !signals.servedFromCache);
  // The result is filtered again by the exact key, as the search may return patients with other
  // numbers.
  const files = (value ?? []).filter(({ mobilePhone }) => phoneKey(mobilePhone) === key);
  // The sheet looks at `files` first, so a failure shows only while there is no usable list. A
  // cached copy with a failed request therefore gives the alert and the retry.
  return { files: isKnown ? files : null, hasFailed: Boolean(failure) || signals.transportFailed, retry };
}
