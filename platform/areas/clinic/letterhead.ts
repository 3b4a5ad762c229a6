// The head of the documents that the platform makes: the clinic as it names itself, and its logo.
import type { Clinic } from "../../../src/data/records/session.ts";
import { clinicIdentity } from "../../../src/data/tables/clinic-identity.ts";
import { readLogo } from "../../core/documents/logo.ts";
import type { Paper } from "../../core/documents/paper.ts";
import type { Platform } from "../../core/platform.ts";
import { printHeaderOf } from "./print-header.ts";

export async function letterheadOf(
  platform: Platform,
  clinicId: string,
  lang: Paper["lang"],
): Promise<Pick<Paper, "lang" | "clinic" | "logo">> {
  const header = printHeaderOf(platform, clinicId);
  const names = platform.store.get<Pick<Clinic, "name" | "nameAr" | "city" | "cityAr">>(
    "select name, nameAr, city, cityAr from clinics where id = ?",
    clinicId,
  );
  const clinic = clinicIdentity(
    header,
    names ?? { name: "", nameAr: "", city: "", cityAr: "" },
    lang === "ar",
  );
  return { lang, clinic, logo: await readLogo(platform, header.logoMediaId) };
}
