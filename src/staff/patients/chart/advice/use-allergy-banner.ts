// What the allergy banner of this chart shows, and whether it is out of sight. A grave allergy always shows. A smaller
// one can be made small, and any other text be hidden, until the text changes.
import { useSyncExternalStore } from "react";
import {
  type AllergyOffPlace,
  onAllergyOff,
  readAllergyOff,
  writeAllergyOff,
} from "../../../../data/allergy-off.ts";
import { signedInPerson } from "../../../../data/requests/held-session.ts";
import { allergyStateOf, isGraveAllergy } from "../../../../data/tables/allergies.ts";
import { useIsOldCopy } from "../../../workspace/reads/use-is-old-copy.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";

type AllergyBannerMode = "locked" | "collapsible" | "removable";

/** Null until the history sheet is known. */
export function useAllergyBanner() {
  const { clinic, clinician } = useStaff().session;
  const { patientId, records } = useChart();
  // The platform's operator may have worked in the seat of the person who is here now.
  const owner = `${clinic.id} ${clinician.id} ${signedInPerson()}`;
  const sheet = records.baseline.last;
  const text = (sheet?.drugAllergy ?? "").trim();
  const state = allergyStateOf(text);
  const mode = modeOf(text);
  const place: AllergyOffPlace = mode === "collapsible" ? "tab" : "device";
  const offText = useSyncExternalStore(onAllergyOff, () => readAllergyOff(place, owner, patientId));
  const isOld = useIsOldCopy(records.baseline);
  if (!sheet) return null;
  return {
    text,
    state,
    mode,
    /** The clinic may have another text by now. */
    isOld,
    isOff: mode !== "locked" && offText === text,
    setOff: (isOff: boolean) => writeAllergyOff(place, owner, patientId, isOff ? text : null),
  };
}

function modeOf(text: string): AllergyBannerMode {
  if (allergyStateOf(text) !== "danger") return "removable";
  return isGraveAllergy(text) ? "locked" : "collapsible";
}
