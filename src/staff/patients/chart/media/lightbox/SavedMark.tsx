// One saved mark in the list beside the image. A press shows it to the patient or hides it, another one removes it.

import type { MediaAnnotation } from "../../../../../data/records/media.ts";
import { Icon } from "../../../../../kit/Icon.tsx";
import { isSecondPress } from "../../../../../kit/second-press.ts";
import { MARK_COLORS } from "../../../../../shell/images/mark-colors.ts";
import { whyNotDeleted } from "../../../../staff-kit/ledger/why-not-deleted.ts";
import { whyNotSaved } from "../../../../workspace/form-reference.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../../workspace/use-guarded-write.ts";
import styles from "./MarksPanel.module.css";
import { TOOL_ICONS } from "./tool-icons.ts";

const COPY = {
  en: {
    freehand: "Drawing",
    arrow: "Arrow",
    ellipse: "Circle",
    text: "Text",
    share: "Share to portal",
    shared: "Shared",
    needShared: "Share the image to the portal first",
    archive: "Remove",
    gone: "This mark is no longer there. A colleague has removed it.",
    notRemoved: "The mark could not be removed. Try again.",
  },
  ar: {
    freehand: "رسم",
    arrow: "سهم",
    ellipse: "دائرة",
    text: "نص",
    share: "مشاركة مع المريض",
    shared: "مُشارَك",
    needShared: "شارك الصورة مع المريض أولاً",
    archive: "إزالة",
    gone: "لم تعد هذه العلامة موجودة، فقد أزالها أحد زملائك.",
    notRemoved: "تعذّرت إزالة العلامة. أعد المحاولة.",
  },
};

type SavedMarkProps = {
  mark: MediaAnnotation;
  /** Whether the patient sees the image. */
  isImageShared: boolean;
  onChanged: (update: (marks: MediaAnnotation[]) => MediaAnnotation[]) => void;
};

export function SavedMark({ mark, isImageShared, onChanged }: SavedMarkProps) {
  const { db, lang, showFailure } = useStaff();
  const { busy, save } = useGuardedWrite();
  const copy = COPY[lang];
  const { id, shape, sharedToPatient } = mark;
  const name = shape.text ?? copy[shape.kind];
  // Those on a hidden image can be hidden too, before the image is shown again.
  const canSwitch = isImageShared || sharedToPatient;
  const without = (marks: MediaAnnotation[]) => marks.filter((other) => other.id !== id);

  /**
   * After a failure everything is read again: perhaps the clinic has made the change, and only its answer is lost, or a
   * colleague has hidden the image.
   */
  async function act(...given: Parameters<typeof save>): Promise<void> {
    if (!(await save(...given))) onChanged((marks) => marks);
  }

  const share = () =>
    act(
      async () => {
        const now = await db.setMediaAnnotationShared(id, !sharedToPatient);
        if (!now) showFailure(copy.gone);
        onChanged((marks) => (now ? marks.map((other) => (other.id === id ? now : other)) : without(marks)));
      },
      (error) => whyNotSaved(error, lang, copy.needShared),
    );

  const remove = () =>
    act(
      async () => {
        await db.archiveMediaAnnotation(id);
        onChanged(without);
      },
      (error) => whyNotDeleted(error, lang, copy.notRemoved),
    );

  return (
    <li className={styles.mark} data-lb-mark={id}>
      <span className={styles.sign} style={{ color: MARK_COLORS[shape.color] ?? MARK_COLORS.ink }}>
        <Icon name={TOOL_ICONS[shape.kind]} size={20} />
      </span>
      <span className={styles.name} dir="auto" title={name}>
        {name}
      </span>
      <button
        type="button"
        className={styles.remove}
        data-lb-mark-archive=""
        aria-label={`${copy.archive}: ${name}`}
        title={copy.archive}
        aria-busy={busy}
        // After a removal the next mark has moved up under the pointer.
        onClick={(event) => isSecondPress(event) || void remove()}
      >
        <Icon name="cross" size={20} />
      </button>
      <button
        type="button"
        className={styles.share}
        data-lb-mark-share=""
        aria-pressed={sharedToPatient}
        aria-busy={busy}
        disabled={!canSwitch}
        title={canSwitch ? copy.share : copy.needShared}
        onClick={() => void share()}
      >
        <Icon name={sharedToPatient ? "tick" : "eye"} size={20} />
        {sharedToPatient ? copy.shared : copy.share}
      </button>
    </li>
  );
}
