/*
 * Shows a booking's exception as a chip, whose word and colour are both looked up from `kind`.
 */
import { stateChip } from "./board-styles.ts";
import { type BoardException, exceptionColor, exceptionLabel } from "./booking-state.ts";

export const ExceptionTag = ({ kind, isAr }: { kind: BoardException; isAr: boolean }) => (
  <span style={stateChip(exceptionColor(kind))} data-role="home-exception-tag" data-exception={kind}>
    {exceptionLabel(kind, isAr)}
  </span>
);
