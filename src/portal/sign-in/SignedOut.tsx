// On the sign-in, for patients whose session the clinic has ended under their open page. Its code comes late.
import { useEffect, useState } from "react";
import { deviceStorage } from "../../data/device-storage.ts";
import type { Id } from "../../data/records/session.ts";
import { NoticeBox } from "../look/NoticeBox.tsx";
import { usePortal } from "../portal-context.ts";
import { SESSION_KEY } from "../provider/boot.ts";

const COPY = {
  en: {
    ended: "You have been signed out. Please sign in again.",
    unsent: "What you were writing was not sent.",
  },
  ar: { ended: "تم تسجيل خروجك. سجّل الدخول مرة أخرى.", unsent: "لم يُرسَل ما كنت تكتبه." },
};

export const signedOut = (userId: Id, hasUnsent: boolean) => <SignedOut {...{ userId, hasUnsent }} />;

function SignedOut({ userId, hasUnsent }: { userId: Id; hasUnsent: boolean }) {
  const copy = COPY[usePortal().lang];
  // Only a sign-out in another window takes the patient's id off the device. This one may have heard of it first by a request.
  const isByClinic = () => deviceStorage.read(SESSION_KEY) === userId;
  const [isShown, setShown] = useState(isByClinic);
  useEffect(() => {
    const onStorage = () => setShown(isByClinic());
    addEventListener("storage", onStorage);
    return () => removeEventListener("storage", onStorage);
  });
  return isShown && <NoticeBox text={hasUnsent ? `${copy.ended} ${copy.unsent}` : copy.ended} />;
}
