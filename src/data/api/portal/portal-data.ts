// The one object through which the patients' portal reads and writes. The server knows the patient from the sign-in, so
// methods that take a patient's id do not send it.
import type { PatientQuery } from "../../records/messages.ts";
import type { Patient } from "../../records/patients.ts";
import type {
  ClinicBrand,
  OfferedService,
  PatientAlert,
  PatientHeader,
  PortalBooking,
  PortalUser,
  PortalVisit,
  SharedAdvice,
  SharedAlbum,
  SharedImage,
  SharedPlan,
  SharedRegimen,
  SlotDay,
} from "../../records/portal.ts";
import type { Id } from "../../records/session.ts";
import type { getBookingSlotsQ, manageBooking, PortalBookingDraft } from "./booking.ts";
import {
  isRateLimited,
  PortalApiError,
  portalRequest,
  portalRequestOrNull,
  readPortalPages,
} from "./requests.ts";

/** Without a reason the server refused what was typed. "full": its disk is. "broken": trying again won't help either. */
export type NotDone = { ok: false; reason?: "network" | "rate_limited" | "full" | "broken" };
export type PortalSignIn = { ok: true; user: PortalUser } | NotDone;

/** Of somebody who is not signed in. */
type VisitorBooking = Omit<PortalBookingDraft, "note" | "clientRef"> &
  Pick<Patient, "mobilePhone"> & { name: string; sex?: Patient["sex"]; note?: string; clientRef?: string };

const read =
  <Answer>(path: string) =>
  (_patientId?: Id) =>
    portalRequest<Answer>(path);

const readOrNull =
  <Answer>(path: string) =>
  (_patientId?: Id) =>
    portalRequestOrNull<Answer>(path);

const post = <Answer>(path: string, fields: object) =>
  portalRequest<Answer>(path, { method: "POST", body: JSON.stringify(fields) });

function whyNotDone(error: unknown): NotDone {
  if (isRateLimited(error)) return { ok: false, reason: "rate_limited" };
  const status = error instanceof PortalApiError ? error.status : null;
  // A server error says nothing about what was typed either.
  if (status === 507) return { ok: false, reason: "full" };
  if (status === 500) return { ok: false, reason: "broken" };
  return status !== null && status < 500 ? { ok: false } : { ok: false, reason: "network" };
}

/** Comes with the dialogs that use it, and not before the sign-in. */
const booking = () => import("./booking.ts");

export function createLivePatientPortalData() {
  return {
    getClinicBrand: read<ClinicBrand>("/api/site/brand"),
    getServices: read<OfferedService[]>("/api/site/services"),
    getBookingSlots: (dayOffset = 0) => portalRequest<SlotDay[]>(`/api/site/slots?dayOffset=${dayOffset}`),
    getBookingSlotsQ: async (...asked: Parameters<typeof getBookingSlotsQ>) =>
      (await booking()).getBookingSlotsQ(...asked),
    createBookingRequest: (request?: VisitorBooking) =>
      post<PortalBooking>("/api/site/booking", request ?? {}),
    /** No visitor can read the requests of a clinic. */
    getBookingRequests: async (): Promise<never[]> => [],

    login: (username: string, phone: string): Promise<PortalSignIn> =>
      post<PortalSignIn>("/api/portal/login", { username, phone }).catch(whyNotDone),
    /** The clinic calls the number, if it knows it. The answer never says whether it does. */
    askForUsername: (phone: string): Promise<{ ok: true } | NotDone> =>
      post<{ ok: true }>("/api/portal/forgot-username", { phone }).catch(whyNotDone),
    manageBooking: async (...asked: Parameters<typeof manageBooking>) =>
      (await booking()).manageBooking(...asked),
    /** Patients sign in with their phone number and have no password, so there is nothing to ask for. */
    requestPasswordChange: async (_newPassword: string) => ({ ok: false, reason: "failed" }) as const,
    getPasswordRequestStatus: async () => null,

    /** Null when somebody else, or nobody, is signed in. Without an id it answers whoever is. */
    async getUser(id: Id | null): Promise<PortalUser | null> {
      const user = await portalRequestOrNull<PortalUser>("/api/portal/me");
      return id === null || user?.id === id ? user : null;
    },
    getPatientLite: readOrNull<PatientHeader>("/api/portal/patient"),
    getAlbums: read<SharedAlbum[]>("/api/portal/albums"),
    getSharedImages: (albumId: Id) =>
      portalRequest<SharedImage[]>(`/api/portal/albums/${encodeURIComponent(albumId)}/images`),
    getQueries: (_patientId?: Id) => readPortalPages<PatientQuery>("/api/portal/queries"),
    /** `clientRef` belongs to the text: sent again with the same one, it is one message. */
    sendQuery: (_patientId: Id, body: string, clientRef: string) =>
      post<PatientQuery>("/api/portal/queries", { body, clientRef }),
    getUpcoming: read<PortalVisit[]>("/api/portal/upcoming"),
    getPlanLite: readOrNull<SharedPlan>("/api/portal/plan"),
    getAdvice: read<SharedAdvice[]>("/api/portal/advice"),
    getRegimens: read<SharedRegimen[]>("/api/portal/regimens"),

    getNotifications: read<PatientAlert[]>("/api/portal/notifications"),
    /** How many the server marked; 0 when it did not. */
    async markNotificationsRead(given: unknown[]): Promise<number> {
      const ids = given.filter((id) => typeof id === "string");
      if (ids.length === 0) return 0;
      try {
        const answer = await portalRequest<{ marked?: number }>("/api/portal/notifications/read", {
          method: "PATCH",
          body: JSON.stringify({ ids }),
        });
        return answer.marked ?? 0;
      } catch {
        return 0;
      }
    },
  };
}

export type PatientPortalData = ReturnType<typeof createLivePatientPortalData>;

let data: PatientPortalData | undefined;

/** The same object on every call of the page. */
export function getPatientPortalData(): PatientPortalData {
  data ??= createLivePatientPortalData();
  return data;
}
