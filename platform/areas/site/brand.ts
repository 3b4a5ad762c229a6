// The clinic's brand: its editors read and change it, and stage changes that visitors don't see yet.
import type { BrandDraft, SiteBrand } from "../../../src/data/records/site.ts";
import { MAX_APP_GALLERY } from "../../../src/data/tables/site-limits.ts";
import {
  anyObject,
  filledText,
  keptWhole,
  listOf,
  optional,
  orNull,
  readFields,
  readGiven,
} from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import type { Call } from "../../core/route.ts";
import { besideUnseen } from "../../core/seen-texts.ts";
import { replaceFiles } from "../../core/uploads.ts";
import { renameOnPapers } from "../clinic/print-header.ts";
import { changesOf, journal } from "../staff/activity.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { brandTexts } from "./brand-form.ts";
import {
  type BrandTexts,
  brandDraftOf,
  changeBrandTexts,
  setAppIcons,
  setBrandDraft,
  setLogo,
  siteBrandOf,
} from "./brand-record.ts";
import { journaledNames, renameClinic } from "./clinic-name.ts";
import { siteEditor } from "./content-admins.ts";
import { noteRevision, type Standing } from "./revisions.ts";
import { recordLogo, recordSitePicture } from "./site-media.ts";

const CONTENT = "/api/staff/site-content";
const may = siteEditor;

export const siteBrand: Area = {
  name: "site-brand",
  // Each route passes the same may, so reading the brand or its draft takes the same right as
  // changing it.
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get(`${CONTENT}/brand`, ({ who }) => brandForEditors(platform, who.clinicId), { may });
    staff.patch(`${CONTENT}/brand`, changeBrand, { may });
    staff.get(`${CONTENT}/brand-draft`, draftOf, { may });
    staff.put(`${CONTENT}/brand-draft`, stage, { may });
    staff.delete(
      `${CONTENT}/brand-draft`,
      (call) => {
        // A repeated request must not delete a draft that was staged after the first one, so it
        // only answers how things stand. The deletion goes through reviseBrand because the staged
        // pictures then stop counting.
        if (!call.isRepeated) reviseBrand(call, () => setBrandDraft(platform, call.who.clinicId, null));
        return draftOf(call);
      },
      { may },
    );
    staff.post(`${CONTENT}/brand-publish`, publish, { may });
  },
};

type Brand = ReturnType<typeof siteBrandOf>;

function brandForEditors(platform: Platform, clinicId: string): SiteBrand {
  const brand = siteBrandOf(platform, clinicId);
  // Staged pictures need an address before they are published. One that is in both galleries gets
  // a single entry, as the ids are the keys.
  const pictures = [...brand.appGallery, ...(brandDraftOf(platform, clinicId)?.app_gallery ?? [])];
  const appGalleryUrls = Object.fromEntries(pictures.map((id) => [id, `${CONTENT}/media/${id}`]));
  return { ...brand, appGalleryUrls };
}

/** Pictures are changed alone. A form of texts that also sends back the pictures it has read leaves them as they are. */
function changeBrand({ platform, who, body }: Call<Staff>): SiteBrand {
  const { clinicId } = who;
  const texts = readGiven(body, brandTexts);
  // A single text in the body is enough for its pictures not to be read: { taglineEn, logoMediaId
  // } changes the tagline and leaves the logo.
  const given = Object.keys(texts).length > 0 ? texts : readPictures(platform, clinicId, body);
  const present = brandForEditors(platform, clinicId);
  // Runs before the write, so a conflict with what a colleague stored meanwhile refuses the change
  // before any field of the brand is written.
  const changes = besideUnseen<SiteBrand>(body, present, given);
  reviseBrand({ platform, who }, () => storeBrand(platform, clinicId, changes));
  return brandForEditors(platform, clinicId);
}

const mediaId = filledText(100);

function readPictures(
  platform: Platform,
  clinicId: string,
  body: Record<string, unknown>,
): Partial<Pick<Brand, "logoMediaId" | "heroMediaId" | "iconMedia">> {
  // Only the picture at the top of the site may be null, which takes it away. The logo needs an
  // id, and icons come as a pair.
  const given = readGiven(body, {
    logoMediaId: mediaId,
    heroMediaId: orNull(mediaId),
    iconMedia: (icons) => readFields(anyObject(icons), { i192: mediaId, i512: mediaId }),
  });
  const { logoMediaId, heroMediaId, iconMedia } = given;
  // The ids are recorded before the caller writes the brand, so an id that is refused leaves the
  // brand as it was. A null has nothing to record.
  if (logoMediaId) recordLogo(platform, clinicId, logoMediaId);
  for (const id of [heroMediaId, iconMedia?.i192, iconMedia?.i512]) {
    if (id) recordSitePicture(platform, clinicId, id);
  }
  return given;
}

