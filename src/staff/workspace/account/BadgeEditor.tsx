// Changes the person's badge: a photo, or their initial on a colour of their choice. A photo is saved at once, the
// colour together with the form.

import { useId, useRef } from "react";
import { PICTURE_TYPES } from "../../../data/tables/upload-limits.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useStaff } from "../staff-context.tsx";
import styles from "./BadgeEditor.module.css";
import { removePhoto, uploadPhoto } from "./change-own-photo.ts";
import { BADGE_COLOURS, OwnBadge } from "./OwnBadge.tsx";
import type { OwnPhoto } from "./use-own-photo.ts";

/**
 * The names stand in the order of `BADGE_COLOURS` and are matched by position: the third colour is
 * read out as "Avatar color: Green". A colour that is added or moved there needs the same here, in
 * both languages.
 */
const COPY = {
  en: { colour: "Avatar color", colours: ["Dark blue", "Blue", "Green", "Red", "Purple"] },
  ar: { colour: "لون خلفية الصورة", colours: ["كحلي", "أزرق", "أخضر", "أحمر", "بنفسجي"] },
};

type BadgeEditorProps = {
  /** In the app's language. */
  name: string;
  /**
   * The chosen colour as a CSS gradient, or an empty text while none was chosen.
   */
  avatar: string;
  onPick: (avatar: string) => void;
  photo: OwnPhoto;
};

export function BadgeEditor({ name, avatar, onPick, photo }: BadgeEditorProps) {
  const { t, lang } = useStaff();
  const file = useRef<HTMLInputElement>(null);
  // Ties the picture's label to the hidden file input, so a press on the picture opens the file
  // picker, as the upload button does.
  const fileId = useId();
  // The first colour only stands in on the screen. The form keeps its empty text until a colour is
  // pressed, so saving without a choice doesn't store one.
  const shown = avatar || BADGE_COLOURS[0];
  const copy = COPY[lang];
  // The badge gets the same name for both languages, since the form edits only that of the app's
  // language; it follows the typing, before anything is saved. A colour counts as pressed when its
  // whole gradient equals the one shown.
  return (
    <div className={styles.editor}>
      <label className={styles.picture} htmlFor={fileId}>
        <OwnBadge
          size={96}
          name={name}
          nameAr={name}
          avatar={shown}
          photoUrl={photo.url}
          data-drawer-avatar-img=""
        />
        <span className={styles.pencil} aria-hidden="true">
          <Icon name="pencil" />
        </span>
      </label>
      <div className={styles.colours}>
        {BADGE_COLOURS.map((colour, at) => (
          <button
            key={colour}
            type="button"
            aria-label={`${copy.colour}: ${copy.colours[at]}`}
            aria-pressed={colour === shown}
            onClick={() => onPick(colour)}
          >
            <span className="colour-sample" style={{ backgroundImage: colour }} />
          </button>
        ))}
      </div>
      <div className={styles.photo}>
        <input
          ref={file}
          id={fileId}
          type="file"
          hidden
          accept={PICTURE_TYPES.join(",")}
          disabled={photo.busy}
          onChange={({ target }) => {
            // Read before the input is emptied, which clears its list of files too. There is no
            // file when the picker was left without a choice, and then nothing happens.
            const chosen = target.files?.[0];
            // so that choosing the same file again raises the event again
            target.value = "";
            // `uploadPhoto` is called with the file to make the change that `photo.change` takes,
            // while `removePhoto` needs no file and is handed over as it is. `photo.busy` disables
            // the input and both buttons, so no second change is started from here meanwhile.
            if (chosen) photo.change(uploadPhoto(chosen));
          }}
          data-avatar-file=""
        />
        <button
          type="button"
          data-btn="back"
          disabled={photo.busy}
          onClick={() => file.current?.click()}
          data-avatar-upload=""
        >
          {photo.busy ? t.photoUploading : t.uploadPhoto}
        </button>
        {photo.url && (
          <button
            type="button"
            data-btn="danger"
            disabled={photo.busy}
            onClick={() => photo.change(removePhoto)}
            data-avatar-remove=""
          >
            {t.removePhoto}
          </button>
        )}
      </div>
    </div>
  );
}
