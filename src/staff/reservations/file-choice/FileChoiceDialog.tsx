// Whose is this booking? Staff choose the patient's file, or make a new one from the booking. A family shares a phone, and
// known patients call from new numbers.
import { useEffect, useState } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { nameOfOtherFile, namesOnFile } from "../../../data/tables/name-on-file.ts";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { PatientWords } from "../../staff-kit/board/PatientWords.tsx";
import type { FileChoice, LinkedFile } from "../../staff-kit/booking-file/use-link-file.ts";
import { WhoseBooking } from "../../staff-kit/booking-file/WhoseBooking.tsx";
import { PatientPicker } from "../../staff-kit/patient-picker/PatientPicker.tsx";
import { useIsOnline } from "../../workspace/reads/use-sync-status.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { ButtonChoice } from "../ButtonChoice.tsx";
import { useBookingFile } from "../use-booking-file.ts";
import { useBookingWrites } from "../use-booking-writes.ts";
import { FileButton } from "./FileButton.tsx";
import styles from "./FileChoiceDialog.module.css";
import { useFileChoices } from "./use-file-choices.ts";

/**
 * Brings a booking to a patient's file in one of two ways. If the booking carries `perhapsOf` and
 * the clinic is online, staff first answer whether it is that patient; otherwise they pick from
 * the files found, search, or create one. Both ways end in `linkFile`, and `onLinked` is called
 * only when that gives a patient back. As soon as the booking has no `perhapsOf` any more, the
 * files are looked up and the list takes the question's place.
 */
const COPY = {
  en: {
    nobody:
      "No file has this phone number. Create it from this booking, or search for it if the patient had another number.",
    choose: "Choose the patient’s file",
    present: (name: string) =>
      `This booking is in the file of ${name}. What has been written there stays there.`,
    shared:
      "With the phone number of this booking. A family may share it, so go by the name: the visit is written into the file that you choose.",
    namesakes: "The same name with another phone number. The file keeps its number.",
    search: "Search all patients",
    // `edit` is filled with the same text that the contact step has as its button in the edit
    // dialog, so staff can find it by the words quoted here.
    sameName: (edit: string) =>
      `A new file gets the booking’s name. If somebody else is here, write their name first under “${edit}”.`,
    sex: "Sex, for a new file",
    create: "None of these — create a new file",
    unread:
      "The clinic’s files can’t be read right now. Without them nobody can tell whether this patient has one.",
  },
  ar: {
    nobody: "لا يوجد ملف بهذا الرقم. أنشئ الملف من هذا الحجز، أو ابحث عنه إن كان للمريض رقم آخر من قبل.",
    choose: "اختر ملف المريض",
    present: (name: string) => `هذا الحجز في ملف ${name}. ما كُتب فيه يبقى فيه.`,
    shared:
      "برقم هاتف هذا الحجز. قد يكون الرقم مشتركاً بين أفراد العائلة، فاختر بحسب الاسم: تُسجَّل الزيارة في الملف الذي تختاره.",
    namesakes: "الاسم نفسه برقم هاتف آخر. يحتفظ الملف برقمه.",
    search: "البحث في كل المرضى",
    sameName: (edit: string) =>
      `الملف الجديد يحمل اسم الحجز. إن كان الحجز لشخص آخر، فاكتب اسمه أولاً في «${edit}».`,
    sex: "الجنس في الملف الجديد",
    create: "الملف ليس بينها — إنشاء ملف جديد",
    unread: "تعذّرت قراءة ملفات العيادة الآن، فلا يُعرف إن كان لهذا المريض ملف.",
  },
};

type FileChoiceDialogProps = {
  booking: Reservation;
  onClose: () => void;
  /**
   * Called with the linked patient after the write. The dialog doesn't call `onClose` then, so the
   * caller has to take it away.
   */
  onLinked: (patient: LinkedFile) => void;
};

