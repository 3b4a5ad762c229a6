// What the clinic shares with the patient who is signed in. The lists that the patient changes here are read again and
// again: an answer counts only if nothing newer is shown, neither a later answer nor what the patient has done
// meanwhile.
import type { PatientPortalData } from "../../data/api/portal/portal-data.ts";
import { PortalApiError } from "../../data/api/portal/requests.ts";
import type { PatientQuery } from "../../data/records/messages.ts";
import type {
  PatientAlert,
  PatientHeader,
  PortalVisit,
  SharedAdvice,
  SharedAlbum,
  SharedImage,
  SharedPlan,
  SharedRegimen,
} from "../../data/records/portal.ts";
import type { Id } from "../../data/records/session.ts";
import { ApiNetworkError } from "../../data/requests/api-fetch.ts";
import { clinicNow } from "../../data/requests/clinic-clock.ts";
import { withinTime } from "../../data/requests/within-time.ts";
import { clockTime } from "../../data/tables/booking-hours.ts";
import { withItem } from "../../data/with-item.ts";
import { createStore } from "../../kit/store.ts";
import { isOld, type Known } from "../as-of/as-of.ts";
import type { ManageAnswer } from "../booking/PortalManageBookingDialog.tsx";

type Lists = { queries: PatientQuery[]; upcoming: PortalVisit[]; alertItems: PatientAlert[] };

type HomeData = Lists & {
  patientLite: PatientHeader | null;
  planLite: SharedPlan | null;
  advice: SharedAdvice[];
  regimens: SharedRegimen[];
  /** The progress series that the plan shows. */
  shownAlbum: SharedAlbum | null;
  shownAlbumImages: SharedImage[];
  galleryImages: SharedImage[];
  /** How many albums are missing because they couldn't be read. */
  failedAlbumReads: number;
};

/** What is read together. `rest` is all but the lists. */
export type HomePart = keyof Lists | "rest";
const PARTS: HomePart[] = ["rest", "queries", "upcoming", "alertItems"];

export type ShownHome = HomeData & { known: Record<HomePart, Known> };

/** Each part comes, or fails, by itself. */
export type HomeReading = Record<HomePart, Promise<Partial<HomeData>>>;

/** A reading: which of them it is, and when it began. */
type Asked = { place: number; at: number };

/** The clinic may have the question: neither its answer nor the thread has come. */
export class UnclearQuestionError extends Error {}

/** The album of the file's shared photos. The others are progress series. */
const GALLERY = "media";

const NEXT_TRY_MS = 5000;
/** After a phone has slept, a request may get no answer at all. One that comes later is still shown. */
const ANSWER_MS = 30_000;

export type HomeDataStore = ReturnType<typeof homeDataOf>;

