// Services, posts, team, patients' opinions and cases of the public site. What one can do with a record of any kind stands
// in `content-kinds.ts`.
import { nameInAlert } from "../../../src/data/tables/alert-parts.ts";
import { readFields, readGiven } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { notFound, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { besideUnseen } from "../../core/seen-texts.ts";
import type { Stored } from "../../core/store.ts";
import { replaceFiles } from "../../core/uploads.ts";
import { changesOf, journal } from "../staff/activity.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { siteEditor } from "./content-admins.ts";
import { type ContentKind, contentKinds, journaledService, type ListTable } from "./content-kinds.ts";
import { type Content, contentColumns, contentOf } from "./content-records.ts";
import { changeGallery, type GalleryImage, galleryOf, makeImage } from "./galleries.ts";
import { joinPublicDentists } from "./public-dentists.ts";
import { noteRevision, type Standing } from "./revisions.ts";

const CONTENT = "/api/staff/site-content";
const may = siteEditor;

/**
 * Gives each kind of content the same three routes: list, create and change. Services and posts
 * get three more for their galleries, whose writes go through `revise` on the owning record, so
 * that a caption or a new picture becomes a version of the service or post.
 */
export const siteContent: Area = {
  name: "site-content",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    for (const kind of Object.values(contentKinds)) {
      const path: string = `${CONTENT}/${kind.path}`;
      staff.get(path, (call) => listOf(call, kind), { may });
      staff.create(path, {
        kind: `site ${kind.entity}`,
        may,
        make: (call) => add(call, kind),
        // `make` answers only an id, and this turns it into the record that is sent back.
        read: ({ who }, id) => itemOf(platform, who.clinicId, kind.table, id),
      });
      staff.patch(`${path}/:id`, (call) => change(call, kind), { may });
    }
    for (const kind of [contentKinds.services, contentKinds.posts]) {
      const path = `${CONTENT}/${kind.path}/:id/images` as const;
      // `galleryOf` looks only at the owner's id. Passing it through `itemOf` first is what keeps
      // the gallery of another clinic from being read.
      const read = ({ who, path: { id } }: Call<Staff, typeof path>) =>
        galleryOf(platform, itemOf(platform, who.clinicId, kind.table, id).id);
      staff.get(path, read, { may });
      staff.create(path, {
        kind: `${kind.entity} image`,
        may,
        make: (call) => revise(call, kind, call.path.id, () => makeImage(call, kind.table)),
        read: (call, id) => read(call).find((image) => image.id === id) ?? null,
      });
      staff.patch(path, (call) => revise(call, kind, call.path.id, () => changeGallery(call)), { may });
    }
  },
};

/** Refuses records of another clinic. Archived ones can still be changed. */
export function itemOf<Table extends keyof Content>(
  { store }: Platform,
  clinicId: string,
  table: Table,
  id: string,
): Content[Table] {
  // The clinic is part of the condition, so an id of another clinic and an unknown id get the same
  // answer. Callers rely on the throw and never receive an empty result.
  const item = store.get<Content[Table]>(
    `select ${contentColumns[table].join(", ")} from ${table} where id = ? and clinicId = ?`,
    id,
    clinicId,
  );
  if (!item) throw notFound();
  return item;
}

/** Opinions belong to the member of the team whom the path names. */
function memberOf({ platform, who, path }: Call<Staff, string>): { teamId?: string } {
  // Without a member in the path the result is empty, which `isOf` takes as no restriction. In
  // `add` the id found here is stored with the opinion.
  return path.teamId === undefined
    ? {}
    : { teamId: itemOf(platform, who.clinicId, "siteTeam", path.teamId).id };
}

function listOf(call: Call<Staff, string>, { table }: ContentKind): object[] {
  const all: Content[ListTable][] = contentOf(call.platform, call.who.clinicId, table);
  return all.filter(isOf(memberOf(call)));
}

/**
 * Used both to filter a list and to test a single record. Under a member's path a record of
 * another member fails, and so does one without a `teamId`.
 */
const isOf =
  ({ teamId }: { teamId?: string }) =>
  (item: Content[ListTable]): boolean =>
    !teamId || ("teamId" in item && item.teamId === teamId);

function add(call: Call<Staff, string>, kind: ContentKind): string {
  const { platform, who, body } = call;
  const { clinicId } = who;
  const id = crypto.randomUUID();
  const fields = { ...readFields(body, kind.form), ...memberOf(call) };
  // A new record is both the whole record and the change, with no earlier state to compare with.
  // The answer isn't used here, so only what `settle` writes into `fields`, or throws, has an
  // effect.
  kind.settle?.(platform, clinicId, fields as Content[ListTable], fields);
  // The highest place is sought in the whole table of the clinic, for opinions across all members.
  // With no rows it is null and the new record gets 1; after 7 it gets 8.
  const last = platform.store.get<{ place: number | null }>(
    `select max(sortOrder) as place from ${kind.table} where clinicId = ?`,
    clinicId,
  );
  // Id, clinic and place come after the fields, so that no field can replace them.
  platform.store.insert(kind.table, {
    ...(fields as Record<string, Stored>),
    id,
    clinicId,
    sortOrder: (last?.place ?? 0) + 1,
  });
  note(platform, who, kind, id, null);
  return id;
}

