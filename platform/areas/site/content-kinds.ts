// The kinds of content that the public site's editors write, as one table: where each lies, what may be sent for it, and
// what must hold.
import { POST_KINDS, RATINGS, type RevisionEntity } from "../../../src/data/records/site.ts";
import { LONGEST_VISIT } from "../../../src/data/tables/booking-slots.ts";
import {
  COMMENT_TEXTS,
  MAX_YEARS,
  POST_TEXTS,
  RESULT_TEXTS,
  SERVICE_TEXTS,
  TEAM_TEXTS,
} from "../../../src/data/tables/site-limits.ts";
import {
  bareName,
  filledText,
  flag,
  oneOf,
  optional,
  orNull,
  type Shape,
  trimmedText,
  wholeNumber,
} from "../../core/fields.ts";
import type { Platform } from "../../core/platform.ts";
import { badRequest, Refusal } from "../../core/refusal.ts";
import type { Content } from "./content-records.ts";
import { recordSitePicture } from "./site-media.ts";

export type ListTable = Exclude<keyof Content, "siteImages">;

export type ContentKind<Table extends ListTable = ListTable> = {
  table: Table;
  entity: RevisionEntity;
  /** Under the site's content. Opinions lie under their member of the team. */
  path: "services" | "posts" | "team" | "results" | "team/:teamId/comments";
  /** What a new record is made of. */
  form: Shape;
  /** What else a change may name. */
  switches: Shape;
  /** Refuses a record that must not be, and answers it as it is stored. `before` is missing for a new one. */
  settle?(
    platform: Platform,
    clinicId: string,
    item: Content[Table],
    changed: Partial<Content[Table]>,
    before?: Content[Table],
  ): Content[Table];
  nameOf(item: Content[Table]): { name: string; nameAr: string };
};

const texts = (limits: Record<string, number>): Shape =>
  Object.fromEntries(
    Object.entries(limits).map(([field, length]) => [field, optional(trimmedText(length), "")]),
  );

/** The id of another record, or none. */
const idOrNull = orNull(filledText(100));

/** Not higher, because the next record gets a number above the highest. */
export const order = { sortOrder: wholeNumber(0, 1_000_000_000) };
const published = { published: flag, archived: flag, ...order };

export function named<Item extends { nameEn: string; nameAr: string }>(item: Item): Item {
  const [nameEn, nameAr] = [bareName(item.nameEn), bareName(item.nameAr)];
  if (nameEn || nameAr) return { ...item, nameEn, nameAr };
  throw new Refusal(400, "bad_request", {
    detail: "name",
    messageEn: "A name is needed, in one of the languages.",
    messageAr: "الاسم مطلوب، بالعربية أو الإنجليزية.",
  });
}

/** The columns of a service that the activity log tells of, by their names there: all that its editor changes at once. */
export const journaledService = {
  name: "nameEn",
  name_ar: "nameAr",
  description: "descEn",
  description_ar: "descAr",
  mins: "mins",
  price_iqd: "priceIqd",
} as const;

const services: ContentKind<"siteServices"> = {
  table: "siteServices",
  entity: "service",
  path: "services",
  form: {
    ...texts(SERVICE_TEXTS),
    mins: optional(wholeNumber(0), 0),
    priceIqd: orNull(wholeNumber(0)),
  },
  switches: { siteVisible: flag, archived: flag, ...order },
  settle(_platform, _clinicId, service, { mins = 0 }) {
    // Patients couldn't book it.
    if (mins > LONGEST_VISIT) {
      throw new Refusal(400, "bad_request", {
        detail: "mins",
        messageEn: `A visit lasts ${LONGEST_VISIT} minutes at most.`,
        messageAr: `مدة الزيارة ${LONGEST_VISIT} دقيقة على الأكثر.`,
      });
    }
    return named(service);
  },
  nameOf: ({ nameEn: name, nameAr }) => ({ name, nameAr }),
};

const posts: ContentKind<"sitePosts"> = {
  table: "sitePosts",
  entity: "post",
  path: "posts",
  form: { kind: oneOf(...POST_KINDS), ...texts(POST_TEXTS) },
  switches: published,
  settle(_platform, _clinicId, post) {
    if (!post.titleEn && !post.titleAr) throw badRequest("title");
    return post;
  },
  nameOf: ({ titleEn: name, titleAr: nameAr }) => ({ name, nameAr }),
};

const team: ContentKind<"siteTeam"> = {
  table: "siteTeam",
  entity: "team",
  path: "team",
  form: { ...texts(TEAM_TEXTS), yearsExperience: orNull(wholeNumber(0, MAX_YEARS)) },
  switches: { ...published, photoMediaId: idOrNull },
  settle(platform, clinicId, member, { photoMediaId }) {
    if (photoMediaId) recordSitePicture(platform, clinicId, photoMediaId);
    return named(member);
  },
  nameOf: ({ nameEn: name, nameAr }) => ({ name, nameAr }),
};

const comments: ContentKind<"siteComments"> = {
  table: "siteComments",
  entity: "comment",
  path: "team/:teamId/comments",
  form: {
    ...texts(COMMENT_TEXTS),
    rating: orNull(oneOf(...RATINGS)),
    featured: optional(flag, false),
  },
  switches: published,
  nameOf: ({ authorName: name }) => ({ name, nameAr: name }),
};

type Case = Content["siteResults"];

export const photosOf = ({ beforeMediaId, afterMediaId }: Partial<Case>): string[] =>
  [beforeMediaId, afterMediaId].filter((id) => id != null);

/**
 * The patient agreed to the photos that were there. They haven't agreed to one that takes the place of another, nor to one that
 * comes to a case which visitors see already.
 */
function hasUnagreedPhoto(before: Case, after: Case): boolean {
  const [known, present] = [photosOf(before), photosOf(after)];
  const isNew = present.some((id) => !known.includes(id));
  return isNew && (before.published || known.some((id) => !present.includes(id)));
}

const results: ContentKind<"siteResults"> = {
  table: "siteResults",
  entity: "result",
  path: "results",
  form: { ...texts(RESULT_TEXTS), serviceId: idOrNull },
  switches: {
    ...published,
    consentConfirmed: flag,
    beforeMediaId: idOrNull,
    afterMediaId: idOrNull,
  },
  settle(platform, clinicId, result, changed, before) {
    const { serviceId, published } = changed;
    for (const mediaId of photosOf(changed)) recordSitePicture(platform, clinicId, mediaId);
    const isService = platform.store.get(
      "select 1 from siteServices where id = ? and clinicId = ?",
      serviceId ?? null,
      clinicId,
    );
    if (serviceId && !isService) throw badRequest("serviceId");
    const isAgreed = changed.consentConfirmed || !(before && hasUnagreedPhoto(before, result));
    if (result.consentConfirmed && isAgreed) return result;
    if (published) {
      throw new Refusal(409, "no_consent", {
        messageEn: "The patient hasn’t agreed that the photos are published.",
        messageAr: "لم يوافق المريض على نشر الصور.",
      });
    }
    // Without consent the photos leave the site.
    return { ...result, consentConfirmed: false, published: false };
  },
  nameOf: ({ titleEn: name, titleAr: nameAr }) => ({ name, nameAr }),
};

export const contentKinds = { services, posts, team, comments, results };