/** `begun`: a reading that is under way, for the first time that the home is read. */
export function homeDataOf(db: PatientPortalData, patientId: Id, begun: HomeReading | null = null) {
  /** Null until everything has been read once. */
  const shown = createStore<ShownHome | null>(null);
  /** What has come until then. */
  let arrived: Partial<HomeData> & { known?: Partial<ShownHome["known"]> } = {};

  // Counts what is asked and what is changed, in this order.
  let moment = 0;
  /** When what is shown was asked for, or changed by the patient. */
  const asOf = { rest: 0, queries: 0, upcoming: 0, alertItems: 0 };
  /** Alerts that were marked as read. `told` is when the clinic had answered that. */
  let marks: { ids: ReadonlySet<Id>; readAt: string; told: number }[] = [];
  let nextTry: ReturnType<typeof setTimeout> | undefined;
  let isLeft = false;

  const ask = (): Asked => ({ place: ++moment, at: clinicNow() });

  function change(part: Partial<Lists>): void {
    const now = shown.read();
    if (now) shown.write({ ...now, ...part });
  }

  /** An answer of the clinic, unless something newer is shown. */
  function take(part: HomePart, answer: Partial<HomeData>, { place, at }: Asked): void {
    if (place < asOf[part]) return;
    asOf[part] = place;
    const before = shown.read() ?? arrived;
    const known = { ...before.known, [part]: { readAt: at, hasFailed: false } };
    const alerts = answer.alertItems && { alertItems: withMarks(answer.alertItems, place) };
    const now = { ...before, ...answer, ...alerts, known };
    if (PARTS.every((one) => known[one])) shown.write(now as ShownHome);
    else arrived = now;
  }

  /** Takes a part when it comes. */
  async function follow(part: HomePart, reading: HomeReading[HomePart], asked: Asked): Promise<void> {
    const taken = reading.then((answer) => take(part, answer, asked));
    const noAnswer = () => new ApiNetworkError("/api/portal", false, "no answer in time");
    try {
      await withinTime(taken, ANSWER_MS, noAnswer);
    } catch (error) {
      const now = shown.read();
      if (now && asked.place >= asOf[part]) {
        shown.write({ ...now, known: { ...now.known, [part]: { ...now.known[part], hasFailed: true } } });
      }
      throw error;
    }
  }

  const withMarks = (alerts: PatientAlert[], place: number): PatientAlert[] =>
    alerts.map((alert) => {
      const mark = marks.find(({ ids, told }) => place < told && ids.has(alert.id));
      return mark && !alert.readAt ? { ...alert, readAt: mark.readAt } : alert;
    });

  /** Throws when a part can't be read. That one stays as it is. */
  async function loadHome(): Promise<void> {
    const asked = ask();
    const early = begun;
    begun = null;
    const reading = early ?? readHome(db, patientId);
    const outcomes = await Promise.allSettled(PARTS.map((part) => follow(part, reading[part], asked)));
    const failed = outcomes.find((outcome) => outcome.status === "rejected");
    if (failed && early) return loadHome();
    if (failed) throw failed.reason;
  }

  async function pollChat(): Promise<void> {
    const asked = ask();
    const queries = await db.getQueries(patientId);
    const before = shown.read()?.queries;
    // The same list isn't drawn again.
    take("queries", { queries: before && isSameThread(before, queries) ? before : queries }, asked);
  }

  /**
   * Tries again until it worked: a visit on the screen that isn't the clinic's would mislead the patient. Answers whether it
   * worked at once.
   */
  async function readVisits(): Promise<boolean> {
    clearTimeout(nextTry);
    const asked = ask();
    asOf.upcoming = asked.place;
    try {
      take("upcoming", { upcoming: await db.getUpcoming(patientId) }, asked);
      return true;
    } catch {
      clearTimeout(nextTry);
      if (!isLeft && asOf.upcoming === asked.place) nextTry = setTimeout(refreshBookings, NEXT_TRY_MS);
      return false;
    }
  }

  async function refreshBookings(): Promise<void> {
    await readVisits();
    const asked = ask();
    const alertItems = await db.getNotifications(patientId).catch(() => null);
    if (alertItems) take("alertItems", { alertItems }, asked);
  }

  return {
    shown,
    loadHome,
    pollChat,
    refreshBookings,

    /**
     * Cancels or moves a visit, which shows at once. If the answer is lost, the visits tell whether it was done; it stays
     * unclear only while they can't be read either. Call `refreshBookings` too: there may be more to know.
     */
    async manageVisit(...asked: Parameters<typeof db.manageBooking>): Promise<ManageAnswer> {
      const [, id, slot] = asked;
      const time = slot && clockTime(slot.hour * 60 + (slot.minute ?? 0));
      const visits = () => shown.read()?.upcoming ?? [];
      const find = () => visits().find((visit) => visit.id === id);
      const seen = find();
      const isAsSeen = () => find()?.dateKey === seen?.dateKey && find()?.time === seen?.time;
      // The patient decides by the time that they see. The question may have been open for hours.
      const known = shown.read()?.known.upcoming;
      if (known && isOld(known)) {
        if (!(await readVisits())) return { ok: false };
        if (!isAsSeen()) return { ok: false, reason: "changed" };
      }
      const answer = await db.manageBooking(...asked);
      if (answer.ok) {
        asOf.upcoming = ++moment;
        const changed = (visit: PortalVisit) =>
          slot && time ? { ...visit, dateKey: slot.dateKey, time } : [];
        change({ upcoming: visits().flatMap((visit) => (visit.id === id ? changed(visit) : visit)) });
        return answer;
      }
      const isLimit = answer.reason === "limit";
      if (answer.reason && answer.reason !== "unclear" && !isLimit) return answer;
      if (!(await readVisits())) return answer;
      const visit = find();
      const isAsAsked = slot ? visit?.dateKey === slot.dateKey && visit.time === time : !visit;
      // After a clear refusal the visit may be gone because staff have given it another phone number.
      if (isAsAsked && answer.reason === "unclear") return { ok: true };
      // Trying again would be in vain, or the one move of the week was that of somebody else in the family.
      const isOff = !visit || visit.status === "canceled";
      if (isOff || (isLimit && !isAsSeen())) return { ok: false, reason: "changed" };
      return isLimit ? answer : { ok: false };
    },

    /** The question stands in the thread at once, without a time until the clinic has it. */
    async sendQuestion(body: string, clientRef: string): Promise<PatientQuery> {
      const others = () => (shown.read()?.queries ?? []).filter(({ id }) => id !== clientRef);
      const setThread = (queries: PatientQuery[]) => {
        asOf.queries = ++moment;
        change({ queries });
      };
      const known = new Set(others().map(({ id }) => id));
      const isIt = (one: PatientQuery) =>
        !known.has(one.id) && one.authorRole === "patient" && one.body === body;
      const mayArrive = globalThis.navigator?.onLine !== false;
      setThread([...others(), { ...UNSENT, id: clientRef, patientId, body }]);
      try {
        const stored = await db.sendQuery(patientId, body, clientRef).catch(async (error) => {
          // Perhaps only the answer was lost.
          const thread = await db.getQueries(patientId).catch(() => null);
          const arrived = thread?.find(isIt);
          if (arrived) return arrived;
          const isRefused = error instanceof PortalApiError && error.status < 500;
          throw thread || isRefused || !mayArrive ? error : new UnclearQuestionError("", { cause: error });
        });
        setThread(withItem(others(), stored));
        return stored;
      } catch (error) {
        setThread(others());
        throw error;
      } finally {
        // No reading counted meanwhile, and the clinic may have answered.
        pollChat().catch(() => {});
      }
    },

    /** They count as read at once. If the clinic didn't take that, the next answer shows them as unread again. */
    markAlertsRead(): void {
      const unread = (shown.read()?.alertItems ?? []).filter(({ readAt }) => !readAt).map(({ id }) => id);
      if (unread.length === 0) return;
      const mark = { ids: new Set(unread), readAt: new Date().toISOString(), told: Number.POSITIVE_INFINITY };
      marks = [...marks, mark];
      change({ alertItems: withMarks(shown.read()?.alertItems ?? [], moment) });
      void db.markNotificationsRead(unread).then(() => {
        mark.told = ++moment;
      });
    },

    leave(): void {
      isLeft = true;
      clearTimeout(nextTry);
    },
  };
}

