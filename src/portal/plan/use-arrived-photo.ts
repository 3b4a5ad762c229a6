// Browsers don't say whether an element's background has loaded. This finds it out.
import { useEffect, useState } from "react";
import { useAnotherTry } from "../../shell/images/use-another-try.ts";

/** The address once its photo is there. One that failed is asked for again and again. */
export function useArrivedPhoto(address: string | null): string | null {
  const [answer, setAnswer] = useState<{ address: string; hasCome: boolean } | null>(null);
  const known = answer?.address === address ? answer : null;
  useAnotherTry(known?.hasCome === false, () => setAnswer(null));

  useEffect(() => {
    if (!address || known) return;
    const photo = new Image();
    photo.onload = () => setAnswer({ address, hasCome: true });
    photo.onerror = () => setAnswer({ address, hasCome: false });
    photo.src = address;
    return () => {
      photo.onload = photo.onerror = null;
    };
  }, [address, known]);

  return known?.hasCome ? address : null;
}
