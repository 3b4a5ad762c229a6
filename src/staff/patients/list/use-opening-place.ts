// Where focus and scroll position are when the list opens: in the search field at the top or, when somebody comes back
// from a patient, at that patient's row.
import { type RefObject, useEffect, useLayoutEffect, useRef } from "react";
import { beginTyping } from "../begin-typing.ts";
import type { PatientListSnapshot } from "../list-cache.ts";
import { profileScrollTo } from "../profile-scroll.ts";

export const rowOf = (patientId: string) =>
  document.querySelector<HTMLElement>(`[data-patient-id="${patientId}"]`);

export function useOpeningPlace(
  left: PatientListSnapshot | null,
  field: RefObject<HTMLInputElement | null>,
  isListed: boolean,
): void {
  useEffect(() => {
    if (!left) beginTyping(field.current);
  }, [left, field]);

  const isPlaced = useRef(false);
  useLayoutEffect(() => {
    if (!isListed || isPlaced.current) return;
    isPlaced.current = true;
    profileScrollTo(left?.scrollTop ?? 0);
    if (!left) return;
    const opened = rowOf(left.openedId);
    opened?.focus({ preventScroll: true });
    // If the phone was turned meanwhile, the old scroll position shows other patients. The browser restores a position
    // of its own first, so wait for that.
    if (left.width !== innerWidth) requestAnimationFrame(() => opened?.scrollIntoView({ block: "center" }));
  }, [isListed, left]);
}
