// What every staff page reads first: the session and the clinic's people. People also change their profiles here.
import type { Clinic, StaffMember, StaffSession } from "../../../src/data/records/session.ts";
import { filledText, type Reader, readGiven, text, trimmedText, WrongValue } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { badRequest, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { IS_AT_WORK, peopleTables } from "../../identity/people.ts";
import { portalAddress } from "../site/clinic-addresses.ts";
import { joinPublicDentists } from "../site/public-dentists.ts";
import { changesOf, journal } from "./activity.ts";
import { changeOwnEmail, readEmailChange } from "./own-email.ts";
import { type Staff, staffRoutes } from "./staff-access.ts";

/**
 * These columns make up a StaffMember, both in the lists and in the answer to a change. A column
 * added here reaches everybody who can read the list of staff.
 */
const members = new Records<StaffMember>("seats", {
  id: true,
  fullName: true,
  fullNameAr: true,
  role: true,
  specialty: true,
  specialtyAr: true,
  avatar: true,
});

export const staff: Area = {
  name: "staff",
  tables: peopleTables,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/session", readSession);
    staff.get("/api/staff/staff", ({ who, query }) => [
      ...staffOfClinic(platform, who.clinicId),
      // Old visits and entries still name them.
      ...(query.get("includeArchived") === "1" ? formerStaffOfClinic(platform, who.clinicId) : []),
    ]);
    // What readEmailChange prepares arrives as the second argument. If there is something, the
    // call is a change of e-mail and goes to changeOwnEmail; otherwise it is a change of the
    // profile.
    staff.patch(
      "/api/staff/staff/:id",
      (call, emailChange) => {
        // Looked up before the two ways part, so that a seat the caller can't reach is refused for
        // both. It is also the state before the change, which changeProfile compares with later.
        const member = members.own(call, call.path.id);
        return emailChange ? changeOwnEmail(call, emailChange) : changeProfile(call, member);
      },
      { prepare: readEmailChange },
    );
  },
};

/**
 * The condition becomes part of the SQL text, while the clinic's id is bound as a value.
 */
export const staffOfClinic = (platform: Platform, clinicId: string): StaffMember[] =>
  members.list(platform, `where clinicId = ? and ${IS_AT_WORK} order by seatOrder`, clinicId);

/**
 * Negates the condition of staffOfClinic, so nobody is in both lists and the route can join them
 * without duplicates.
 */
export const formerStaffOfClinic = (platform: Platform, clinicId: string): StaffMember[] =>
  members.list(platform, `where clinicId = ? and not ${IS_AT_WORK} order by seatOrder`, clinicId);

/**
 * The rights come from the seat acted in. While an operator sits in somebody's seat, the answer
 * therefore shows that person, and isPlatformSuper is false.
 */
function readSession({ platform, who, url }: Call<Staff>): StaffSession {
  const clinic = platform.store.get<Clinic>(
    "select id, name, nameAr, initial, initialAr, city, cityAr, timezone from clinics where id = ?",
    who.clinicId,
  );
  const clinician = members.find(platform, who.clinicId, who.seatId);
  // The caller was already matched to a seat, so a missing row means broken data and not a wrong
  // request. Hence a plain Error instead of a Refusal.
  if (!clinic || !clinician) throw new Error(`seat ${who.seatId} without its clinic`);
  return {
    clinic,
    clinician,
    role: who.role,
    isSuperAdmin: who.isOwner,
    isContentAdmin: who.isContentAdmin,
    isStudioContentAdmin: who.isStudioContentAdmin,
    isPlatformSuper: who.isOperator,
    // In full, because the pages of an installed app stand at another address.
    siteUrl: `${url.origin}/site`,
    portalUrl: portalAddress(platform, who.clinicId, url),
  };
}

/** A CSS background of colours only. Everybody's pages use it, so it must not load anything from another site. */
const colours: Reader<string> = (value) => {
  // The length is checked first, then each character. "linear-gradient(140deg,#316cc6 0%,#2f5fa8)"
  // passes; "url(//elsewhere.example/seen)" fails at its slash. Colons and quotes fail too, so no
  // full address gets through.
  const background = text(300)(value);
  if (/[^\w\s#%.,()-]/.test(background)) throw new WrongValue();
  return background;
};

/**
 * Only these fields can be changed here. Adding role would let people choose their own.
 */
const profile = {
  fullName: filledText(200),
  fullNameAr: trimmedText(200),
  specialty: text(200),
  specialtyAr: text(200),
  avatar: colours,
};

/** People may change their own profile, and the owner everybody's. */
function changeProfile(call: Call<Staff>, before: StaffMember): StaffMember {
  const { who } = call;
  // Compares seats and not accounts, so an operator in somebody's seat counts as that person.
  if (before.id !== who.seatId && !who.isOwner) throw new Refusal(403, "forbidden");
  const given = readGiven(call.body, profile);
  // A body without fields is refused, except in a repeated call, which goes on to the change with
  // nothing given.
  if (Object.keys(given).length === 0 && !call.isRepeated) throw badRequest("a field of the profile");
  const after = members.change(call, before.id, given);
  // Compares the stored names and not the form, so sending the same name again doesn't count as
  // renaming. A new specialty or avatar doesn't either.
  const isRenamed = after.fullName !== before.fullName || after.fullNameAr !== before.fullNameAr;
  if (isRenamed) joinPublicDentists(call.platform, who.clinicId, before.id);
  journalProfile(call, before, after);
  return after;
}

/** The columns of a profile that the activity log tells of, by their names there. */
export const journaledProfile = {
  full_name: "fullName",
  full_name_ar: "fullNameAr",
  specialty: "specialty",
  specialty_ar: "specialtyAr",
} as const;

/**
 * A change of the avatar alone leaves no entry. If a name and the specialty change together, there
 * is one entry, "staff.edit", with both changes in it; "staff.specialty_change" stands only where
 * no name changed.
 */
function journalProfile({ platform, who }: Call<Staff>, before: StaffMember, after: StaffMember): void {
  const changes = changesOf(journaledProfile, before, after);
  if (!changes) return;
  journal(platform, who.clinicId, who, {
    action: changes.full_name || changes.full_name_ar ? "staff.edit" : "staff.specialty_change",
    entityType: "staff_profile",
    entityId: after.id,
    changes,
  });
}
