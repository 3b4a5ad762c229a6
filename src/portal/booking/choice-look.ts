// The look of everything that is chosen in the booking dialogs: services, dentists, days and times.
import type { CSSProperties } from "react";
import { ppBtnGhost } from "../look/style-tokens.ts";

type ChoiceState = "chosen" | "free" | "closed";

const LOOKS: Record<ChoiceState, CSSProperties> = {
  chosen: { border: "2px solid var(--cta)", background: "var(--cta)", color: "var(--on-primary)" },
  // As wide as that of a chosen one, so that nothing moves when somebody chooses.
  free: { border: "2px solid var(--site-line-strong)" },
  closed: { border: "2px dashed var(--site-line-strong)", color: "var(--site-ink-soft)" },
};

export const choiceLook = (state: ChoiceState): CSSProperties => ppBtnGhost(LOOKS[state]);
