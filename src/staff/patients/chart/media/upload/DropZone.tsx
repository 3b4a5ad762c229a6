// Takes files: dropped or picked, and on a phone also from its camera.

import { type DragEvent, useRef, useState } from "react";
import { acceptAttribute } from "../../../../../data/tables/media-formats.ts";
import { Icon } from "../../../../../kit/Icon.tsx";
import { isAppleMobile } from "../../../../../shell/bridges/apple-mobile.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import styles from "./DropZone.module.css";

const COPY = {
  en: {
    aria: "Upload media. Drag files here, or activate to browse.",
    drop: "Drag photos, videos or PDF reports here",
    dropHint: "or click to browse — images up to 20MB, videos up to 80MB, PDF reports up to 10MB",
    pick: "Choose photos, videos or reports",
    pickHint: "Images up to 20MB, videos up to 80MB, PDF reports up to 10MB",
    camera: "Take a photo",
  },
  ar: {
    aria: "رفع الوسائط. اسحب الملفات هنا أو فعّل للتصفّح.",
    drop: "اسحب الصور أو الفيديو أو تقارير PDF هنا",
    dropHint: "أو انقر للتصفّح — صور حتى 20MB، فيديو حتى 80MB، تقارير PDF حتى 10MB",
    pick: "اختيار صور أو فيديو أو تقارير",
    pickHint: "صور حتى 20MB، فيديو حتى 80MB، تقارير PDF حتى 10MB",
    camera: "التقاط صورة",
  },
};

/** iPhones turn their own photos into JPEG only for fields that don't ask for HEIC, which other devices can't show. */
const accepted = () =>
  isAppleMobile()
    ? acceptAttribute()
        .split(",")
        .filter((type) => !/hei[cf]$/.test(type))
        .join(",")
    : acceptAttribute();

export function DropZone({ onFiles }: { onFiles: (files: File[]) => void }) {
  const { lang } = useStaff();
  const t = COPY[lang];
  const field = useRef<HTMLInputElement>(null);
  const [accept] = useState(accepted);
  const [isOver, setOver] = useState(false);

  const drop = (event: DragEvent) => {
    event.preventDefault();
    setOver(false);
    if (event.dataTransfer.files.length > 0) onFiles([...event.dataTransfer.files]);
  };

  /** The device reads what the field asks for at the moment of the press. */
  const openCamera = () => {
    const input = field.current;
    if (!input) return;
    input.accept = "image/*";
    input.setAttribute("capture", "environment");
    input.click();
    input.accept = accept;
    input.removeAttribute("capture");
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only takes what is dropped; the buttons in it do the same
    <div
      className={styles.zone}
      data-over={isOver || undefined}
      onDragOver={(event) => {
        event.preventDefault();
        event.dataTransfer.dropEffect = "copy";
        setOver(true);
      }}
      onDragLeave={(event) => {
        if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setOver(false);
      }}
      onDrop={drop}
    >
      <button
        type="button"
        className={styles.pick}
        aria-label={t.aria}
        onClick={() => field.current?.click()}
      >
        <Icon name="upload" size={28} />
        <strong className={styles.desk}>{t.drop}</strong>
        <span className={styles.desk}>{t.dropHint}</span>
        <strong className={styles.phone}>{t.pick}</strong>
        <span className={styles.phone}>{t.pickHint}</span>
      </button>
      <button type="button" className={styles.camera} onClick={openCamera}>
        <Icon name="camera" size={20} />
        {t.camera}
      </button>
      <input
        ref={field}
        type="file"
        hidden
        multiple
        accept={accept}
        onChange={({ target }) => {
          const picked = [...(target.files ?? [])];
          // So that picking the same file again raises the event again.
          target.value = "";
          if (picked.length > 0) onFiles(picked);
        }}
      />
    </div>
  );
}
