// The people of the demonstration clinic, of a second clinic beside it, and the platform's operator. All are invented.
import { agree } from "../areas/staff/consent.ts";
import type { Platform } from "../core/platform.ts";
import { createAccount } from "../identity/accounts.ts";
import { drawPassword, hashPasswordAtStart } from "../identity/passwords.ts";
import { idsOf } from "./ids.ts";

const id = idsOf("0000");

/**
 * The platform's own office is listed as a clinic as well, because each seat needs a clinicId and
 * the operator has a seat like everyone else. The objects are inserted whole, so each property
 * here is a field of the stored clinic.
 */
export const clinics = {
  nakhla: {
    id: id(1),
    name: "Nakhla Dental Clinic",
    nameAr: "عيادة النخلة لطب الأسنان",
    initial: "N",
    initialAr: "ن",
    city: "Baghdad",
    cityAr: "بغداد",
    timezone: "Asia/Baghdad",
  },
  dhifaf: {
    id: id(2),
    name: "Dhifaf Dental Clinic",
    nameAr: "عيادة ضفاف لطب الأسنان",
    initial: "D",
    initialAr: "ض",
    city: "Basra",
    cityAr: "البصرة",
    timezone: "Asia/Baghdad",
  },
  platform: {
    id: id(3),
    name: "Platform Office",
    nameAr: "مكتب المنصة",
    initial: "P",
    initialAr: "م",
    city: "Baghdad",
    cityAr: "بغداد",
    timezone: "Asia/Baghdad",
  },
};

/**
 * One entry feeds two records in seedPeople: an account, with which the person signs in, and a
 * seat, which places that person in a clinic.
 */
type DemoSeat = {
  /**
   * This is the id of the seat. Stock use, the schedule and bookings name people by it, while
   * accounts and consents go by userId. Mixing them up would not be caught by the types, since
   * both are strings.
   */
  id: string;
  userId: string;
  email: string;
  /** What the start message says about the account. */
  about: string;
  clinicId: string;
  role: "clinician" | "receptionist";
  /**
   * The optional flags are left out where they do not apply, and seedPeople then stores false.
   */
  isOwner?: boolean;
  isStudioContentAdmin?: boolean;
  /**
   * Unlike the other flags, this one goes to the account and not to the seat.
   */
  isOperator?: boolean;
  /**
   * When set, the account gets the authenticator key from the settings as its totpSecret. In the
   * list below only `secure` has it.
   */
  hasSecondFactor?: boolean;
  fullName: string;
  fullNameAr: string;
  specialty: string;
  specialtyAr: string;
  avatar: string;
};

/**
 * Seats and users are numbered apart within the same kind of id: the owner has seat id(11) and
 * user id(101). The clinics above take id(1) to id(3) from the same source, so a new entry needs
 * numbers that none of them uses.
 */
export const seats = {
  owner: {
    id: id(11),
    userId: id(101),
    email: "owner@clinic.example",
    about: "owns the clinic",
    clinicId: clinics.nakhla.id,
    role: "clinician",
    isOwner: true,
    fullName: "Dr. Sarmad Al-Khafaji",
    fullNameAr: "د. سرمد الخفاجي",
    specialty: "Prosthodontics",
    specialtyAr: "تعويضات الأسنان",
    avatar: "linear-gradient(140deg, #14532d, #4d7c5f)",
  },
  dentist: {
    id: id(12),
    userId: id(102),
    email: "dentist@clinic.example",
    about: "dentist",
    clinicId: clinics.nakhla.id,
    role: "clinician",
    fullName: "Dr. Rand Al-Azzawi",
    fullNameAr: "د. رند العزاوي",
    specialty: "Orthodontics",
    specialtyAr: "تقويم الأسنان",
    avatar: "linear-gradient(140deg, #1e3a5f, #5b7fa6)",
  },
  secure: {
    id: id(13),
    userId: id(103),
    email: "secure@clinic.example",
    about: "dentist",
    clinicId: clinics.nakhla.id,
    role: "clinician",
    hasSecondFactor: true,
    fullName: "Dr. Hayder Al-Saadi",
    fullNameAr: "د. حيدر الساعدي",
    specialty: "Oral surgery",
    specialtyAr: "جراحة الفم",
    avatar: "linear-gradient(140deg, #4a2545, #8c5f85)",
  },
  reception: {
    id: id(14),
    userId: id(104),
    email: "reception@clinic.example",
    about: "receptionist",
    clinicId: clinics.nakhla.id,
    role: "receptionist",
    fullName: "Zainab Kareem",
    fullNameAr: "زينب كريم",
    specialty: "Reception",
    specialtyAr: "الاستقبال",
    avatar: "linear-gradient(140deg, #7a3b1d, #b9785a)",
  },
  secondOwner: {
    id: id(21),
    userId: id(201),
    email: "owner@second.example",
    about: "owns another clinic",
    clinicId: clinics.dhifaf.id,
    role: "clinician",
    isOwner: true,
    fullName: "Dr. Muna Al-Bayati",
    fullNameAr: "د. منى البياتي",
    specialty: "Dentistry",
    specialtyAr: "طب الأسنان",
    avatar: "linear-gradient(140deg, #134e4a, #4f8f89)",
  },
  operator: {
    id: id(31),
    userId: id(301),
    email: "operator@platform.example",
    about: "runs the platform",
    clinicId: clinics.platform.id,
    role: "clinician",
    isOwner: true,
    isStudioContentAdmin: true,
    isOperator: true,
    fullName: "Yasir Al-Janabi",
    fullNameAr: "ياسر الجنابي",
    specialty: "Platform operator",
    specialtyAr: "مشغّل المنصة",
    avatar: "linear-gradient(140deg, #27272a, #71717a)",
  },
} satisfies Record<string, DemoSeat>;

