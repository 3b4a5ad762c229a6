// The operator gives a clinic's public site its colours, and the credit in its footer a link.
import { isSame } from "../../../src/data/is-same.ts";
import type { SiteTheme } from "../../../src/data/records/operator.ts";
import { type BrandGrade, SITE_PALETTES } from "../../../src/data/records/portal.ts";
import { isCreditLink } from "../../../src/data/tables/site-link.ts";
import { isHexColour } from "../../../src/site-theme/colours.ts";
import { validateLabParams } from "../../../src/site-theme/lab-colours.ts";
import {
  anyObject,
  oneOf,
  optional,
  orNull,
  type Reader,
  readFields,
  text,
  WrongValue,
} from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { notFound, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { noteOperatorAction } from "../../identity/operator.ts";
import { operator, type Staff, staffRoutes } from "../staff/staff-access.ts";

export const siteThemes: Area = {
  name: "site-themes",
  routes(app, platform) {
    staffRoutes(app, platform).post("/api/staff/superadmin/theme", changeTheme, { may: operator });
  },
};

/**
 * Typed as `never`, so it can stand inside an expression, as in `?? wrong()`, without widening
 * what a reader returns.
 */
const wrong = (): never => {
  throw new WrongValue();
};

const brandGrade: Reader<BrandGrade> = (value) => {
  const { seed, lab } = anyObject(value);
  if (typeof seed !== "string" || !isHexColour(seed)) return wrong();
  // Without `lab` the key is left out altogether. A `lab` for which `validateLabParams` gives null
  // or undefined refuses the whole grade; the seed isn't kept alone.
  return lab === undefined ? { seed } : { seed, lab: validateLabParams(lab) ?? wrong() };
};

const creditLink: Reader<string> = (value) => {
  const link = text()(value);
  return isCreditLink(link) ? link : wrong();
};

function changeTheme({ platform, who, body }: Call<Staff>): SiteTheme & { ok: true } {
  const { clinicId } = readFields(body, { clinicId: text(100) });
  const present = themeOf(platform, clinicId);
  const next = { ...present, ...readTheme(body) };
  // The same again, after an answer that got lost. That is one change, and once in the trail.
  if (isSame(next, present)) return { ok: true, ...next };
  // All three columns are overwritten, so `next` has to be the full theme and not just what was
  // sent. The `&&` keeps a null grade from being stored as the text "null".
  platform.store.run(
    `insert into siteBrands (clinicId, palette, brandGrade, korvaleUrl) values (?, ?, ?, ?)
     on conflict do update
       set palette = excluded.palette, brandGrade = excluded.brandGrade, korvaleUrl = excluded.korvaleUrl`,
    ...[clinicId, next.palette, next.brandGrade && JSON.stringify(next.brandGrade), next.korvaleUrl],
  );
  // The trail gets the palette and the grade without the link. If only the link differs, the
  // change is still noted, with those two as they were.
  const { korvaleUrl: _, ...after } = next;
  noteOperatorAction(platform, who.access.userId, { action: "brand_grade", clinicId, detail: { after } });
  return { ok: true, ...next };
}

/** Without a palette the clinic keeps its own, and likewise the link. Without a grade it has the palette's colours. */
function readTheme(body: Record<string, unknown>): Partial<SiteTheme> {
  try {
    const given = readFields(body, {
      palette: orNull(oneOf(...SITE_PALETTES)),
      grade: orNull(brandGrade),
      // A missing link has to stay undefined, because that is how the code below knows to keep the
      // present one. A null that comes out of the reader is stored, and so takes the link away.
      korvaleUrl: (value) => (value === undefined ? undefined : optional(creditLink, null)(value)),
    });
    // `brandGrade` is a key here even when no grade was sent, so it replaces the stored one in
    // `changeTheme`. A palette or link that wasn't given leaves no key, and the present value
    // shows through.
    return {
      brandGrade: given.grade,
      ...(given.palette && { palette: given.palette }),
      ...(given.korvaleUrl !== undefined && { korvaleUrl: given.korvaleUrl }),
    };
  } catch (error) {
    // Whichever field was refused, the answer is the same 400. Other errors go on unchanged.
    throw error instanceof Refusal ? new Refusal(400, "invalid") : error;
  }
}

function themeOf({ store }: Platform, clinicId: string): SiteTheme {
  // The left join gives a clinic without a row in `siteBrands` a theme of nulls, so no row at all
  // means that there is no such clinic.
  const theme = store.get<SiteTheme>(
    "select palette, brandGrade, korvaleUrl from clinics left join siteBrands on clinicId = id where id = ?",
    clinicId,
  );
  if (!theme) throw notFound();
  return theme;
}
