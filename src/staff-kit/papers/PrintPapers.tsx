import type { CSSProperties, ReactElement } from "react";
import type { Id } from "../../data/records/session.ts";

export type PrintPapersProps = {
  patientId: Id;
  /** Whose invoice is printed. Without one it is the last invoice. */
  visitId?: Id;
  variant?: "chip" | "solid";
  block?: boolean;
  equal?: boolean;
  /** A third segment, drawn like the others. */
  extra?: (segment: CSSProperties) => ReactElement;
};

export function PrintPapers(_props: PrintPapersProps) {
  return null;
}
