// Asked when the new name of a booking isn't the one on its file: a corrected spelling stays in the file, another person
// must not get into it. Whoever closes the question goes on typing.
import { useEffect } from "react";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { FileOf } from "../../staff-kit/board/OtherFile.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { BACK } from "./ChangeForm.tsx";
import styles from "./SamePatientQuestion.module.css";

const COPY = {
  en: {
    title: "Is it still the same patient?",
    same: "Yes, only written differently",
    other: "No, another person",
  },
  ar: {
    title: "هل هو المريض نفسه؟",
    same: "نعم، تغيّرت كتابة الاسم فقط",
    other: "لا، شخص آخر",
  },
};

type SamePatientQuestionProps = {
  fileName: string;
  newName: string;
  onAnswer: (isSamePatient: boolean) => void;
  onBack: () => void;
};

export function SamePatientQuestion({ fileName, newName, onAnswer, onBack }: SamePatientQuestionProps) {
  const { lang, hideToast } = useStaff();
  const copy = COPY[lang];
  // On a phone the last message would lie over the names.
  useEffect(hideToast, [hideToast]);
  return (
    <Layer kind="dialog" onClose={onBack} data-role="res-same-patient">
      <LayerFrame title={copy.title} close={{ "aria-label": BACK[lang], "data-first-focus": "" }}>
        <div className={styles.answers} data-kept-clear="">
          <button type="button" data-btn="card" data-res-same="" onClick={() => onAnswer(true)}>
            <strong>{copy.same}</strong>
            <FileOf name={fileName} />
          </button>
          <button type="button" data-btn="card" data-res-other="" onClick={() => onAnswer(false)}>
            <strong>{copy.other}</strong>
            <span {...AUTO_DIR}>{newName}</span>
          </button>
        </div>
      </LayerFrame>
    </Layer>
  );
}