/** Writes each field to where it is kept. */
function storeBrand(platform: Platform, clinicId: string, changes: Partial<Brand>): void {
  // The named fields have places of their own. What remains in texts, heroMediaId and appGallery
  // included, belongs to the clinic's value "siteBrand". A field that is undefined wasn't given
  // and stays as it is.
  const { nameEn, nameAr, city, cityAr, phone, logoMediaId, iconMedia, ...texts } = changes;
  const { store } = platform;
  // Has to be read before the first write, as the papers need the old contacts below.
  const before = siteBrandOf(platform, clinicId);
  if (nameEn !== undefined || nameAr !== undefined) {
    // Only names that were given are passed on, so changing one doesn't hand over undefined for
    // the other.
    renameClinic(platform, clinicId, {
      ...(nameEn !== undefined && { name: nameEn }),
      ...(nameAr !== undefined && { nameAr }),
    });
  }
  const place = { ...(city !== undefined && { city }), ...(cityAr !== undefined && { cityAr }) };
  if (Object.keys(place).length > 0) store.update("clinics", clinicId, place);
  if (phone !== undefined) {
    // A clinic may have no row here yet. Where it has one, only the phone is updated, and the
    // colours in the same row stay.
    store.run(
      `insert into siteBrands (clinicId, phone) values (?, ?)
       on conflict do update set phone = excluded.phone`,
      clinicId,
      phone,
    );
  }
  // The logo has to be set before the icons, because setAppIcons files them under the present
  // logo. The other way round, new icons would go to the old logo. Null is stored and means no
  // logo.
  if (logoMediaId !== undefined) setLogo(platform, clinicId, logoMediaId);
  // Null is skipped and deletes nothing: icons stay stored under their logo and show again when it
  // returns.
  if (iconMedia) setAppIcons(platform, clinicId, iconMedia);
  if (Object.keys(texts).length > 0) changeBrandTexts(platform, clinicId, texts as Partial<BrandTexts>);
  renameOnPapers(platform, clinicId, contactsOf(before), contactsOf({ ...before, ...changes }));
}

const contactsOf = ({ phone, email, addressEn, addressAr }: Brand) => ({
  phone,
  email,
  addressEn,
  addressAr,
});

/** Does the write, and keeps how the brand stands after it for the version history. */
export function keepBrandVersion({ platform, who }: Writer, write: () => void): void {
  const { clinicId } = who;
  // Standing and pictures are both read before the write and again after it, since the write may
  // change any of them. That is why callers pass it as a function and don't write beforehand.
  const before = standingOf(platform, clinicId);
  const shownBefore = picturesOf(platform, clinicId);
  write();
  // Pictures of older versions stay, but don't take up the clinic's room.
  replaceFiles(platform, shownBefore, picturesOf(platform, clinicId));
  // If only the draft has changed, before and after are equal, and no version is added.
  noteRevision(platform, who, {
    entity: "brand",
    id: clinicId,
    before,
    after: standingOf(platform, clinicId),
  });
}

type Writer = Pick<Call<Staff>, "platform" | "who">;

/** The same, and a new name of the clinic also stands in the activity log. */
export function reviseBrand({ platform, who }: Writer, write: () => void): void {
  const { clinicId } = who;
  const before = namesOf(platform, clinicId);
  // The names are read on both sides of the write, so a rename is noticed whichever way it came: a
  // form, a published draft or an older version. Without a difference nothing is journaled.
  keepBrandVersion({ platform, who }, write);
  const changes = changesOf(journaledNames, before, namesOf(platform, clinicId));
  if (changes) {
    journal(platform, clinicId, who, {
      action: "workspace.rename",
      entityType: "clinic_workspace_setup",
      entityId: clinicId,
      changes,
    });
  }
}

function namesOf(platform: Platform, clinicId: string) {
  // The brand calls it nameEn, but the log uses the clinic's own field, name.
  const { nameEn: name, nameAr } = siteBrandOf(platform, clinicId);
  return { name, nameAr };
}

