// The clinic's names, address and contacts as they stand at the head of its printed papers.
import type { PrintHeader, PrintHeaderForm } from "../../../src/data/records/billing.ts";
import { followPhone, isSamePhone } from "../../../src/data/tables/phones.ts";
import { readClinicValue, writeClinicValue } from "../../core/clinic-values.ts";
import { type Fields, optional, type Reader, readFields, trimmedText } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { logoMediaId } from "../site/brand-record.ts";
import { editor, staffRoutes } from "../staff/staff-access.ts";

const line = optional(trimmedText(300), "");
const form: Record<keyof PrintHeaderForm, Reader<string>> = {
  name: line,
  nameAr: line,
  addressEn: line,
  addressAr: line,
  phone: line,
  email: line,
  website: line,
  rxSignatureDefault: line,
  rxNextVisitDefault: line,
};

export const printHeader: Area = {
  name: "print-header",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/rx-brand", ({ who }) => printHeaderOf(platform, who.clinicId));
    staff.patch(
      "/api/staff/rx-brand",
      ({ who, body, isRepeated }) => {
        if (!isRepeated) writeClinicValue(platform, who.clinicId, "printHeader", readFields(body, form));
        return printHeaderOf(platform, who.clinicId);
      },
      { may: editor },
    );
  },
};

/** Every text is there, and empty when the clinic has not set it. */
export function printHeaderOf(platform: Platform, clinicId: string): PrintHeader {
  const place = platform.store.get<{ city: string; cityAr: string }>(
    "select city, cityAr from clinics where id = ?",
    clinicId,
  );
  const blank: Fields<typeof form> = readFields({}, form);
  return {
    ...blank,
    ...readClinicValue<Partial<PrintHeaderForm>>(platform, clinicId, "printHeader", {}),
    logoMediaId: logoMediaId(platform, clinicId) ?? "",
    city: place?.city ?? "",
    cityAr: place?.cityAr ?? "",
  };
}

/** What stands on the clinic's site and on its papers. */
type ClinicTexts = Pick<PrintHeaderForm, "name" | "nameAr" | "phone" | "email" | "addressEn" | "addressAr">;

/**
 * A text that the papers had before the clinic took the same one. `beside`: what the clinic had then. Once the clinic has removed
 * a number or an address, `own` is empty and `beside` has what was removed.
 */
type OwnTexts = Partial<Record<keyof ClinicTexts, { own: string; beside: string }>>;

/**
 * Papers with the clinic's name, phone number, e-mail or address get the new one. Those with a text of their own keep it, also
 * when the clinic takes that text and gives it back.
 */
export function renameOnPapers(
  platform: Platform,
  clinicId: string,
  before: Partial<ClinicTexts>,
  after: typeof before,
): void {
  const header = readClinicValue<Partial<PrintHeaderForm>>(platform, clinicId, "printHeader", {});
  const texts = readClinicValue<OwnTexts>(platform, clinicId, "ownNamesOfPapers", {});
  for (const field of Object.keys(after) as (keyof ClinicTexts)[]) {
    const [former, to] = [inOneLine(before[field]), inOneLine(after[field])];
    if (former === to) continue;
    const [onPapers = "", earlier] = [header[field], texts[field]];
    const from = former || (earlier?.own === "" ? earlier.beside : "");
    const isPhone = field === "phone";
    const isOnPapers = (text: string) => onPapers === text || (isPhone && isSamePhone(onPapers, text));
    // Papers without a name show the clinic's. Without a number they would show none, so they keep it until there is a new one.
    const isOnlyRemoved = !to && field !== "name" && field !== "nameAr";
    const isGivenBack = earlier?.own === from && earlier.beside === to;
    if (isOnlyRemoved) texts[field] = { own: "", beside: from };
    else if (isGivenBack) delete texts[field];
    else if (from && isOnPapers(from)) header[field] = isPhone ? followPhone(onPapers, from, to) : to;
    else if (isOnPapers(to)) texts[field] = { own: to, beside: from };
  }
  writeClinicValue(platform, clinicId, "printHeader", header);
  writeClinicValue(platform, clinicId, "ownNamesOfPapers", texts);
}

/** The site's address may have several lines. */
const inOneLine = (text = "") => text.replace(/\s*\n\s*/g, " ");