export function FileChoiceDialog({ booking, onClose, onLinked }: FileChoiceDialogProps) {
  const { t, lang, isAr, hideToast } = useStaff();
  const copy = COPY[lang];
  // The message of the arrival has led here. It would lie over the names.
  useEffect(hideToast, [hideToast]);
  // Held here and not in `Ways`, because the layer has to know as well that a write is under way.
  const { busy, run } = useOneWrite();
  const isOnline = useIsOnline();
  const isAsked = Boolean(booking.perhapsOf);
  // While the question is due no files are asked for, and `files` stays null. If the connection is
  // missing then, there is neither question nor list, and the branch with `isAsked` shows the
  // alert instead of loading without end.
  const { files, hasFailed, retry } = useFileChoices(booking, !isAsked);
  // The file that the booking already has counts as a choice, though `files` leaves it out. With
  // no `patientId`, nothing under the phone and one namesake, the title asks to choose; with none
  // of the three it says that there is no file. While `files` is null this is null too, and the
  // title falls to the third wording.
  const hasChoice = files && (booking.patientId || files.withPhone.length + files.withName.length > 0);
  return (
    <Layer kind="dialog" busy={busy} onClose={onClose} data-role="res-rx-nochart">
      <LayerFrame
        title={hasChoice ? copy.choose : files ? t.rxDoorNoChart : t.resNoChart}
        lede={<strong {...AUTO_DIR}>{inLanguage(booking.name, booking.nameAr, isAr)}</strong>}
        close={{ "aria-label": t.cancel }}
      >
        {isAsked && isOnline ? (
          <Question {...{ booking, onLinked }} />
        ) : files ? (
          <Ways {...{ booking, busy, run, onClose, onLinked }} {...files} />
        ) : hasFailed || isAsked ? (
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

/** Before files are offered. The answer may lead straight to one. */
function Question({ booking, onLinked }: Omit<FileChoiceDialogProps, "onClose">) {
  const linkFile = useBookingFile();
  const { editBookingContact } = useBookingWrites();
  return (
    <div className={styles.ways}>
      <PatientWords booking={booking} />
      <WhoseBooking
        booking={booking}
        onSelf={async (file) => {
          // Passes null as the third argument, where `Ways` passes the file that the booking is in
          // at present. `WhoseBooking` gets a promise that lasts until the link is made.
          const patient = await linkFile(booking, file, null);
          // With no patient given back nothing is reported, and the question stays for another
          // try.
          if (patient) onLinked(patient);
        }}
        onOther={(name) => editBookingContact(booking, { name }, false)}
      />
    </div>
  );
}

/**
 * The two lists are spread into the props one by one. `NonNullable` fits because `Ways` is
 * rendered only once `files` is there.
 */
type WaysProps = FileChoiceDialogProps &
  Pick<ReturnType<typeof useOneWrite>, "busy" | "run"> &
  NonNullable<ReturnType<typeof useFileChoices>["files"]>;

function Ways({ booking, withPhone, withName, busy, run, onClose, onLinked }: WaysProps) {
  const { t, lang, isAr } = useStaff();
  const copy = COPY[lang];
  const { patientId } = booking;
  const { fileName, fileNameAr } = namesOnFile(booking);
  const linkFile = useBookingFile();
  // The booking's sex is only the starting value. Later changes to the booking don't reach it
  // while the list is open, and it is used only for a new file, never for one that exists.
  const [sex, setSex] = useState(booking.sex);
  // Picking a search result links nothing yet. It only adds a button for that file below the
  // search, and pressing this one makes the link, so a slip in the results does no harm.
  const [found, setFound] = useState<Patient | null>(null);
  // Takes either an existing file or just `{ sex }`, which is how the button for a new file asks
  // for one. Every way in this list goes through here and so shares one `run` and one `busy`,
  // which disables all the file buttons together.
  const link = (choice: FileChoice) =>
    void run(async () => {
      const patient = await linkFile(booking, choice, patientId);
      // A link that gives no patient leaves the list open, with the sex and the search result as
      // they were.
      if (patient) onLinked(patient);
    });
  // `isElsewhere` makes the button show the phone number and the last visit. It is false for files
  // under the booking's own number, where the number would tell nobody apart, and true for
  // namesakes and for whatever the search finds.
  const button = (file: Patient, isElsewhere: boolean) => (
    <FileButton key={file.id} {...{ file, isElsewhere }} disabled={busy} onClick={() => link(file)} />
  );
  // True only if no file was found and the booking has none yet. Creating one is then the main
  // button, with its own label. A single namesake, or a present file, turns it into a quieter
  // button that says "None of these". A search result doesn't change this.
  const isOnlyWay = withPhone.length + withName.length === 0 && !patientId;
  // The likelier files stand first: those with the same phone, then namesakes, then the search,
  // and a new file last. The hint about the new file's name appears only if the booking is in a
  // file and `nameOfOtherFile` gives nothing.
  return (
    <div className={styles.ways}>
      {patientId && <p className={styles.hint}>{copy.present(inLanguage(fileName, fileNameAr, isAr))}</p>}
      {isOnlyWay && <p className={styles.hint}>{copy.nobody}</p>}
      {withPhone.length > 0 && <p className={styles.hint}>{copy.shared}</p>}
      {withPhone.map((file) => button(file, false))}
      {withName.length > 0 && <p className={styles.hint}>{copy.namesakes}</p>}
      {withName.map((file) => button(file, true))}
      <PatientPicker
        value={found?.id ?? ""}
        onPick={setFound}
        onClear={() => setFound(null)}
        label={copy.search}
        showLabel={false}
        placeholder={copy.search}
        inputAttr="data-link-search"
        clearAttr="data-link-clear"
        optionAttr="data-link-result"
        listboxId="link-file-listbox"
      />
      {found && button(found, true)}
      {/* The booking may have been somebody else's before. */}
      <div className={styles.newFile}>
        {patientId && !nameOfOtherFile(booking, isAr) && (
          <p className={styles.hint}>{copy.sameName(t.resEditContact)}</p>
        )}
        <ButtonChoice
          label={copy.sex}
          words={{ female: t.female, male: t.male }}
          value={sex}
          onChange={setSex}
          mark="data-link-sex"
        />
        <button
          type="button"
          data-btn={isOnlyWay ? "solid" : "back"}
          disabled={busy}
          onClick={() => link({ sex })}
          data-role="res-rx-link-chart"
          data-res-id={booking.id}
        >
          {busy ? t.linkChartBusy : isOnlyWay ? t.linkChartCta : copy.create}
        </button>
        <button type="button" data-btn="back" disabled={busy} onClick={onClose}>
          {t.cancel}
        </button>
      </div>
    </div>
  );
}
