// A clinic that answers when a test lets it.
import type { PatientPortalData } from "../../data/api/portal/portal-data.ts";
import type { PatientQuery } from "../../data/records/messages.ts";
import type { PatientAlert, PortalVisit, SharedImage } from "../../data/records/portal.ts";

/**
 * Tests rely on 9:30 on 2025-03-09 as the time the patient has seen; `more` comes last and so
 * replaces any of these.
 */
export const visit = (id: string, more: Partial<PortalVisit> = {}): PortalVisit => ({
  id,
  dateKey: "2025-03-09",
  time: "9:30",
  titleAr: "تنظيف",
  titleEn: "Cleaning",
  withAr: "",
  withEn: "",
  status: "booked",
  slotMinutes: 20,
  declineReason: null,
  ...more,
});

/**
 * Written by the clinic unless told otherwise, so it can't pass for a question that the patient
 * has just sent.
 */
export const message = (id: string, body = id, authorRole: "patient" | "clinician" = "clinician") =>
  ({ id, body, authorRole, bodyAr: "", status: "open", createdAt: "2025-03-08T09:00:00Z" }) as PatientQuery;

export const alert = (id: string, readAt: string | null = null): PatientAlert => ({
  id,
  kind: "note",
  body: id,
  bodyAr: "",
  createdAt: "2025-03-08T09:00:00Z",
  readAt,
});

export const image = (id: string) => ({ id }) as SharedImage;

/** What the clinic has. Reads answer what it has at that moment. */
export function clinicWith(has: {
  upcoming?: PortalVisit[];
  queries?: PatientQuery[];
  alertItems?: PatientAlert[];
  albums?: Record<string, string[] | "fails">;
}) {
  // Tests put new lists into this object later, and the methods of `db` look them up at each call.
  const clinic = { upcoming: [], queries: [], alertItems: [], albums: {}, ...has };
  /** What is asked now is answered after this. */
  let line: Promise<void> = Promise.resolve();
  /** Method names, and whether they fail. */
  const failing = new Set<string>();
  const asked: string[] = [];
  // The order matters. The value is taken when asked, so a held answer tells what the clinic had
  // then. Whether it fails is looked up only after the wait.
  const answer =
    <Value>(method: string, value: () => Value) =>
    async (): Promise<Value> => {
      asked.push(method);
      const told = value();
      await line;
      if (failing.has(method)) throw new TypeError(`${method} failed`);
      return told;
    };
  const db = {
    getPatientLite: answer("getPatientLite", () => ({
      displayNameAr: "سارة كريم",
      displayNameEn: "Sara Karim",
    })),
    getAlbums: answer("getAlbums", () =>
      Object.keys(clinic.albums).map((id) => ({ id, title: `Album ${id}`, titleAr: "" })),
    ),
    // Doesn't wait for `line` and ignores `failing`: an album fails by having "fails" in place of
    // its photos.
    getSharedImages: async (id: string) => {
      asked.push(`images of ${id}`);
      const images = clinic.albums[id as keyof typeof clinic.albums] as string[] | "fails";
      if (images === "fails") throw new TypeError("no answer");
      return images.map(image);
    },
    getUpcoming: answer("getUpcoming", () => clinic.upcoming),
    getPlanLite: answer("getPlanLite", () => null),
    getQueries: answer("getQueries", () => clinic.queries),
    getAdvice: answer("getAdvice", () => []),
    getRegimens: answer("getRegimens", () => []),
    getNotifications: answer("getNotifications", () => clinic.alertItems),
    // Tests replace these two to control the answer. `manageBooking` has no default, so a test
    // that gets as far as calling it must set it.
    markNotificationsRead: async () => 0,
    sendQuery: async () => message("none"),
  } as unknown as PatientPortalData;

  /** The answers to what `ask` asks come when `arrive` is called. */
  function slowly<Asked>(ask: () => Asked) {
    let arrive = () => {};
    line = new Promise((resolve) => {
      arrive = resolve;
    });
    // Only what `ask` requests before its first pause is held, because each method picks up `line`
    // as it is called. Resetting it right after lets later requests through.
    const slow = ask();
    line = Promise.resolve();
    return { slow, arrive };
  }
  return { clinic, db, asked, failing, slowly };
}
