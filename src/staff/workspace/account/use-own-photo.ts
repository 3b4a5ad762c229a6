// The signed-in person's photo, which the header and the account drawer show.
import { useEffect, useState } from "react";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { useAuthedMediaSrc } from "../../../shell/images/authed-media.ts";
import type { StaffTexts } from "../dictionary/en.ts";
import { useStaff } from "../staff-context.tsx";
import { wordsOfRefusal } from "../words-of-refusal.ts";
import { AvatarUploadError, fetchAvatarUrl, removeAvatarPhoto, uploadAvatarPhoto } from "./own-photo.ts";

export type OwnPhoto = {
  /** For an image element; null when there is none. */
  url: string | null;
  busy: boolean;
  upload: (file: File) => void;
  remove: () => void;
};

const FAILURES: Record<AvatarUploadError["code"], keyof StaffTexts & `photo${string}`> = {
  type: "photoTypeError",
  size: "photoSizeError",
  upload: "photoFailed",
};

export function useOwnPhoto(): OwnPhoto {
  const { session, t, lang, showToast, showFailure } = useStaff();
  const personId = session.clinician.id;
  /** Undefined until it is known. */
  const [address, setAddress] = useState<string | null>();
  const { busy, run } = useOneWrite();

  useEffect(() => {
    if (!personId) return;
    // If the person has uploaded or removed a photo meanwhile, that is newer than this answer.
    void fetchAvatarUrl().then((read) => setAddress((known) => (known === undefined ? read : known)));
  }, [personId]);

  const upload = (file: File) =>
    run(async () => {
      try {
        setAddress(await uploadAvatarPhoto(file));
        showToast(t.photoUpdated);
      } catch (error) {
        const text = t[error instanceof AvatarUploadError ? FAILURES[error.code] : "photoFailed"];
        showFailure(wordsOfRefusal(error, lang) ?? text);
      }
    });

  const remove = () =>
    run(async () => {
      const isGone = await removeAvatarPhoto();
      if (isGone) setAddress(null);
      if (isGone) showToast(t.photoRemoved);
      else showFailure(t.photoFailed);
    });

  return { url: useAuthedMediaSrc(address ?? null), busy, upload, remove };
}
