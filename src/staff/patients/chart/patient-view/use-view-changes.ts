// What a dentist changes in the patient's view. Nothing here waits for the network: whoever hides something must know
// whether the patient still sees it. Each item has its own turn, tick and refusal.
import { useState } from "react";
import { isSame } from "../../../../data/is-same.ts";
import { getSyncSnapshot } from "../../../../data/offline/sync-status.ts";
import { drainNow } from "../../../../data/offline/writes/drain.ts";
import type { Advice, Regimen } from "../../../../data/records/chart.ts";
import type { PatientView, PatientViewImage } from "../../../../data/records/portal.ts";
import type { Id } from "../../../../data/records/session.ts";
import { staffFailure, statusOf } from "../../../../data/requests/request-errors.ts";
import { countVisible } from "../../../../data/tables/patient-view-counts.ts";
import { withItem } from "../../../../data/with-item.ts";
import { useIsHere } from "../../../../kit/use-is-here.ts";
import { moved } from "../../../../kit/use-moved-row.ts";
import { useOneWrite } from "../../../../kit/use-one-write.ts";
import { changeAnswersTo, keyOfRead, type Read, reloadAnswersTo } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { wordsOfRefusal } from "../../../workspace/words-of-refusal.ts";
import { notifyMediaChanged } from "../media/media-changed.ts";
import { reordered } from "../media/reordered.ts";
import { useViewCopy, type ViewCopy } from "./copy.ts";
import { useTicks } from "./use-ticks.ts";

/** The sections whose items can be hidden. */
export type Shelf = keyof PatientView["counts"];

export type Item<Name extends Shelf = Shelf> = PatientView["sections"][Name][number];

/** Whether the view has the change. */
type Check = (view: PatientView) => boolean;

type Refusal = { words: string; isDone: Check | undefined };

const NOT_FOUND = 404;

const ITEM_TICK_MS = 4_000;
const SECTION_TICK_MS = 8_000;

export type ViewChanges = ReturnType<typeof useViewChanges>;

