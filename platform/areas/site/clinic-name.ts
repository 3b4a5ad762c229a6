// The clinic's name, which is the same for the staff, on the public site and on papers. Editors change it with the
// public site's texts.
import type { Clinic } from "../../../src/data/records/session.ts";
import { filledText, readGiven, trimmedText } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import type { Call } from "../../core/route.ts";
import { renameOnPapers } from "../clinic/print-header.ts";
import { changesOf, journal } from "../staff/activity.ts";
import { editor, type Staff, staffRoutes } from "../staff/staff-access.ts";

export const clinicName: Area = {
  name: "clinic-name",
  routes(app, platform) {
    staffRoutes(app, platform).patch("/api/staff/site-content/brand", changeBrand, { may: editor });
  },
};

type Names = Pick<Clinic, "name" | "nameAr">;

/** The columns that the activity log tells of, by their names there. */
export const journaledNames = { clinic_name: "name", clinic_name_ar: "nameAr" } as const;

const form = { nameEn: filledText(200), nameAr: trimmedText(200) };

function changeBrand({ platform, who, body }: Call<Staff>): { nameEn: string; nameAr: string } {
  const { clinicId } = who;
  const { nameEn, nameAr } = readGiven(body, form);
  const before = namesOf(platform, clinicId);
  const after = { name: nameEn ?? before.name, nameAr: nameAr ?? before.nameAr };
  const changes = changesOf(journaledNames, before, after);
  if (changes) {
    renameClinic(platform, clinicId, after);
    journal(platform, clinicId, who, {
      action: "workspace.rename",
      entityType: "clinic_workspace_setup",
      entityId: clinicId,
      changes,
    });
  }
  return { nameEn: after.name, nameAr: after.nameAr };
}

function namesOf({ store }: Platform, clinicId: string): Names {
  return store.get<Names>("select name, nameAr from clinics where id = ?", clinicId) as Names;
}

/** A name that isn't given stays. */
export function renameClinic(platform: Platform, clinicId: string, given: Partial<Names>): void {
  const before = namesOf(platform, clinicId);
  const after = { ...before, ...given };
  platform.store.update("clinics", clinicId, {
    ...after,
    ...(after.name !== before.name && { initial: initialOf(after.name) }),
    ...(after.nameAr !== before.nameAr && { initialAr: initialOf(after.nameAr) }),
  });
  renameOnPapers(platform, clinicId, before, after);
}

/** The letter that stands where there is no logo: "ن" for "عيادة النخلة", since every other clinic begins with "ع". */
function initialOf(name: string): string {
  const ownName = name.replace(/^(عيادة|مركز|مجمع)\s+/, "").replace(/^ال(?=\S\S)/, "");
  return [...ownName].slice(0, 1).join("").toUpperCase();
}
