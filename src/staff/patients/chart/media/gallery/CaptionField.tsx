// The caption of a stored file. It is saved while somebody types, and once more when they leave the field.
import { useEffect, useEffectEvent, useRef } from "react";
import { onBackOnline } from "../../../../../data/offline/back-online.ts";
import type { MediaItem } from "../../../../../data/records/media.ts";
import { changeInLanguage } from "../../../../../data/tables/in-language.ts";
import { AutoGrowTextarea } from "../../../../../kit/AutoGrowTextarea.tsx";
import { AUTO_DIR, type Lang } from "../../../../../shell/boot/language.ts";
import { useDraft } from "../../../../workspace/drafts.tsx";
import { whyNotSaved } from "../../../../workspace/form-reference.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { notifyMediaChanged } from "../media-changed.ts";
import styles from "./CaptionField.module.css";
import { writeNewest } from "./newest-write.ts";
import { showMediaChange } from "./show-media-change.ts";
import { type Captions, captionOf } from "./stored-media.ts";

const COPY = {
  en: { caption: "Add a caption…", unsaved: "Not saved yet.", retry: "Try again" },
  ar: { caption: "أضف وصفاً…", unsaved: "لم يُحفظ بعد.", retry: "أعد المحاولة" },
};

type Typed = {
  text: string;
  /** The captions and the reader's language when they began to type. */
  found: Captions;
  lang: Lang;
  state: "typed" | "saved" | "unsaved";
};

const changeOf = ({ found, text, lang }: Typed) => changeInLanguage("caption", found, text, lang === "ar");

export function CaptionField({ item }: { item: MediaItem }) {
  const { db, lang, t, showFailure, closeFailure } = useStaff();
  const { id, patientId } = item;
  const [typed, setTyped] = useDraft<Typed | null>(
    `caption ${id}`,
    null,
    (typed) => typed?.state === "unsaved",
  );
  const field = useRef<HTMLTextAreaElement>(null);
  const isFocused = useRef(false);

  /** From now on the record's caption shows, also when a colleague changes it. */
  function finish(what: Typed): void {
    showMediaChange(patientId, id, changeOf(what));
    setTyped((now) => (now?.text === what.text ? null : now));
  }

  async function save(what: Typed): Promise<void> {
    const mark = (state: Typed["state"]) =>
      setTyped((now) => (now?.text === what.text ? { ...now, state } : now));
    closeFailure();
    try {
      const isNewest = await writeNewest(id, () => db.updateMedia(id, changeOf(what)));
      if (!isNewest) return;
      if (isFocused.current) mark("saved");
      else finish(what);
    } catch (error) {
      mark("unsaved");
      // While somebody types, the line under the field says enough.
      if (isFocused.current) return;
      showFailure(whyNotSaved(error, lang, t.staffSaveFailed));
      // Perhaps a colleague has removed the file.
      notifyMediaChanged(patientId);
    }
  }

  function type(text: string): void {
    const begun = typed ?? { found: item, lang };
    const next: Typed = { ...begun, text, state: typed?.state === "unsaved" ? "unsaved" : "typed" };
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
  // React's own `onBlur` isn't called when the panel closes with the focus in the field, or when the field itself goes.
  const onLeave = useEffectEvent(() => isFocused.current && leave());
  useEffect(() => {
    const left = field.current;
    const end = () => void onLeave();
    left?.addEventListener("blur", end);
    return () => {
      left?.removeEventListener("blur", end);
      end();
    };
  }, []);

  const copy = COPY[lang];
  return (
    <div tabIndex={-1} className={styles.caption}>
      <AutoGrowTextarea
        ref={field}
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
        onKeyDown={(event) => {
          if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
          event.preventDefault();
          // Closes a phone's keyboard. `blur` would send somebody who works by keyboard back to the top of the album.
          event.currentTarget.parentElement?.focus({ preventScroll: true });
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