const UNSENT = {
  authorRole: "patient",
  bodyAr: "",
  status: "open",
  createdAt: "",
  replyTo: null,
} satisfies Partial<PatientQuery>;

const isSameThread = (one: PatientQuery[], other: PatientQuery[]): boolean =>
  one.length === other.length &&
  one.every(({ id, status }, at) => id === other[at]?.id && status === other[at]?.status);

export const readHome = (db: PatientPortalData, patientId?: Id): HomeReading => ({
  rest: readRest(db, patientId),
  queries: db.getQueries(patientId).then((queries) => ({ queries })),
  upcoming: db.getUpcoming(patientId).then((upcoming) => ({ upcoming })),
  alertItems: db.getNotifications(patientId).then((alertItems) => ({ alertItems })),
});

async function readRest(db: PatientPortalData, patientId?: Id): Promise<Partial<HomeData>> {
  const [patientLite, albums, planLite, advice, regimens] = await Promise.all([
    db.getPatientLite(patientId),
    db.getAlbums(patientId),
    db.getPlanLite(patientId),
    db.getAdvice(patientId),
    db.getRegimens(patientId),
  ]);
  return { patientLite, planLite, advice, regimens, ...(await readPictures(db, albums)) };
}

async function readPictures(db: PatientPortalData, albums: SharedAlbum[]) {
  let failedAlbumReads = 0;
  const read = async (album: SharedAlbum) => {
    try {
      return { album, images: await db.getSharedImages(album.id) };
    } catch (error) {
      failedAlbumReads += 1;
      console.error("[portal home] album images read failed — rendering the rest", error);
      return { album, images: [] };
    }
  };
  const progress = albums.filter(({ id }) => id !== GALLERY);
  const gallery = albums.filter(({ id }) => id === GALLERY).slice(0, 1);
  const all = await Promise.all([...progress, ...gallery].map(read));
  const series = all.slice(0, progress.length);
  const shown = series.find(({ images }) => images.length > 0) ?? series[0];
  return {
    shownAlbum: shown?.album ?? null,
    shownAlbumImages: shown?.images ?? [],
    galleryImages: all[progress.length]?.images ?? [],
    failedAlbumReads,
  };
}
