// What a patient sees in the portal, for staff, together with what is hidden from the patient. It is put together from
// the portal's own answers, so that the two can't differ.
import type { PatientView, PatientViewSection } from "../../../src/data/records/portal.ts";
import { countVisible } from "../../../src/data/tables/patient-view-counts.ts";
import type { Area } from "../../core/platform.ts";
import type { Call } from "../../core/route.ts";
import { albumsFor, reportsFor } from "../media/shared-media.ts";
import { patientRecords } from "../patients/patients.ts";
import { dentist, type Staff, staffRoutes } from "../staff/staff-access.ts";
import { adviceFor, regimensFor, sharedPlan } from "./guidance.ts";
import { comingVisits } from "./visits.ts";

export const patientView: Area = {
  name: "patient-view",
  routes(app, platform) {
    staffRoutes(app, platform).get("/api/staff/patients/:id/patient-view", readView);
  },
};

type Sections = PatientView["sections"];

/**
 * An error thrown by patientRecords.own ends the request, as it runs outside `attempt`. From there
 * on, a section that can't be read costs the answer that one section.
 */
function readView(call: Call<Staff, "/api/staff/patients/:id/patient-view">): PatientView {
  const { platform, who } = call;
  const { id } = patientRecords.own(call, call.path.id);
  const partialSections: PatientViewSection[] = [];

  /** When one section can't be read, the others still can. */
  function attempt<Content>(section: PatientViewSection, read: () => Content[]): Content[] {
    // `read` has to do its work synchronously: a promise that rejects later would slip past this
    // catch.
    try {
      return read();
    } catch (error) {
      console.error(error);
      // The list comes back empty both when nothing is there and when reading failed. This entry
      // is what tells the two apart.
      partialSections.push(section);
      return [];
    }
  }

  // Building this fills `partialSections`, so it has to come before the answer below. If advice
  // and gallery throw, both are [] and `partialSections` is ["advice", "gallery"]. The plan is a
  // single object, wrapped in a list to fit `attempt`; after a failure, [0] makes it undefined.
  const sections = {
    upcoming: attempt("upcoming", () => visitsFor(call, id)),
    plan: attempt("plan", () => [sharedPlan(platform, id)])[0],
    advice: attempt("advice", () => adviceFor(platform, id).map(asStaffCallIt)),
    regimens: attempt("regimens", () => regimensFor(platform, id)),
    gallery: attempt("gallery", () => photosFor(call, id)),
    reports: attempt("reports", () => documentsFor(call, id)),
  };
  return {
    canEdit: dentist(who),
    partial: partialSections.length > 0,
    partialSections,
    counts: countVisible(sections),
    sections,
  };
}

const visitsFor = ({ platform, who }: Call<Staff>, patientId: string): Sections["upcoming"] =>
  comingVisits(platform, who.clinicId, patientId).map((visit) => {
    // Fields are picked by name here and in the readers below, so a field added to the portal's
    // records doesn't reach staff by itself.
    const { id, dateKey, time, status, kind, titleAr, titleEn: title } = visit;
    return { id, dateKey, time, status, kind, title, titleAr };
  });

const asStaffCallIt = (advice: ReturnType<typeof adviceFor>[number]): Sections["advice"][number] => {
  const { id, titleEn: title, titleAr, bodyEn: body, bodyAr, visible } = advice;
  return { id, title, titleAr, body, bodyAr, visible };
};

/**
 * Albums are flattened into one list of photos, each carrying its album's id and titles. An album
 * without images leaves no trace.
 */
const photosFor = (call: Call<Staff>, patientId: string): Sections["gallery"] =>
  albumsFor(call, patientId, "staff").flatMap((album) =>
    album.images.map(({ id, r2Url: src, visible, annotations, ...image }) => {
      const { id: albumId, title: albumTitle, titleAr: albumTitleAr } = album;
      // Photos of a progress series are known by their stage first.
      const caption = joined(image.stageLabel, image.caption);
      const captionAr = joined(image.stageLabelAr, image.captionAr);
      return { id, albumId, albumTitle, albumTitleAr, src, caption, captionAr, visible, annotations };
    }),
  );

/**
 * Empty parts drop out together with their separator: "Before" and "Upper" give "Before · Upper",
 * "" and "Upper" give "Upper", and two empty texts give "".
 */
const joined = (...texts: string[]) => texts.filter(Boolean).join(" · ");

const documentsFor = (call: Call<Staff>, patientId: string): Sections["reports"] =>
  reportsFor(call, patientId, "staff").map(({ id, type, caption, captionAr, visible }) => {
    return { id, type, caption, captionAr, visible };
  });
