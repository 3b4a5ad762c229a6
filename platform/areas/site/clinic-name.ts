// The clinic's name, which is the same for the staff, on the public site and on papers. One language may lack it.
import type { Clinic } from "../../../src/data/records/session.ts";
import type { Platform } from "../../core/platform.ts";
import { renameOnPapers } from "../clinic/print-header.ts";
import { named } from "./content-kinds.ts";

type Names = Pick<Clinic, "name" | "nameAr">;

/** The columns that the activity log tells of, by their names there. */
export const journaledNames = { clinic_name: "name", clinic_name_ar: "nameAr" } as const;

/** A name that isn't given stays. */
export function renameClinic(platform: Platform, clinicId: string, given: Partial<Names>): void {
  const before = platform.store.get<Names>(
    "select name, nameAr from clinics where id = ?",
    clinicId,
  ) as Names;
  const wanted = { ...before, ...given };
  const { nameEn: name, nameAr } = named({ nameEn: wanted.name, nameAr: wanted.nameAr });
  const after = { name, nameAr };
  const [letters, newLetters] = [lettersOf(before), lettersOf(after)];
  platform.store.update("clinics", clinicId, {
    ...after,
    ...(newLetters.initial !== letters.initial && { initial: newLetters.initial }),
    ...(newLetters.initialAr !== letters.initialAr && { initialAr: newLetters.initialAr }),
  });
  renameOnPapers(platform, clinicId, before, after);
}

/** What stands where there is no logo. */
const lettersOf = ({ name, nameAr }: Names) => ({
  initial: initialOf(name || nameAr),
  initialAr: initialOf(nameAr || name),
});

/** "ن" for "عيادة النخلة", since every other clinic begins with "ع". */
function initialOf(name: string): string {
  const ownName = name
    .replace(/\p{Cf}/gu, "")
    .replace(/^(عيادة|مركز|مجمع)\s+/, "")
    .replace(/^ال(?=\S\S)/, "");
  return [...ownName].slice(0, 1).join("").toUpperCase();
}