/** The colours are the operator's, and stay as they are when an older version comes back. */
function standingOf(platform: Platform, clinicId: string): Standing {
  // The draft isn't part of this, so staging leaves the standing as it was.
  const { clinicId: _, palette: _palette, brandGrade: _grade, ...standing } = siteBrandOf(platform, clinicId);
  return standing;
}

function picturesOf(platform: Platform, clinicId: string): string[] {
  const { logoMediaId, heroMediaId, iconMedia, appGallery } = siteBrandOf(platform, clinicId);
  const staged = brandDraftOf(platform, clinicId)?.app_gallery ?? [];
  // Staged pictures belong here as well, so that they count from the time they are staged. Missing
  // icons give undefined and a missing logo null; the filter drops both.
  const all = [logoMediaId, heroMediaId, iconMedia?.i192, iconMedia?.i512, ...appGallery, ...staged];
  return all.filter((id) => id != null);
}

/** Puts the brand back as it stood after a revision. */
export function bringBackBrand(platform: Platform, who: Staff, standing: Standing): void {
  // Going back is itself a revision, so it can be undone like any other change. The standing has
  // no colours in it, and storeBrand leaves them alone.
  reviseBrand({ platform, who }, () => storeBrand(platform, who.clinicId, standing as Partial<Brand>));
}

const draftOf = ({ platform, who }: Call<Staff>): { draft: BrandDraft | null } => ({
  draft: brandDraftOf(platform, who.clinicId),
});

/**
 * Null stands for a gallery that is to be emptied, which differs from a draft without app_gallery.
 */
const gallery = { app_gallery: optional(listOf(mediaId, 0, MAX_APP_GALLERY), null) };

/** Other clients may stage more than the gallery. What they send is checked when it is published. */
function stage(call: Call<Staff>): { draft: BrandDraft | null } {
  const { platform, who, body, isRepeated } = call;
  if (isRepeated) return draftOf(call);
  const { clinicId } = who;
  // Keeps fields that aren't known here, so that nothing a client staged gets lost. Only
  // app_gallery is read more closely, in the next line.
  const sent = readFields(body, { draft: keptWhole(anyObject) }).draft;
  const draft = { ...sent, ...readGiven(sent, gallery) };
  // A picture that can't be recorded refuses the request before the draft is stored.
  for (const id of draft.app_gallery ?? []) recordSitePicture(platform, clinicId, id);
  const before = brandDraftOf(platform, clinicId);
  // Where nothing is staged yet, editors see the published gallery.
  const present = { draft: before, app_gallery: siteBrandOf(platform, clinicId).appGallery, ...before };
  // Called for its refusal; what it returns isn't needed. The draft is given field by field and
  // also as a whole, so a client may send seen for app_gallery or for draft.
  besideUnseen<BrandDraft>(body, present, { ...draft, draft });
  // The new draft replaces the old one and isn't merged with it: a staged hero_en that isn't sent
  // again is gone.
  reviseBrand(call, () => setBrandDraft(platform, clinicId, draft));
  return draftOf(call);
}

function publish(call: Call<Staff>): { ok: true } {
  const { platform, who } = call;
  const { clinicId } = who;
  const { draft } = draftOf(call);
  // Published before, and the answer was lost.
  if (!draft) return { ok: true };
  // Drafts use names such as hero_en, while the readers and storeBrand know heroEn.
  const staged = Object.fromEntries(Object.entries(draft).map(([name, value]) => [inCamelCase(name), value]));
  reviseBrand(call, () => {
    // The readers run before storeBrand writes anything, so a wrong text throws while the draft is
    // still staged. Unlike in changeBrand, texts and pictures are taken together. A null gallery
    // becomes an empty list, and a missing one leaves the published gallery.
    storeBrand(platform, clinicId, {
      ...readGiven(staged, brandTexts),
      ...readPictures(platform, clinicId, staged),
      ...(draft.app_gallery !== undefined && { appGallery: draft.app_gallery ?? [] }),
    });
    // Cleared within the same write, so that pictures moving from the draft to the published
    // gallery are in use both before and after it.
    setBrandDraft(platform, clinicId, null);
  });
  // Reached only when there was a draft, so a repeated request adds no second entry.
  journal(platform, clinicId, who, {
    action: "site.brand_publish",
    entityType: "site_brand",
    entityId: clinicId,
  });
  return { ok: true };
}

/**
 * Turns map_url into mapUrl. An underscore that isn't followed by a small letter from a to z
 * stays.
 */
const inCamelCase = (name: string) => name.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase());
