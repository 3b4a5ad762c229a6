// Cards on which clinicians note coming work.
import { HIGHLIGHTED } from "../../../src/data/clinic-data/note-visibility.ts";
import type { HighlightCard } from "../../../src/data/records/alerts.ts";
import { NOTE_VISIBILITIES } from "../../../src/data/records/chart.ts";
import { oneOf, readChange } from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { notFound, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { sqlList } from "../../core/store.ts";
import { liveSeats } from "../../identity/people.ts";
import { type Staff, staffRoutes } from "./staff-access.ts";

const cards = new Records<HighlightCard>("highlights", {
  id: true,
  clinicianId: true,
  patientId: true,
  title: true,
  titleAr: true,
  body: true,
  whenBucket: true,
  visibility: true,
  scheduledFor: true,
});

export const highlights: Area = {
  name: "highlights",
  tables: `
    create table if not exists highlights (
      id text primary key, clinicId text not null references clinics (id), clinicianId text not null,
      patientId text references patients (id), title text not null, titleAr text not null, body text not null,
      whenBucket text not null, visibility text not null, scheduledFor text not null, archivedAt text
    );
    create index if not exists highlightsOfPatient on highlights (patientId);
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    // People get their own cards of every visibility, and those of colleagues only where the
    // visibility is in HIGHLIGHTED. The brackets around the "or" matter: without them the
    // visibility half would no longer be tied to clinicId, and other clinics' shared cards would
    // be listed. The id settles the order of cards with the same scheduledFor.
    staff.get("/api/staff/highlights", ({ who }) =>
      cards.list(
        platform,
        `where clinicId = ? and (clinicianId = ? or visibility in ${sqlList(HIGHLIGHTED)}) and archivedAt is null
         order by scheduledFor, id`,
        who.clinicId,
        who.seatId,
      ),
    );
    staff.patch("/api/staff/highlights/:id", (call) => {
      // Comes before the body is read, so whoever may not change the card is refused whatever they
      // sent. As isDismissal stays false, the owner can't change the visibility of a departed
      // colleague's card.
      const card = ownCard(call, call.path.id);
      const shape = { visibility: oneOf(...NOTE_VISIBILITIES) };
      return cards.change(call, card.id, readChange(call, shape));
    });
    staff.post("/api/staff/highlights/:id/dismiss", (call) => {
      // The answer is the card as it was read here, before it is archived.
      const card = ownCard(call, call.path.id, true);
      cards.archive(call, card.id);
      return card;
    });
  },
};

/**
 * Only the clinician whose card it is may change it. Once they have left the clinic, the owner can dismiss what they had shared:
 * otherwise it would stay for good. Nobody else learns that there is a private one.
 */
function ownCard(call: Call<Staff>, id: string, isDismissal = false): HighlightCard {
  const { platform, who } = call;
  const card = cards.own(call, id);
  if (card.clinicianId === who.seatId) return card;
  // Must stay ahead of the 403 below, which would tell a colleague that a private card with this
  // id exists.
  if (!HIGHLIGHTED.includes(card.visibility)) throw notFound();
  // Someone whose seat was revoked is no longer among the live seats, which opens the way for the
  // owner.
  const isHere = liveSeats(platform, who.clinicId).some((seat) => seat.id === card.clinicianId);
  if (isDismissal && who.isOwner && !isHere) return card;
  throw new Refusal(403, "forbidden");
}
