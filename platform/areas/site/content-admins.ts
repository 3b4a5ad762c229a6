// Who may edit the public site. The clinic's owner always may, and decides about the others.
import type { ContentAdmin } from "../../../src/data/records/site.ts";
import { flag, readFields, text } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { notFound, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { IS_AT_WORK } from "../../identity/people.ts";
import { journal } from "../staff/activity.ts";
import { editor, owner, type Staff, staffRoutes } from "../staff/staff-access.ts";

const PATH = "/api/staff/content-admins";

/** The rule of all routes to the site's content. It says why in words: somebody may lose the right while they write. */
export function siteEditor(who: Staff): true {
  if (editor(who)) return true;
  throw new Refusal(403, "forbidden", {
    messageEn: "Not saved: you can’t edit the public site now. The clinic’s owner decides who can.",
    messageAr: "لم يُحفظ — ليست لديك صلاحية تعديل موقع العيادة الآن. مالك العيادة هو من يمنحها.",
  });
}

export const contentAdmins: Area = {
  name: "content-admins",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get(PATH, ({ who }) => ({ staff: staffOf(platform, who.clinicId) }), { may: owner });
    staff.post(PATH, switchRight, { may: owner });
  },
};

const staffOf = ({ store }: Platform, clinicId: string): ContentAdmin[] =>
  store
    .all<Omit<ContentAdmin, "isContentAdmin">>(
      `select id, fullName, fullNameAr, role, isOwner as isSuperAdmin, isContentAdmin as flagOn
       from seats where clinicId = ? and ${IS_AT_WORK} order by seatOrder`,
      clinicId,
    )
    .map((person) => ({ ...person, isContentAdmin: person.isSuperAdmin || person.flagOn }));

/** It counts from the person's next request, because each of them reads the seat. */
function switchRight({ platform, who, body, isRepeated }: Call<Staff>): { ok: true } {
  if (isRepeated) return { ok: true };
  const { staffId, on } = readFields(body, { staffId: text(), on: flag });
  const person = staffOf(platform, who.clinicId).find(({ id }) => id === staffId);
  if (!person) throw notFound();
  if (person.isSuperAdmin) throw new Refusal(409, "owner_seat");
  if (person.flagOn === on) return { ok: true };
  platform.store.update("seats", staffId, { isContentAdmin: on });
  journal(platform, who.clinicId, who, {
    action: on ? "staff.content_admin_set" : "staff.content_admin_unset",
    entityType: "staff_profile",
    entityId: staffId,
  });
  return { ok: true };
}
