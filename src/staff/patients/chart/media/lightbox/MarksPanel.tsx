// What is drawn on the image: the marks that aren't saved yet, and the list of the saved ones. On a phone the list is
// folded until somebody asks for it, because the picture needs the room.

import { useState } from "react";
import type { MediaAnnotation } from "../../../../../data/records/media.ts";
import type { Iso } from "../../../../../data/records/session.ts";
import { counted } from "../../../../../data/tables/counted.ts";
import { fmtDMY } from "../../../../../data/tables/dates.ts";
import { Icon } from "../../../../../kit/Icon.tsx";
import { usePhoneTier } from "../../../../../kit/use-phone-tier.ts";
import { ViewerButton } from "../../../../../shell/images/ViewerButton.tsx";
import { ListReadState } from "../../../../workspace/reads/ListReadState.tsx";
import { type Read, verdictOf } from "../../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../../workspace/use-clinic-zone.ts";
import styles from "./MarksPanel.module.css";
import { SavedMark } from "./SavedMark.tsx";
import type { UnsavedMarks } from "./use-unsaved-marks.ts";

/**
 * `drafts` is a function that takes the number of marks, and Arabic has a form of its own for two.
 * The 40 in `full` is plain text in both languages, while `unsaved.isFull` decides when it shows,
 * so another limit means changing both texts too.
 */
const COPY = {
  en: {
    saved: "Saved marks",
    marks: "Marks",
    added: "Image added",
    none: "No marks yet — pick a tool and draw on the image.",
    needShared: "Share the image to the portal first",
    undo: "Undo",
    save: "Save marks",
    saving: "Saving…",
    full: "Max 40 — save to continue",
    drafts: counted("en", { one: "1 draft", other: "{n} drafts" }),
  },
  ar: {
    saved: "العلامات المحفوظة",
    marks: "العلامات",
    added: "أُضيفت الصورة في",
    none: "لا علامات بعد — اختر أداة وارسم على الصورة.",
    needShared: "شارك الصورة مع المريض أولاً",
    undo: "تراجع",
    save: "حفظ العلامات",
    saving: "جارٍ الحفظ…",
    full: "الحد ٤٠ — احفظ للمتابعة",
    drafts: counted("ar", {
      one: "مسودّة واحدة",
      two: "مسودّتان",
      few: "{n} مسودّات",
      other: "{n} مسودّة",
    }),
  },
};

type MarksPanelProps = {
  /**
   * Held by the lightbox and not here, because closing has to ask about the same marks that this
   * panel saves.
   */
  unsaved: UnsavedMarks;
  /**
   * Its `value` stays undefined until a list has been read, which isn't the same as an empty list.
   */
  saved: Read<MediaAnnotation[]>;
  isImageShared: boolean;
  /**
   * While it is undefined the heading leaves the date out.
   */
  addedAt: Iso | undefined;
  /**
   * Takes a function from the old list to the new one, so a change is applied to the marks as they
   * stand when it arrives, not to a copy from an earlier render.
   */
  onChanged: (update: (marks: MediaAnnotation[]) => MediaAnnotation[]) => void;
};

/**
 * The head stays outside the fold, so drafts can be undone and saved on a phone while the list is
 * closed. The saved marks come below it, in the order in which they were read.
 */
export function MarksPanel({ unsaved, saved, isImageShared, addedAt, onChanged }: MarksPanelProps) {
  const { lang, isAr } = useStaff();
  // The day depends on the zone: 22:30 UTC on 8 March is already 9 March in a clinic three hours
  // ahead.
  const zone = useClinicZone();
  const { isPhone } = usePhoneTier();
  // Counts on a phone alone, as the condition around the list lets wider screens through whatever
  // its value.
  const [isUnfolded, setUnfolded] = useState(false);
  const copy = COPY[lang];
  // Empty both before the first answer and for an image without marks. The heading therefore asks
  // `saved.value` and shows "…" or 0.
  const marks = saved.value ?? [];
  // True when the reading failed and there is no older list to show. It opens the list even on a
  // folded phone, since the message and its retry button are in there. With an older list at hand
  // the fold stays as it was.
  const isUnknown = saved.value === undefined && saved.failure !== undefined;
  // Shared by the phone's fold button and the heading of wider screens, so the count is in view
  // while the list is folded.
  const title = (
    <>
      {isPhone ? copy.marks : copy.saved} ·{" "}
      <span data-lb-mark-count="">{saved.value ? marks.length : "…"}</span>{" "}
      {addedAt && (
        <small>
          {copy.added} <time>{fmtDMY(addedAt, zone)}</time>
        </small>
      )}
    </>
  );

  return (
    <aside className={styles.panel} data-lb-marks="">
      <div className={styles.head}>
        {isPhone ? (
          <button
            type="button"
            className={styles.fold}
            aria-expanded={isUnfolded}
            onClick={() => setUnfolded(!isUnfolded)}
          >
            <span>{title}</span> <Icon name="fold" size={20} />
          </button>
        ) : (
          <h2>{title}</h2>
        )}
        {unsaved.shapes.length > 0 && (
          <div className={styles.unsaved}>
            <span role="status">{copy.drafts(unsaved.shapes.length)}</span>
            <ViewerButton
              label={copy.undo}
              disabled={!unsaved.canUndo}
              onClick={unsaved.undo}
              data-lb-undo=""
            >
              <Icon name="undo" size={20} />
            </ViewerButton>
            <button
              type="button"
              className={styles.save}
              data-lb-save=""
              data-btn="solid"
              aria-busy={unsaved.busy}
              onClick={() => void unsaved.save()}
            >
              {unsaved.busy ? copy.saving : copy.save}
            </button>
          </div>
        )}
        {unsaved.failure && (
          <p role="alert" data-lb-saveerr="">
            {unsaved.failure}
          </p>
        )}
        {unsaved.isFull && (
          <p role="status" data-lb-cap="">
            {copy.full}
          </p>
        )}
      </div>
      {(isUnfolded || !isPhone || isUnknown) && (
        <div className={styles.list}>
          <ListReadState
            verdict={verdictOf(saved)}
            scope="media-marks"
            isAr={isAr}
            onRetry={saved.retry}
            emptyText={copy.none}
            compact
          />
          {!isImageShared && marks.length > 0 && <p>{copy.needShared}</p>}
          <ul>
            {marks.map((mark) => (
              <SavedMark key={mark.id} mark={mark} isImageShared={isImageShared} onChanged={onChanged} />
            ))}
          </ul>
        </div>
      )}
    </aside>
  );
}
