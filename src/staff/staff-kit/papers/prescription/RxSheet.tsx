// A patient's prescription, or a report on the whole file, as it will be printed. It is made of the file, and every line can
// be changed on the paper.

import { useState } from "react";
import { flushSync } from "react-dom";
import { firstIdOf } from "../../../../data/offline/server-id.ts";
import type { Id, Iso } from "../../../../data/records/session.ts";
import { inLanguage } from "../../../../data/tables/in-language.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { useWarnWhileOpen } from "../../../workspace/drafts.tsx";
import { whyNotSaved } from "../../../workspace/form-reference.ts";
import { ListReadState } from "../../../workspace/reads/ListReadState.tsx";
import { useIsOldCopy } from "../../../workspace/reads/use-is-old-copy.ts";
import { verdictOf } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useAllergyCheck, useAllergyWatch } from "../../present-allergies.ts";
import { useTellAbout } from "../../sections/use-tell-about.ts";
import { laterPages } from "../frame/later-pages.ts";
import { PaperActions, PaperChoice, PaperChoices, PaperHint } from "../frame/PaperActions.tsx";
import { PaperDialog } from "../frame/PaperDialog.tsx";
import { PaperMessage } from "../frame/PaperMessage.tsx";
import { usePaperReading } from "../frame/use-paper-reading.ts";
import { LetterheadUnread } from "../letterhead/LetterheadUnread.tsx";
import { PrintBrandEditor } from "../letterhead/PrintBrandEditor.tsx";
import { useLetterhead } from "../letterhead/use-letterhead.ts";
import { MedicinesBar } from "./medicines/MedicinesBar.tsx";
import { useMedicines } from "./medicines/use-medicines.ts";
import { RxPaper } from "./RxPaper.tsx";
import styles from "./RxSheet.module.css";
import { usePaperFit } from "./use-paper-fit.ts";
import { usePaperTexts } from "./use-paper-texts.ts";
import { useRxFile } from "./use-rx-file.ts";
import { useSaveToFile } from "./use-save-to-file.ts";

/**
 * The keys rx and report have to match the names in MODES, because the buttons take their labels
 * from copy[choice].
 */
const COPY = {
  en: {
    title: "Prescription",
    mode: "Mode",
    rx: "Prescription · A5",
    report: "Full report · A4",
    editHeader: "Edit clinic header for print",
    printReport: "Print report",
    unread: "Part of this patient’s file couldn’t be read. Nothing can be printed without it.",
    onlyHere: "What you typed is only on this paper. To close it and lose the text, press “Cancel”.",
  },
  ar: {
    title: "الوصفة الطبية",
    mode: "النمط",
    rx: "وصفة · A5",
    report: "تقرير كامل · A4",
    editHeader: "تعديل بيانات العيادة على الطباعة",
    printReport: "طباعة التقرير",
    unread: "تعذّرت قراءة جزء من ملف المريض، ولا يمكن الطباعة بدونه.",
    onlyHere: "ما كتبته موجود على هذه الورقة فقط. لإغلاقها دون الاحتفاظ به اضغط «إلغاء».",
  },
};

/** A prescription, or a report on the whole file. */
const MODES = ["rx", "report"] as const;

export type RxSheetProps = {
  patientId: Id;
  /**
   * Cancel calls this at once. Escape and a press beside the paper go through closeUnlessChanged
   * first, which may refuse.
   */
  onClose: () => void;
  initialMode?: (typeof MODES)[number];
  /** Whom it was opened for, such as the name on a booking. The name on the file takes its place once that is read. */
  titleNote?: string;
  /** Today when absent. */
  sheetDate?: Iso;
  /** The dentist of the booking from which it was opened. */
  bookedWith?: Id | null;
};

/** What was typed for one patient is never shown for another. */
export const RxSheet = (props: RxSheetProps) => <OpenSheet key={firstIdOf(props.patientId)} {...props} />;

/**
 * Brings the file, the allergies, the medicines and the typed texts together and decides when
 * there is a paper to show and when it may be printed. The file fills the texts, useSaveToFile
 * takes changed ones back to it, and the medicines keep their own edits and saves.
 */
