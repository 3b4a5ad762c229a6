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
import { clinicNow } from "../../data/requests/clinic-clock.ts";
import { clockTime } from "../../data/tables/booking-hours.ts";
import { withItem } from "../../data/with-item.ts";
import { createStore } from "../../kit/store.ts";

type Lists = { queries: PatientQuery[]; upcoming: PortalVisit[]; alertItems: PatientAlert[] };

export type HomeData = Lists & {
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

/** When the clinic was asked for what is shown, in milliseconds by its clock. `home` is all but the lists. */
export type ReadTimes = Record<keyof Lists | "home", number>;
export type ShownHome = HomeData & { readAt: ReadTimes };

/** A reading: which of them it is, and when it began. */
type Asked = { place: number; at: number };

/** The clinic may have the question: neither its answer nor the thread has come. */
export class UnclearQuestionError extends Error {}

/** The album of the file's shared photos. The others are progress series. */
const GALLERY = "media";

const NEXT_TRY_MS = 5000;

export type HomeDataStore = ReturnType<typeof homeDataOf>;

/** `begun`: a reading that is under way, for the first time that the home is read. */
export function homeDataOf(db: PatientPortalData, patientId: Id, begun: Promise<HomeData> | null = null) {
  /** Null until everything has been read once. */
  const shown = createStore<ShownHome | null>(null);

  // Counts what is asked and what is changed, in this order.
  let moment = 0;
  /** When what is shown was asked for, or changed by the patient. */
  const asOf = { home: 0, queries: 0, upcoming: 0, alertItems: 0 };
  /** Alerts that were marked as read. `told` is when the clinic had answered that. */
  let marks: { ids: ReadonlySet<Id>; readAt: string; told: number }[] = [];
  let nextTry: ReturnType<typeof setTimeout> | undefined;
  let isLeft = false;

  const ask = (): Asked => ({ place: ++moment, at: clinicNow() });

  function isNewest(part: keyof typeof asOf, { place }: Asked): boolean {
    if (place < asOf[part]) return false;
    asOf[part] = place;
    return true;
  }

  function change(part: Partial<Lists>): void {
    const now = shown.read();
    if (now) shown.write({ ...now, ...part });
  }

  /** An answer of the clinic, unless something newer is shown. */
  function take<Part extends keyof Lists>(part: Part, answer: Lists[Part], asked: Asked): void {
    const now = shown.read();
    if (!now || !isNewest(part, asked)) return;
    shown.write({ ...now, [part]: answer, readAt: { ...now.readAt, [part]: asked.at } });
  }

  const withMarks = (alerts: PatientAlert[], place: number): PatientAlert[] =>
    alerts.map((alert) => {
      const mark = marks.find(({ ids, told }) => place < told && ids.has(alert.id));
      return mark && !alert.readAt ? { ...alert, readAt: mark.readAt } : alert;
    });

  /** Throws when one of the reads fails. Then everything stays as it is. */
  async function loadHome(): Promise<void> {
    const asked = ask();
    const { place, at } = asked;
    const read = () => readHome(db, patientId);
    const reading = begun?.catch(read) ?? read();
    begun = null;
    const answer = await reading;
    if (!isNewest("home", asked)) return;
    const readAt = { home: at, queries: at, upcoming: at, alertItems: at };
    const { queries, upcoming, alertItems, readAt: readBefore } = shown.read() ?? { ...answer, readAt };
    shown.write({ ...answer, queries, upcoming, alertItems, readAt: { ...readBefore, home: at } });
    take("queries", answer.queries, asked);
    take("upcoming", answer.upcoming, asked);
    take("alertItems", withMarks(answer.alertItems, place), asked);
  }

  async function pollChat(): Promise<void> {
    const asked = ask();
    const queries = await db.getQueries(patientId);
    const before = shown.read()?.queries;
    // The same list isn't drawn again.
    take("queries", before && isSameThread(before, queries) ? before : queries, asked);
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
      take("upcoming", await db.getUpcoming(patientId), asked);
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
    const alerts = await db.getNotifications(patientId).catch(() => null);
    if (alerts) take("alertItems", withMarks(alerts, asked.place), asked);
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
    async manageVisit(...asked: Parameters<typeof db.manageBooking>): ReturnType<typeof db.manageBooking> {
      const [, id, slot] = asked;
      const time = slot && clockTime(slot.hour * 60 + (slot.minute ?? 0));
      const answer = await db.manageBooking(...asked);
      const visits = () => shown.read()?.upcoming ?? [];
      if (answer.ok) {
        asOf.upcoming = ++moment;
        const changed = (visit: PortalVisit) =>
          slot && time ? { ...visit, dateKey: slot.dateKey, time } : [];
        change({ upcoming: visits().flatMap((visit) => (visit.id === id ? changed(visit) : visit)) });
      }
      if (answer.ok || (answer.reason && answer.reason !== "unclear")) return answer;
      if (!(await readVisits())) return answer;
      const visit = visits().find((one) => one.id === id);
      const isDone = slot ? visit?.dateKey === slot.dateKey && visit.time === time : !visit;
      return { ok: isDone };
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

export async function readHome(db: PatientPortalData, patientId?: Id): Promise<HomeData> {
  const [patientLite, albums, upcoming, planLite, queries, advice, regimens, alertItems] = await Promise.all([
    db.getPatientLite(patientId),
    db.getAlbums(patientId),
    db.getUpcoming(patientId),
    db.getPlanLite(patientId),
    db.getQueries(patientId),
    db.getAdvice(patientId),
    db.getRegimens(patientId),
    db.getNotifications(patientId),
  ]);
  const pictures = await readPictures(db, albums);
  return { patientLite, upcoming, planLite, queries, advice, regimens, alertItems, ...pictures };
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