/**
 * The order of `seats` is kept here and becomes seatOrder. These are the same objects, not copies,
 * which is why seedPeople can tell the second owner apart by comparing with seats.secondOwner.
 */
export const demoSeats: DemoSeat[] = Object.values(seats);

export function seedPeople(platform: Platform): void {
  const { store } = platform;
  const { demoPassword, demoTotpKey, drawnPasswords } = platform.settings;
  // This check stands before the first insert, so a missing key stops the seeding before
  // seedPeople has stored a clinic or an account.
  if (!demoTotpKey)
    throw new Error("no authenticator key for the demonstration account with a second factor");
  // A shared password is hashed once, here, and not again for each seat. If none is set, this
  // stays falsy and firstHashOf turns to a password for each account.
  const hashOfAll = demoPassword && hashPasswordAtStart(demoPassword);
  /** Without one password for all in the settings, each account gets its own. */
  const firstHashOf = ({ userId }: DemoSeat): string => {
    // The shared password wins, and in that case drawnPasswords is left untouched.
    if (hashOfAll) return hashOfAll;
    // A test that begins anew keeps them: nobody would be shown others.
    drawnPasswords[userId] ??= drawPassword();
    // Only the drawn password is kept in the settings; its hash is made again on each call.
    return hashPasswordAtStart(drawnPasswords[userId]);
  };
  // Clinics go in before the seats that name them in clinicId.
  for (const clinic of Object.values(clinics)) store.insert("clinics", clinic);
  for (const [index, seat] of demoSeats.entries()) {
    // The account is created before the seat, which points to it through userId. The totpSecret
    // field is spread in only for a seat with a second factor, so other accounts are created
    // without the field and not with an empty one.
    createAccount(platform, {
      id: seat.userId,
      email: seat.email,
      passwordHash: firstHashOf(seat),
      operator: seat.isOperator ?? false,
      ...(seat.hasSecondFactor ? { totpSecret: demoTotpKey } : {}),
      demonstration: true,
    });
    // isContentAdmin follows from the role: the receptionist gets it and the clinicians, owners
    // included, do not. seatOrder runs over all clinics together, so the second owner gets 5
    // although hers is the first seat in her clinic, and the operator gets 6.
    store.insert("seats", {
      id: seat.id,
      clinicId: seat.clinicId,
      userId: seat.userId,
      role: seat.role,
      isOwner: seat.isOwner ?? false,
      isContentAdmin: seat.role === "receptionist",
      isStudioContentAdmin: seat.isStudioContentAdmin ?? false,
      fullName: seat.fullName,
      fullNameAr: seat.fullNameAr,
      specialty: seat.specialty,
      specialtyAr: seat.specialtyAr,
      avatar: seat.avatar,
      seatOrder: index + 1,
    });
    // The demonstration clinic has long been at work; the owner of the second one is new.
    if (seat !== seats.secondOwner) agree(platform, "staffConsents", seat.userId);
  }
}
