// What the clinic shows on its public site and offers for booking. Visitors don't sign in.
import { LONGEST_BOOKING_NOTE } from "../../../src/data/records/bookings.ts";
import { SEXES } from "../../../src/data/records/patients.ts";
import type { ClinicBrand, SiteColleague, SlotDay } from "../../../src/data/records/portal.ts";
import { SLOT_HORIZON_DAYS } from "../../../src/data/tables/booking-slots.ts";
import { phoneKey } from "../../../src/data/tables/phones.ts";
import { clientNetwork } from "../../core/client-address.ts";
import { clinicDayAhead, clinicZone } from "../../core/clinic-time.ts";
import { filledText, oneOf, optional, orNull, readFields, text, wholeNumber } from "../../core/fields.ts";
import { refuseForeignWrite } from "../../core/origins.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { badRequest, notFound } from "../../core/refusal.ts";
import { type Call, routesFor } from "../../core/route.ts";
import { bookingRecords } from "../bookings/booking-records.ts";
import {
  bookingReceipt,
  bookOnline,
  chosenClinician,
  offeredServices,
  offeredStarts,
  offeredTeam,
  type Visitor,
  visitLength,
} from "../bookings/online-booking.ts";
import { clinicOfPatient } from "../portal/patient-access.ts";
import { siteBrandOf } from "./brand-record.ts";
import { clinicOfHost, hostOf, noteClinicHosts } from "./clinic-addresses.ts";
import { contentTables } from "./content-records.ts";
import { revisionTable } from "./revisions.ts";
import { touchIcon } from "./touch-icon.ts";

/**
 * A clinic has at most one row in `siteBrands` and may have none, so readers must cope with its
 * absence. The unique index keeps two clinics from having the same host, while SQLite allows any
 * number of rows without one.
 */
export const publicSite: Area = {
  name: "public-site",
  tables: `
    create table if not exists siteBrands (
      clinicId text primary key references clinics (id), palette text, brandGrade json,
      phone text not null default '', enDisabled boolean not null default false, host text,
      korvaleUrl text
    ) without rowid;
    create unique index if not exists clinicOfHost on siteBrands (host);
    ${contentTables}
    ${revisionTable}
  `,
  routes(app, platform) {
    noteClinicHosts(platform);
    const site = routesFor(app, platform, (request) => {
      // This runs for each route below. The patient's session comes before the host, so somebody
      // who is signed in stays with their own clinic at another clinic's address.
      const clinicId = clinicOfPatient(platform, request) ?? clinicOfHost(platform, new URL(request.url));
      // It needs the clinic found above, since each clinic's own host is allowed for that clinic
      // alone.
      refuseForeignWrite(platform.settings, request, hostOf(platform, clinicId));
      return { clinicId, network: clientNetwork(platform, request) };
    });
    site.get("/api/site/brand", ({ who }) => readBrand(platform, who.clinicId));
    site.get("/api/site/services", ({ who }) => offeredServices(platform, who.clinicId));
    site.get("/api/site/team", ({ who }): { members: SiteColleague[]; featured: SiteColleague[] } => ({
      members: offeredTeam(platform, who.clinicId),
      featured: [],
    }));
    site.get("/api/site/slots", listStarts);
    site.get("/portal/manifest.webmanifest", ({ who }) =>
      portalManifest(siteBrandOf(platform, who.clinicId)),
    );
    // The picture is made in `prepare`, before the handler, which just hands the finished answer
    // on.
    site.get("/portal/touch-icon.png", (_call, icon: Response) => icon, { prepare: touchIcon });
    // `make` gives the id of the booking, from which `read` builds the visitor's receipt within
    // the clinic of the request.
    site.create("/api/site/booking", {
      kind: "online booking",
      make: book,
      read: (call, id) => bookingReceipt(platform, call.who.clinicId, bookingRecords.made(call, id)),
    });
  },
};