function change(call: Call<Staff, string>, kind: ContentKind): Content[ListTable] {
  const { platform, who, body, path, isRepeated } = call;
  const { clinicId } = who;
  const { table } = kind;
  const before = itemOf(platform, clinicId, table, path.id ?? "");
  if (!isOf(memberOf(call))(before)) throw notFound();
  // A repetition answers with the record as it stands now, even if it has changed since. Carrying
  // it out again could undo later changes, such as a renewed consent.
  if (isRepeated) return before;
  return revise(call, kind, before.id, () => {
    // The switches can be given only here: `add` reads the form alone, so publishing takes a
    // change of its own.
    const given = readGiven(body, { ...kind.form, ...kind.switches }) as Partial<typeof before>;
    // Only confirming needs the photos to have been seen. Withdrawing consent skips this check.
    if ("consentConfirmed" in given && given.consentConfirmed) refuseUnseenPhotos(body, before);
    storeItem(platform, clinicId, kind, before, besideUnseen(body, before, given));
    // Read again, because `settle` may have changed more than was asked, such as ending
    // publication along with consent.
    return itemOf(platform, clinicId, table, before.id);
  });
}

const OTHER_PHOTOS = {
  messageEn: "A colleague has changed the photos meanwhile. Look at them, then confirm the consent.",
  messageAr: "غيّر أحد زملائك الصور في هذه الأثناء. راجعها ثم أكّد الموافقة.",
};

/** A patient's consent is for the photos that whoever confirms it has seen. */
function refuseUnseenPhotos(body: Record<string, unknown>, present: Content[ListTable]): void {
  try {
    // Called only for its refusal. The nulls name the two photo fields to compare, and the answer
    // is dropped, so they are never stored.
    besideUnseen(body, present, { beforeMediaId: null, afterMediaId: null } as Partial<typeof present>);
  } catch (error) {
    // The two messages come last and replace any in the original refusal, while its code and the
    // present values stay. Other errors pass unchanged.
    throw error instanceof Refusal ? new Refusal(409, error.code, { ...error.more, ...OTHER_PHOTOS }) : error;
  }
}

/** Also used to bring back an older version. */
export function storeItem(
  platform: Platform,
  clinicId: string,
  kind: ContentKind,
  before: Content[ListTable],
  changes: Partial<Content[ListTable]>,
): void {
  const after = { ...before, ...changes } as Content[ListTable];
  // A kind without `settle` is stored as merged. The id is taken out because it selects the row
  // and isn't one of the values to write.
  const { id: _, ...settled } = kind.settle?.(platform, clinicId, after, changes, before) ?? after;
  platform.store.update(kind.table, before.id, settled as Record<string, Stored>);
  // Being named in the change is enough, even with the same value. The join comes after the update
  // because it receives only ids and no new values.
  const concernsBooking = ["nameEn", "nameAr", "published", "archived"].some((field) => field in changes);
  if (kind.table === "siteTeam" && concernsBooking) joinPublicDentists(platform, clinicId, before.id);
}

type Editor = Pick<Call<Staff>, "platform" | "who">;

/** Does the write and journals what it has changed, for the version history and for the activity log. */
export function revise<Answer>(editor: Editor, kind: ContentKind, id: string, write: () => Answer): Answer {
  const { platform, who } = editor;
  // Taken before the write, since it is what the activity log compares with. Only services are
  // journaled there, and a write that changes nothing leaves no entry.
  const before = itemOf(platform, who.clinicId, kind.table, id);
  const answer = keepVersions(editor, kind, id, write);
  if (kind.entity === "service") {
    const after = itemOf(platform, who.clinicId, "siteServices", id);
    const changes = changesOf(journaledService, before as Content["siteServices"], after);
    if (changes) {
      journal(platform, who.clinicId, who, {
        action: "service.content_change",
        entityType: "clinic_service",
        entityId: id,
        ref: nameInAlert(after.nameEn, after.nameAr),
        changes,
      });
    }
  }
  return answer;
}

/** The same for the version history alone, when the activity log tells of the write in its own way. */
export function keepVersions<Answer>(
  { platform, who }: Editor,
  kind: ContentKind,
  id: string,
  write: () => Answer,
): Answer {
  // The order matters: the standing before, then the write, then the standing after. If `write`
  // throws, neither a revision is noted nor the pictures counted anew.
  const before = standingOf(platform, kind, itemOf(platform, who.clinicId, kind.table, id));
  const answer = write();
  const after = note(platform, who, kind, id, before);
  // Pictures of older versions stay, but don't take up the clinic's room.
  replaceFiles(platform, picturesOf(before), picturesOf(after));
  return answer;
}

/** The pictures that a record shows. */
function picturesOf(standing: Standing): string[] {
  const { photoMediaId, beforeMediaId, afterMediaId, images } = standing as Partial<
    Content["siteTeam"] & Content["siteResults"] & { images: GalleryImage[] }
  >;
  // Archived pictures are left out, so archiving one of two leaves one that counts. Fields that a
  // kind doesn't have come out as undefined and are dropped below.
  const gallery = images?.filter(({ archived }) => !archived).map(({ mediaId }) => mediaId) ?? [];
  return [photoMediaId, beforeMediaId, afterMediaId, ...gallery].filter((id) => id != null);
}

/** All that an older version brings back: the record with the pictures and captions of its gallery. */
function standingOf(
  platform: Platform,
  { table }: ContentKind,
  { id, ...fields }: Content[ListTable],
): Standing {
  // Kinds without a gallery get no `images` at all, while a service or post without pictures gets
  // an empty list.
  const hasGallery = table === "siteServices" || table === "sitePosts";
  return { ...fields, ...(hasGallery && { images: galleryOf(platform, id) }) };
}

/** Answers how the record stands now. */
function note(
  platform: Platform,
  who: Staff,
  kind: ContentKind,
  id: string,
  before: Standing | null,
): Standing {
  // Reads the record anew after the write, so the revision holds what was really stored and not
  // what was asked for.
  const after = standingOf(platform, kind, itemOf(platform, who.clinicId, kind.table, id));
  const nameOf = (standing: Standing) => kind.nameOf(standing as Content[ListTable]);
  noteRevision(platform, who, { entity: kind.entity, id, before, after, nameOf });
  return after;
}