function OpenSheet(props: RxSheetProps) {
  const { patientId, onClose, initialMode = "rx", titleNote, sheetDate, bookedWith } = props;
  const { t, lang, isAr, role, session, showToast } = useStaff();
  const copy = COPY[lang];
  const [mode, setMode] = useState(initialMode);
  const [isEconomy, setEconomy] = useState(false);
  const [isHeaderOpen, setHeaderOpen] = useState(false);
  // The mode changes what is read, how the paper is fitted and which sections it has. The typed
  // texts are held apart from it and stay when somebody switches.
  const isReport = mode === "report";
  const letterhead = useLetterhead();
  const file = useRxFile(patientId, letterhead, isReport, bookedWith);
  const { tellAbout } = useTellAbout({ last: file.patient });
  // One check serves the printing and the medicines. It is given the history sheet as shown here,
  // so that an allergy recorded since then can be told from one already on the screen.
  const allergies = useAllergyCheck(patientId, { last: file.patient }, file.baseline);
  useAllergyWatch(patientId);
  // The sheet's date decides which courses count as running. For a visit on 3 June, 5 days from 1
  // June are still running, while on a sheet of today they may be over.
  const medicines = useMedicines(patientId, allergies.check, sheetDate);
  const texts = usePaperTexts(file.seeds);
  // Typed texts and medicine edits both live in this component and are gone when it is unmounted,
  // so either is enough to warn.
  useWarnWhileOpen(texts.isChanged || medicines.isPending);
  const toFile = useSaveToFile(patientId, file.baseline, texts);
  const { setBody, paper, zoom } = usePaperFit(isReport);

  const { patient, baseline } = file;
  // The medicines are read apart from the rest of the file but are just as necessary: without them
  // the paper would look like one for a patient who takes nothing.
  const needed = [...file.needed, medicines.read];
  const reading = usePaperReading(needed, file.others);
  // One value that is still undefined keeps the whole paper back, so a half-read file is never
  // taken for a complete one. A null counts as read, which is why patient and baseline are tested
  // again before rendering.
  const isThere = needed.every(({ value }) => value !== undefined);
  // A failed read is reported before an old copy when there are both. The message shows only
  // beside a paper that is there, otherwise PaperMessage speaks in its place.
  const notFresh = reading.failed ?? reading.copied;
  const name = inLanguage(patient?.fullName, patient?.fullNameAr, isAr);
  const isOld = useIsOldCopy(baseline);
  // A4 gets letters a tenth larger than A5. This is separate from zoom, which falls below 1 when
  // the text doesn't fit on A4 either.
  const scale = paper === "A4" ? 1.1 : 1;

  /** Changed medicines would be lost, or printed without being on the file. */
  function isSaved(): boolean {
    // Only the medicines count here. Text typed on the paper may be printed without being in the
    // file.
    if (medicines.isPending) showToast(t.printSaveFirst);
    return !medicines.isPending;
  }

  // A false answer means that printing must not go on. When nothing is pending but the medicines
  // are still open for editing, they are closed first, and flushSync puts that into the document
  // before the function returns, so the input fields aren't what gets printed.
  function finish(): boolean {
    if (!isSaved()) return false;
    if (medicines.isEdited) flushSync(medicines.finishEditing);
    return true;
  }

  /** For Escape and a press beside the paper, which happen by accident. */
  function closeUnlessChanged(): void {
    if (!isSaved()) return;
    if (texts.isChanged) showToast(copy.onlyHere);
    else onClose();
  }

  // Turns a check that throws into a false answer and a message, so the print steps need no error
  // handling of their own. The error can be a failed read or an allergy that nobody has seen yet,
  // and both have to keep the paper from the printer.
  async function isSeen(checkAllergies: () => Promise<void>): Promise<boolean> {
    try {
      await checkAllergies();
      return true;
    } catch (error) {
      // Somebody may have closed the paper, and look at another patient.
      tellAbout([], whyNotSaved(error, lang, t.staffLoadFailed));
      return false;
    }
  }

  // The sheet's data-rx-fit puts the mode first: a report is “report” whatever its zoom, and a
  // prescription with a zoom of 0.9 is “A4-zoom”. Saving to the file is offered only to a
  // clinician who isn't at the desk. For a failed read the value is taken out before verdictOf
  // sees it, so that an earlier answer doesn't hide the failure.
  const dialog = (
    <PaperDialog
      kind="rx"
      label={copy.title}
      paper={paper}
      economy={isEconomy}
      printStyles={isReport ? laterPages(name) : ""}
      onClose={closeUnlessChanged}
      sheet={{
        className: styles.sheet,
        style: { "--rx-scale": scale, "--rx-zoom": zoom } as object,
        "data-paper": paper,
        "data-rx-fit": isReport ? "report" : zoom < 1 ? "A4-zoom" : paper,
      }}
      actions={
        <PaperActions
          title={titleNote ? <span data-rx-title-note="">{name || titleNote}</span> : name || copy.title}
          print={{
            label: isReport ? copy.printReport : t.invPrintRx,
            isReady: reading.isDone && file.isReady,
            finish,
            // Asks for the allergies before anything is printed. Pressing Print again after the
            // warning goes through, because the allergy has been shown by then.
            prepare: () => isSeen(allergies.check),
            readAgain: reading.readAgain,
            // Looks once more after the reading, because an allergy can be recorded while the file
            // is being read again.
            confirm: () => isSeen(allergies.checkScreen),
          }}
          close={{ label: t.cancel, onClose }}
        >
          <PaperChoices label={copy.mode}>
            {MODES.map((choice) => (
              <PaperChoice
                key={choice}
                isOn={mode === choice}
                onPress={() => setMode(choice)}
                data-rx-mode={choice}
              >
                {copy[choice]}
              </PaperChoice>
            ))}
            <PaperChoice isOn={isEconomy} onPress={() => setEconomy(!isEconomy)}>
              {t.invMono}
            </PaperChoice>
          </PaperChoices>
          {medicines.active.length > 0 && <MedicinesBar medicines={medicines} />}
          <PaperChoices>
            <PaperChoice onPress={() => setHeaderOpen(true)} data-rx-edit-brand="">
              <Icon name="pencil" /> {copy.editHeader}
            </PaperChoice>
            {session.clinician && role !== "receptionist" && (
              <PaperChoice
                disabled={!toFile.canSave}
                aria-busy={toFile.busy}
                onPress={() => void toFile.saveToFile()}
                data-rx-save-back=""
              >
                <Icon name="tick" /> {t.rxSaveToFile}
              </PaperChoice>
            )}
          </PaperChoices>
          <PaperHint>{t.rxEditHint}</PaperHint>
          <LetterheadUnread letterhead={letterhead} />
          {isThere && notFresh && (
            <ListReadState
              verdict={verdictOf(reading.failed ? { ...notFresh, value: undefined } : notFresh, 1)}
              scope="prescription"
              isAr={isAr}
              onRetry={reading.retry}
              compact
            />
          )}
        </PaperActions>
      }
    >
      {isThere && patient && baseline.value ? (
        <RxPaper
          ref={setBody}
          patient={patient}
          baseline={baseline.value}
          isOld={isOld}
          allergiesOf={allergies.oldWords}
          medicines={medicines}
          sections={isReport ? file.sections : null}
          letterhead={letterhead}
          date={sheetDate}
          texts={texts}
          scale={scale}
        />
      ) : (
        <PaperMessage onRetry={reading.failed && reading.retry}>
          {reading.failed ? copy.unread : "…"}
        </PaperMessage>
      )}
    </PaperDialog>
  );
  // The header editor stands beside the dialog, not in place of it, so the paper stays mounted and
  // keeps its typed text while the header is changed.
  return (
    <>
      {dialog}
      {isHeaderOpen && (
        <PrintBrandEditor
          header={letterhead.header}
          canEdit={session.isSuperAdmin || session.isContentAdmin}
          onClose={() => setHeaderOpen(false)}
        />
      )}
    </>
  );
}
