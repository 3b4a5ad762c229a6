// Copies the image, for a letter to a colleague. It isn't there where the browser can't copy images.

import { useEffect, useState } from "react";
import { Icon, type IconName } from "../../../../../kit/Icon.tsx";
import { usePhoneTier } from "../../../../../kit/use-phone-tier.ts";
import { ViewerButton } from "../../../../../shell/images/ViewerButton.tsx";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { canCopyImages, copyImage } from "./copy-image.ts";
import toolbar from "./toolbar.module.css";

const COPY = {
  en: { idle: "Copy image", busy: "…", ok: "Copied", fail: "Copy failed" },
  ar: { idle: "نسخ الصورة", busy: "…", ok: "تم النسخ", fail: "فشل النسخ" },
};

/**
 * Taken from the words, so a new state needs a text and an icon before it compiles.
 */
type CopyState = keyof typeof COPY.en;

const ICONS: Record<CopyState, IconName> = { idle: "copy", busy: "copy", ok: "tick", fail: "cross" };
const OUTCOME_MS = 2_200;

export function CopyButton({ src }: { src: string }) {
  const { lang } = useStaff();
  const { isPhone } = usePhoneTier();
  const [state, setState] = useState<CopyState>("idle");

  useEffect(() => {
    // Only an outcome goes away by itself. "busy" lasts until the copy settles.
    if (state !== "ok" && state !== "fail") return;
    const timer = setTimeout(setState, OUTCOME_MS, "idle");
    // If a new copy starts while "Copied" still shows, this stops the old timer from turning
    // "busy" back into "idle".
    return () => clearTimeout(timer);
  }, [state]);

  // Stands after the hooks, because React needs them called in the same order on each draw.
  if (!canCopyImages()) return null;
  const copy = () => {
    // `aria-busy` doesn't disable the button, so a second press has to be ignored here.
    if (state === "busy") return;
    setState("busy");
    copyImage(src).then(
      () => setState("ok"),
      () => setState("fail"),
    );
  };
  return (
    <ViewerButton label={COPY[lang].idle} aria-busy={state === "busy"} onClick={copy} data-lb-copy={state}>
      <Icon name={ICONS[state]} size={20} />
      <span role="status" className={toolbar.word} hidden={isPhone && state === "idle"}>
        {COPY[lang][state]}
      </span>
    </ViewerButton>
  );
}
