// The caption of a stored file. It is saved while somebody types, and once more when they leave the field.
import { useEffect, useEffectEvent, useRef } from "react";
import { onBackOnline } from "../../../../data/offline/back-online.ts";
import type { MediaItem } from "../../../../data/records/media.ts";
import { noteWork } from "../../../../data/requests/api-fetch.ts";
import { AutoGrowTextarea } from "../../../../kit/AutoGrowTextarea.tsx";
import { AUTO_DIR } from "../../../../shell/boot/language.ts";
import { useDraft } from "../../../../workspace/drafts.tsx";
import { whyNotSaved } from "../../../../workspace/form-reference.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import styles from "./CaptionField.module.css";
import { createNewestWriter } from "./newest-write.ts";
import { showMediaChange } from "./show-media-change.ts";
import { type Captions, captionChange, captionOf } from "./stored-media.ts";

const COPY = {
  en: { caption: "Add a caption…", unsaved: "Not saved yet.", retry: "Try again" },
  ar: { caption: "أضف وصفاً…", unsaved: "لم يُحفظ بعد.", retry: "أعد المحاولة" },
};

type Typed = {
  text: string;
  /** The captions when they began to type. */
  found: Captions;
  state: "typed" | "saved" | "unsaved";
};

/** For the whole page: a text that was typed before the chart was left may still be on its way. */
const writeNewest = createNewestWriter();

export function CaptionField({ item }: { item: MediaItem }) {
  const { db, lang, t, showFailure } = useStaff();
  const { id, patientId } = item;
  const [typed, setTyped] = useDraft<Typed | null>(`caption ${id}`, null);
  const isFocused = useRef(false);

  /** From now on the record's caption shows, also when a colleague changes it. */
  function finish({ text, found }: Typed): void {
    showMediaChange(patientId, id, captionChange(found, text, lang));
    setTyped((now) => (now?.text === text ? null : now));
  }

  async function save(what: Typed): Promise<void> {
    const { text, found } = what;
    const mark = (state: Typed["state"]) => setTyped((now) => (now?.text === text ? { ...now, state } : now));
    try {
      const saved = await noteWork(
        writeNewest(id, () => db.updateMedia(id, captionChange(found, text, lang))),
      );
      if (!saved) return;
      if (isFocused.current) mark("saved");
      else finish(what);
    } catch (error) {
      mark("unsaved");
      // While somebody types, the line under the field says enough.
      if (!isFocused.current) showFailure(whyNotSaved(error, lang, t.staffSaveFailed));
    }
  }

  function type(text: string): void {
    const next: Typed = {
      text,
      found: typed?.found ?? item,
      state: typed?.state === "unsaved" ? "unsaved" : "typed",
    };
    setTyped(next);
    // An emptied field may be about to get another text.
    if (text) void save(next);
  }

  function leave(): void {
    isFocused.current = false;
    if (typed?.state === "saved") finish(typed);
    else if (typed) void save(typed);
  }

  const isUnsaved = typed?.state === "unsaved";
  const retry = useEffectEvent(() => typed && void save(typed));
  useEffect(() => (isUnsaved ? onBackOnline(retry) : undefined), [isUnsaved]);
  // A field that goes with its screen doesn't lose the focus before.
  const leaveWithScreen = useEffectEvent(() => isFocused.current && leave());
  useEffect(() => () => void leaveWithScreen(), []);

  const copy = COPY[lang];
  return (
    <div className={styles.caption}>
      <AutoGrowTextarea
        data-field=""
        {...AUTO_DIR}
        enterKeyHint="done"
        placeholder={copy.caption}
        value={typed?.text ?? captionOf(item, lang)}
        aria-invalid={isUnsaved || undefined}
        onChange={(event) => type(event.target.value)}
        onFocus={() => {
          isFocused.current = true;
        }}
        onBlur={leave}
        onKeyDown={(event) => {
          if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
          event.preventDefault();
          event.currentTarget.blur();
        }}
      />
      {isUnsaved && (
        <p role="status" data-caption-unsaved={id}>
          {copy.unsaved}{" "}
          <button type="button" data-tap44="" onClick={() => void save(typed)}>
            {copy.retry}
          </button>
        </p>
      )}
    </div>
  );
}
