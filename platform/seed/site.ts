// The public site of the demonstration clinic: services, people, and the hours that can be booked.
import type { PrintHeaderForm } from "../../src/data/records/billing.ts";
import type { BookingHours } from "../../src/data/records/bookings.ts";
import { readClinicValue, writeClinicValue } from "../core/clinic-values.ts";
import type { ClinicWriter } from "./clinic-writer.ts";
import { idsOf } from "./ids.ts";
import { seats } from "./people.ts";

/**
 * Services take the numbers 1 to 8 and team entries 101 to 103 from this one maker, so a new entry
 * needs a number that neither group uses yet.
 */
const id = idsOf("0003");

export const siteServices = {
  checkup: {
    id: id(1),
    nameEn: "Check-up",
    nameAr: "فحص واستشارة",
    descEn: "Examination, small X-rays and a plan.",
    descAr: "فحص وأشعة صغيرة وخطة علاج.",
    mins: 30,
    priceIqd: 15_000,
  },
  cleaning: {
    id: id(2),
    nameEn: "Scaling and polishing",
    nameAr: "تنظيف وتلميع",
    descEn: "Removes tartar and stains.",
    descAr: "إزالة الكلس والتصبغات.",
    // Not a multiple of the quarters in the appointment book.
    mins: 50,
    priceIqd: 50_000,
  },
  filling: {
    id: id(3),
    nameEn: "Filling",
    nameAr: "حشوة ضوئية",
    descEn: "In the colour of your tooth.",
    descAr: "بلون السن الطبيعي.",
    mins: 45,
    priceIqd: 50_000,
  },
  rootCanal: {
    id: id(4),
    nameEn: "Root canal treatment",
    nameAr: "علاج جذور",
    descEn: "Usually in one or two visits.",
    descAr: "عادةً بجلسة أو جلستين.",
    mins: 60,
    priceIqd: 150_000,
  },
  whitening: {
    id: id(5),
    nameEn: "Whitening",
    nameAr: "تبييض الأسنان",
    descEn: "In the clinic, in one visit.",
    descAr: "داخل العيادة وبجلسة واحدة.",
    mins: 60,
    priceIqd: 175_000,
  },
  braces: {
    id: id(6),
    nameEn: "Braces consultation",
    nameAr: "استشارة تقويم",
    descEn: "Fixed braces or clear aligners.",
    descAr: "تقويم ثابت أو قوالب شفافة.",
    mins: 30,
    priceIqd: 15_000,
  },
  wisdomTooth: {
    id: id(7),
    nameEn: "Wisdom tooth",
    nameAr: "قلع سن العقل",
    descEn: "After an X-ray; tell us what medicine you take.",
    descAr: "بعد الأشعة، وأخبرنا بالأدوية التي تأخذها.",
    mins: 60,
    priceIqd: null,
  },
  implant: {
    id: id(8),
    nameEn: "Implant consultation",
    nameAr: "استشارة زراعة",
    descEn: "",
    descAr: "",
    mins: 30,
    priceIqd: 15_000,
  },
};

/**
 * All seven days point to one and the same hours object, so changing one day in place would change
 * the whole week. To make a day differ, spread the result and replace that day, as the entry for
 * secure does with Friday.
 */
const everyDay = (open: string, close: string): BookingHours["days"] => {
  const hours = { open, close };
  return { sat: hours, sun: hours, mon: hours, tue: hours, wed: hours, thu: hours, fri: hours };
};

const { checkup, cleaning, braces, wisdomTooth, implant } = siteServices;

/**
 * The keys have to be names that seats has too, because seedSite looks up both objects with the
 * same name. The service ids come from siteServices, so a changed number there carries over to
 * these lists.
 */
export const siteTeam = {
  owner: { id: id(101), serviceIds: null, availability: null },
  dentist: { id: id(102), serviceIds: [checkup.id, cleaning.id, braces.id], availability: null },
  secure: {
    id: id(103),
    serviceIds: [checkup.id, wisdomTooth.id, implant.id],
    availability: { days: { ...everyDay("15:00", "21:00"), fri: null } },
  },
};

/**
 * A clinic that has already stored a header keeps it, and this one is only the fallback. The phone
 * has the same digits as the one in the siteBrands row of seedSite, written there without spaces,
 * so change both together.
 */
export const printHeader: PrintHeaderForm = {
  name: "Nakhla Dental Clinic",
  nameAr: "عيادة النخلة لطب الأسنان",
  addressEn: "14 Ramadan Street, Mansour, Baghdad",
  addressAr: "بغداد، المنصور، شارع ١٤ رمضان",
  phone: "0700 555 0100",
  email: "hello@clinic.example",
  website: "https://clinic.example",
  rxSignatureDefault: "",
  rxNextVisitDefault: "",
};

export function seedSite({ platform, clinicId, add }: ClinicWriter): void {
  // In an older store, people may already have chosen their own.
  platform.store.run(
    "insert or ignore into siteBrands (clinicId, palette, phone) values (?, 'emerald', '07005550100')",
    clinicId,
  );
  // Each key is also the name under which the value is stored, so renaming one here would leave
  // the stored value behind and write a second one.
  const chosen = {
    bookingHours: { days: everyDay("09:00", "21:00"), slotMinutes: 30 },
    bookingMode: "request",
    printHeader,
  };
  for (const [name, value] of Object.entries(chosen)) {
    // Null stands for nothing stored. Since ?? replaces only null and undefined, a stored false, 0
    // or empty text survives and is written back as it was.
    const present = readClinicValue<unknown>(platform, clinicId, name, null);
    writeClinicValue(platform, clinicId, name, present ?? value);
  }
  // The order of the keys in siteServices becomes the order on the site: checkup gets 1, cleaning
  // 2 and implant 8. Moving an entry there renumbers the others.
  for (const [index, service] of Object.values(siteServices).entries()) {
    add("siteServices", { ...service, sortOrder: index + 1 });
  }
  for (const [index, name] of (["owner", "dentist", "secure"] as const).entries()) {
    // The seat's id is renamed to staffId because the entry in siteTeam brings an id of its own,
    // which stays the id of the row.
    const { fullName, fullNameAr, id: staffId } = seats[name];
    add("siteTeam", {
      ...siteTeam[name],
      staffId,
      nameEn: fullName,
      nameAr: fullNameAr,
      published: true,
      sortOrder: index + 1,
    });
  }
}
