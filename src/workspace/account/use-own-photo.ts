// The signed-in person's photo, which the header and the account drawer show.
import { useCallback, useEffect, useRef, useState } from "react";
import { useAuthedMediaSrc } from "../../shell/services/authed-media.ts";
import type { StaffTexts } from "../dictionary/en.ts";
import { useOneWrite } from "../kit/use-one-write.ts";
import { useStaff } from "../staff-context.tsx";
import { AvatarUploadError, fetchAvatarUrl, removeAvatarPhoto, uploadAvatarPhoto } from "./own-photo.ts";

export type OwnPhoto = {
  /** For an image element; null when there is none. */
  url: string | null;
  busy: boolean;
  upload: (file: File) => void;
  remove: () => void;
};

/**
 * Typed by the error's codes, so a new code does not compile until it has a text.
 */
const FAILURES: Record<AvatarUploadError["code"], keyof StaffTexts & `photo${string}`> = {
  type: "photoTypeError",
  size: "photoSizeError",
  upload: "photoFailed",
};

export function useOwnPhoto(): OwnPhoto {
  const { session, t, showToast } = useStaff();
  const personId = session.clinician.id;
  const [address, setAddress] = useState<string | null>(null);
  const { busy, run } = useOneWrite();
  // Counts every change of the address, so that a slow read can tell whether it is out of date.
  const changes = useRef(0);

  const change = useCallback((next: string | null) => {
    changes.current += 1;
    setAddress(next);
  }, []);

  useEffect(() => {
    if (!personId) return;
    // The first read notes 1. If an upload finishes before it, the count is 2 and the read's older
    // address is dropped.
    const before = ++changes.current;
    setAddress(null);
    // What the person has changed meanwhile is newer.
    void fetchAvatarUrl().then((read) => before === changes.current && setAddress(read));
    // Moves the count on, so a read still under way for the previous person, or after unmounting,
    // sets nothing.
    return () => {
      changes.current += 1;
    };
  }, [personId]);

  const upload = (file: File) =>
    run(async () => {
      try {
        change(await uploadAvatarPhoto(file));
        showToast(t.photoUpdated);
      } catch (error) {
        // An error of another kind has no code to look up and gets the general text.
        showToast(t[error instanceof AvatarUploadError ? FAILURES[error.code] : "photoFailed"]);
      }
    });

  const remove = () =>
    run(async () => {
      const isGone = await removeAvatarPhoto();
      // After a failed removal the photo stays on show.
      if (isGone) change(null);
      showToast(isGone ? t.photoRemoved : t.photoFailed);
    });

  return { url: useAuthedMediaSrc(address), busy, upload, remove };
}
