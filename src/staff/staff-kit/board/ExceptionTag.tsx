import { exceptionChip } from "./board-styles.ts";
import { type BoardException, exceptionLabel } from "./booking-state.ts";

export const ExceptionTag = ({ kind, isAr }: { kind: BoardException; isAr: boolean }) => (
  <span style={exceptionChip} data-role="home-exception-tag" data-exception={kind}>
    {exceptionLabel(kind, isAr)}
  </span>
);
