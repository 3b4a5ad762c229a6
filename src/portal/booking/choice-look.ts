// The look of everything that is chosen in the booking dialogs: services, dentists, days and times.
import type { CSSProperties } from "react";
import { ppBtnGhost } from "../look/style-tokens.ts";

const CHOSEN: CSSProperties = {
  border: "2px solid var(--cta)",
  background: "var(--cta)",
  color: "var(--on-primary)",
};

/** The border is always as wide as that of a chosen one, so that nothing moves when somebody chooses. */
export const choiceLook = (isChosen: boolean, overrides?: CSSProperties): CSSProperties =>
  ppBtnGhost({ borderWidth: 2, ...(isChosen ? CHOSEN : {}), ...overrides });
