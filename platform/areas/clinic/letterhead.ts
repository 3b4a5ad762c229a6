// The head of the documents that the platform makes: the clinic as it names itself, and its logo.
import { clinicIdentity } from "../../../src/data/tables/clinic-identity.ts";
import { readLogo } from "../../core/documents/logo.ts";
import type { Paper } from "../../core/documents/paper.ts";
import type { Platform } from "../../core/platform.ts";
import { siteBrandOf } from "../site/brand-record.ts";
import { printHeaderOf } from "./print-header.ts";

export async function letterheadOf(
  platform: Platform,
  clinicId: string,
  lang: Paper["lang"],
): Promise<Pick<Paper, "lang" | "clinic" | "logo">> {
  const header = printHeaderOf(platform, clinicId);
  const { nameEn: name, nameAr, city, cityAr, iconMedia } = siteBrandOf(platform, clinicId);
  const clinic = clinicIdentity(header, { name, nameAr, city, cityAr }, lang === "ar");
  // Some phones take photos that are too large to be unpacked here. A browser has drawn the icon from it.
  const logo =
    (await readLogo(platform, clinicId, header.logoMediaId)) ??
    (await readLogo(platform, clinicId, iconMedia?.i512 ?? ""));
  return { lang, clinic, logo };
}