function readBrand(platform: Platform, clinicId: string): ClinicBrand {
  // The left join keeps a clinic that has no row in `siteBrands`. Its brand columns are null then,
  // and the defaults below must come after the spread to replace them.
  const brand = platform.store.get<ClinicBrand>(
    `select nameAr, name as nameEn, initial as initials, palette, brandGrade, enDisabled, phone
     from clinics left join siteBrands on clinicId = id where id = ?`,
    clinicId,
  );
  if (!brand) throw notFound();
  return {
    ...brand,
    enDisabled: brand.enDisabled ?? false,
    phone: brand.phone ?? "",
    timezone: clinicZone(platform, clinicId),
  };
}

/**
 * With it, browsers install the patients' portal as an app of this clinic, beside the staff's app. Without a logo it has the
 * platform's icons.
 */
function portalManifest({ nameAr, nameEn, iconMedia }: ReturnType<typeof siteBrandOf>): Response {
  const name = nameAr || nameEn;
  // For 192, a clinic with icons gets the address of its `i192` picture, and one without gets
  // `/icons/icon-192.png`.
  const icons = ([192, 512] as const).map((size) => ({
    src: iconMedia ? `/api/site/media/${iconMedia[`i${size}`]}` : `/icons/icon-${size}.png`,
    sizes: `${size}x${size}`,
    type: "image/png",
  }));
  // As the scope too, this keeps pages outside the portal from counting as part of the installed
  // app.
  const start = "/portal";
  const manifest = {
    id: start,
    start_url: start,
    scope: start,
    name,
    short_name: name,
    display: "standalone",
    icons,
  };
  // `Response.json` would otherwise call this plain JSON. With "no-cache", browsers ask again
  // before they use a kept copy, so a new name or icon gets through.
  return Response.json(manifest, {
    headers: { "content-type": "application/manifest+json", "cache-control": "no-cache" },
  });
}

function listStarts({ platform, who, query }: Call<Visitor>): SlotDay[] {
  const { clinicId } = who;
  // Everything in a query is text, hence the conversion to numbers before the limits are checked.
  // A request that says nothing asks for today and 15 minutes. If a name is given twice, its last
  // value counts.
  const asked = readFields(Object.fromEntries(query), {
    dayOffset: optional((value) => wholeNumber(0, SLOT_HORIZON_DAYS - 1)(Number(value)), 0),
    minutes: optional((value) => visitLength(Number(value)), 15),
    team: orNull(text()),
    exclude: orNull(text()),
    service: orNull(text()),
  });
  // A booking that is being moved stays with its dentist.
  const moved = bookingRecords.find(platform, clinicId, asked.exclude);
  // A colleague who is asked for goes before the dentist of the moved booking. Null means that any
  // dentist will do, so one dentist's booking doesn't make a start taken while another is free.
  const clinicianId = asked.team
    ? chosenClinician(platform, clinicId, asked.team)
    : (moved?.assignedClinicianId ?? null);
  const key = clinicDayAhead(platform, clinicId, asked.dayOffset);
  const serviceId = asked.service ?? moved?.serviceId;
  // `excluded` keeps the moved booking from blocking its own time.
  const wish = { minutes: asked.minutes, clinicianId, serviceId, excluded: asked.exclude };
  const quarters = offeredStarts(platform, clinicId, key, wish).map(({ time, taken }) => ({
    t: time,
    taken,
  }));
  // The answer is a list of one day or of none, so callers read its first entry and must expect it
  // to be absent.
  return quarters.length > 0 ? [{ key, quarters }] : [];
}

/** Korean and Braille also have a character that looks like a blank. */
const VISIBLE = /[^\s\p{Cc}\p{Cf}\p{M}\p{DI}\u2800]/u;

/** Anybody can type anybody's number, so the booking gets no file. Staff link it when the patient arrives. */
function book(call: Call<Visitor>): string | Response {
  const visitor = readFields(call.body, {
    name: filledText(200),
    mobilePhone: text(50),
    sex: optional(oneOf(...SEXES), "female" as const),
    note: orNull(text(LONGEST_BOOKING_NOTE)),
  });
  // A name of invisible characters alone may be filled and still show nothing in the staff's list.
  // One visible character is enough.
  if (!VISIBLE.test(visitor.name)) throw badRequest("name");
  // Text without a usable number, such as "call me", has no key and is refused.
  if (!phoneKey(visitor.mobilePhone)) throw badRequest("mobilePhone");
  return bookOnline(call, { ...visitor, nameAr: "", patientId: null });
}
