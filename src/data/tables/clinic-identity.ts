// How the clinic names itself at the head of its papers, on the screen and in the files that the platform makes.
import type { PrintHeader } from "../records/billing.ts";
import type { Clinic } from "../records/session.ts";
import { inLanguage } from "./in-language.ts";

export type ClinicIdentity = {
  name: string;
  /** The name in the other language; empty when there is none. */
  otherName: string;
  /** Stands where there is no logo. */
  letter: string;
  /** The address, or else the city. */
  place: string;
  phone: string;
  email: string;
  website: string;
};

/** "Clinic" or "centre" with the article after it, with which most Arabic names begin. */
const KIND_OF_PLACE = /^(?:عيادة|عيادات|مركز|مجمع)\s+(?:ال)?/;

/** Without a header, the names and the city that the clinic's record has. */
export function clinicIdentity(
  header: PrintHeader | undefined,
  clinic: Pick<Clinic, "name" | "nameAr" | "city" | "cityAr">,
  isAr: boolean,
): ClinicIdentity {
  const latin = header?.name || clinic.name;
  const arabic = header?.nameAr || clinic.nameAr;
  const name = inLanguage(latin, arabic, isAr);
  const other = isAr ? latin : arabic;
  const city = isAr ? header?.cityAr || clinic.cityAr : header?.city || clinic.city;
  return {
    name,
    otherName: other === name ? "" : other,
    letter: /[A-Za-z\u0600-\u06ff]/.exec(name.replace(KIND_OF_PLACE, ""))?.[0].toUpperCase() ?? "C",
    place: (isAr ? header?.addressAr : header?.addressEn) || city,
    phone: header?.phone ?? "",
    email: header?.email ?? "",
    website: header?.website ?? "",
  };
}