export function useViewChanges(patientId: Id, read: Read<PatientView>) {
  const { db, lang, showFailure } = useStaff();
  const copy = useViewCopy();
  const { isBusy, run } = useOneWrite();
  const { isTicked, tick } = useTicks();
  const isHere = useIsHere();
  const [refusals, setRefusals] = useState<Record<string, Refusal>>({});

  /**
   * Shows at the item why it was not saved. Answers the words when they have to be told elsewhere, because the panel is
   * closed or a colleague has removed the item.
   */
  function refuse(key: string, error: unknown, isDone?: Check): string | null {
    const words = wordsOfRefusal(error, lang) ?? reasonOf(error, copy);
    // When only the answer got lost, this shows what became of the change, here and on the chart's own cards.
    reloadAnswersTo(keyOfRead("getAdvice", patientId));
    reloadAnswersTo(keyOfRead("getRegimens", patientId));
    notifyMediaChanged(patientId);
    if (!isHere.current || statusOf(error) === NOT_FOUND) return words;
    setRefusals((all) => ({ ...all, [key]: { words, isDone } }));
    return null;
  }

  const forgetRefusal = (key: string) => setRefusals(({ [key]: _, ...others }) => others);

  /** `write` answers null when there is no such item any more. */
  async function change(
    key: string,
    write: () => Promise<object | null>,
    isDone: Check,
    section?: Shelf,
  ): Promise<void> {
    await run(async () => {
      forgetRefusal(key);
      try {
        if ((await write()) === null) throw staffFailure(`/${key}`, NOT_FOUND);
        tick(key, ITEM_TICK_MS);
        if (section) tick(section, SECTION_TICK_MS);
      } catch (error) {
        const untold = refuse(key, error, isDone);
        if (untold) showFailure(untold);
      }
    }, key);
  }

  const showOnAdviceCard = (saved: Advice) =>
    changeAnswersTo<Advice[]>(keyOfRead("getAdvice", patientId), (all) => withItem(all, saved));

  const writes: { [Name in Shelf]: (item: Item<Name>, visible: boolean) => Promise<object | null> } = {
    async advice({ id }, shareToPatient) {
      const saved = await db.patchAdvice(id, { shareToPatient });
      if (saved) showOnAdviceCard(saved);
      return saved;
    },
    async regimens({ id }, shareToPatient) {
      // The medicines' card lets changes wait for the network. An older one that arrived after this one would undo it.
      if (getSyncSnapshot().queued > 0) await drainNow();
      if (getSyncSnapshot().queued > 0) throw new Error("older changes still wait on this device");
      const saved = await db.patchRegimen(id, { shareToPatient });
      if (saved) {
        changeAnswersTo<Regimen[]>(keyOfRead("getRegimens", patientId), (all) => withItem(all, saved));
      }
      return saved;
    },
    gallery: ({ id, albumId }, sharedToPatient) =>
      albumId === "media" ? db.updateMedia(id, { sharedToPatient }) : db.setImageShared(id, sharedToPatient),
    reports: ({ id }, sharedToPatient) => db.updateMedia(id, { sharedToPatient }),
  };

  return {
    isBusy,
    isTicked,
    /** Nothing when the change was made after all: then only the answer got lost. */
    refusalOf(key: string): string | null {
      const { words = null, isDone } = refusals[key] ?? {};
      return read.value && isDone?.(read.value) ? null : words;
    },
    refuse,
    forgetRefusal,
    tick: (key: string) => tick(key, ITEM_TICK_MS),

    /** Shows what the clinic has saved, here and on the chart's own card. */
    showAdvice(saved: Advice): void {
      showOnAdviceCard(saved);
      const { id, title, titleAr, body, bodyAr, shareToPatient: visible } = saved;
      const item = { id, title, titleAr, body, bodyAr, visible };
      read.change((view) => withItems(view, "advice", (all) => withItem(all, item)));
    },

    /** Shows the item to the patient, or hides it. */
    async setVisible<Name extends Shelf>(shelf: Name, item: Item<Name>, visible: boolean): Promise<void> {
      const write = async () => {
        const saved = await writes[shelf](item, visible);
        if (saved === null) return null;
        read.change((view) => withItems(view, shelf, (all) => withItem(all, { ...item, visible })));
        if (shelf === "gallery" || shelf === "reports") notifyMediaChanged(patientId);
        return saved;
      };
      const isDone: Check = ({ sections }) =>
        sections[shelf].some((one) => one.id === item.id && one.visible === visible);
      await change(keyOf(shelf, item.id), write, isDone, shelf);
    },

    /**
     * `album` holds all its photos in their order, also those that are hidden. `onMove` is called just before the photo
     * moves on the screen.
     */
    async move(
      album: PatientViewImage[],
      { id, albumId }: PatientViewImage,
      by: -1 | 1,
      onMove: () => void,
    ): Promise<void> {
      const before = album.map((image) => image.id);
      const ids = moved(before, before.indexOf(id), by);
      if (ids === before) return;
      const write = async () => {
        const done =
          albumId === "media"
            ? await db.reorderMedia(patientId, ids)
            : await db.reorderProgressImages(albumId, ids);
        onMove();
        read.change((view) => withItems(view, "gallery", (all) => reordered(all, ids)));
        notifyMediaChanged(patientId);
        return done;
      };
      const isDone: Check = ({ sections: { gallery } }) => isSame(gallery, reordered(gallery, ids));
      // One at a time in an album: the next order is made from this one.
      await run(() => change(keyOf("gallery", id), write, isDone), orderKey(albumId));
    },
    isMoving: (albumId: Id): boolean => isBusy(orderKey(albumId)),
  };
}

export const keyOf = (shelf: Shelf, id: Id): string => `${shelf}:${id}`;

const orderKey = (albumId: Id) => `order of ${albumId}`;

function withItems<Name extends Shelf>(
  view: PatientView,
  shelf: Name,
  update: (items: Item<Name>[]) => Item<Name>[],
): PatientView {
  const sections = { ...view.sections, [shelf]: update(view.sections[shelf] as Item<Name>[]) };
  return { ...view, sections, counts: countVisible(sections) };
}

/** For refusals in which the clinic has no words for people. */
function reasonOf(error: unknown, copy: ViewCopy): string {
  const status = statusOf(error);
  if (status === null) return copy.unanswered;
  if (status === NOT_FOUND) return copy.gone;
  const { error: code } = ((error as Error).cause ?? {}) as { error?: unknown };
  return typeof code === "string" ? `${copy.failed} — ${code}` : `${copy.failed} (${status})`;
}
