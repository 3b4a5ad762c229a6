// Pictures that somebody uploads for the public site: several at a time, each in its own place. Until the screen is left,
// they show from this device.
import { useEffect, useRef, useState } from "react";
import { uploadSiteMedia } from "../../../data/api/site-content.ts";
import { noteLongWork } from "../../../data/offline/writes/unkept-writes.ts";
import type { Id } from "../../../data/records/session.ts";
import { SITE_IMAGE_MAX_BYTES, SITE_IMAGE_TYPES } from "../../../data/tables/upload-limits.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { whileSignedIn } from "../../workspace/while-signed-in.ts";
import { useSiteTexts } from "./use-site-texts.ts";
import { useWhyNotSaved } from "./use-why-not-saved.ts";

export type Pictures = {
  /** The address of a picture that was uploaded here, by its media id or by the name that `keepAs` gave it. */
  previewOf: (name: string | null | undefined) => string | undefined;
  isUploading: (place: string) => boolean;
  /** Something is being uploaded, wherever. */
  isAnyUploading: boolean;
  /**
   * Checks the file, uploads it and lets `record` name it in a record. One picture at a time in each place. What failed is
   * told here. Answers whether the picture is there.
   */
  upload: (
    place: string,
    file: File,
    record: (mediaId: Id) => Promise<unknown>,
    asset?: "logo",
  ) => Promise<boolean>;
  /** For a record that doesn't say which picture it has: from now on the picture is also found by the record's id. */
  keepAs: (name: string, mediaId: Id) => void;
};

export function usePictures(): Pictures {
  const { showToast, showFailure } = useStaff();
  const whyNotSaved = useWhyNotSaved();
  const t = useSiteTexts();
  const [previews, setPreviews] = useState<Readonly<Record<string, string>>>({});
  const [uploading, setUploading] = useState<readonly string[]>([]);
  /** The state comes too late for a second file that follows at once. */
  const running = useRef(new Set<string>());
  const made = useRef<string[] | null>([]);

  useEffect(() => {
    made.current ??= [];
    return () => {
      for (const url of made.current ?? []) URL.revokeObjectURL(url);
      made.current = null;
    };
  }, []);

  const note = (place: string, isRunning: boolean) => {
    if (isRunning) running.current.add(place);
    else running.current.delete(place);
    setUploading([...running.current]);
  };

  const upload: Pictures["upload"] = async (place, file, record, asset) => {
    if (running.current.has(place)) return false;
    const wrong = !SITE_IMAGE_TYPES.includes(file.type)
      ? t.wbUnsupportedImg
      : file.size > SITE_IMAGE_MAX_BYTES && t.wbImgTooLarge;
    if (wrong) {
      showFailure(wrong);
      return false;
    }
    note(place, true);
    try {
      const sending = uploadSiteMedia(file, asset);
      noteLongWork(whileSignedIn(sending));
      const { mediaId, previewUrl } = await sending;
      if (made.current) {
        made.current.push(previewUrl);
        setPreviews((all) => ({ ...all, [mediaId]: previewUrl }));
      } else URL.revokeObjectURL(previewUrl);
      await record(mediaId);
      showToast(t.webSaved);
      return true;
    } catch (error) {
      showFailure(whyNotSaved(error));
      return false;
    } finally {
      note(place, false);
    }
  };

  return {
    previewOf: (name) => (name ? previews[name] : undefined),
    isUploading: (place) => uploading.includes(place),
    isAnyUploading: uploading.length > 0,
    upload,
    keepAs: (name, mediaId) => setPreviews((all) => (all[mediaId] ? { ...all, [name]: all[mediaId] } : all)),
  };
}
