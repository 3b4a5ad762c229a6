// How much of each section a patient sees.
import type { PatientView } from "../records/portal.ts";

/**
 * Taken from `counts`, so a new required key there stops this from compiling until it is counted
 * below.
 */
type Counted = keyof PatientView["counts"];

export const countVisible = (sections: Pick<PatientView["sections"], Counted>): PatientView["counts"] => {
  // Hidden entries drop out: two visible ones of three give 2.
  const count = (name: Counted) => sections[name].filter(({ visible }) => visible).length;
  return {
    advice: count("advice"),
    gallery: count("gallery"),
    reports: count("reports"),
    regimens: count("regimens"),
  };
};
