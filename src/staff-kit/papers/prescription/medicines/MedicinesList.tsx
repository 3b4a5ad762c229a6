/*
 * Lists medicines in the order of `active`, which `useMedicines` has already cleared of inactive
 * and archived entries.
 */
import type { Medicines } from "./use-medicines.ts";

/** The numbered medicines on the paper. */
export function MedicinesList({ medicines }: { medicines: Medicines; scale: number }) {
  return (
    <ol>
      {medicines.active.map(({ id, drugName, strength }) => (
        <li key={id}>
          {drugName} {strength}
        </li>
      ))}
    </ol>
  );
}
