// What a dentist changes in the patient's view. Nothing here waits for the network: whoever hides something must know
// whether the patient still sees it. Each item has its own turn, tick and refusal.
import { useState } from "react";
import type { Advice, Regimen } from "../../../data/records/chart.ts";
import type { PatientView, PatientViewImage } from "../../../data/records/portal.ts";
import type { Id } from "../../../data/records/session.ts";
import { statusOf } from "../../../data/requests/request-errors.ts";
import { countVisible } from "../../../data/tables/patient-view-counts.ts";
import { useIsHere } from "../../../kit/use-is-here.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { wordsOfRefusal } from "../../../workspace/form-reference.ts";
import { changeAnswersTo, keyOfRead, type Read } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { notifyMediaChanged } from "../media/media-changed.ts";
import { useViewCopy, type ViewCopy } from "./copy.ts";
import { useTicks } from "./use-ticks.ts";

/** The sections whose items can be hidden. */
export type Shelf = keyof PatientView["counts"];

export type Item<Name extends Shelf = Shelf> = PatientView["sections"][Name][number];

/** `wanted`: whether the patient should have seen the item. */
type Refusal = { words: string; wanted: boolean | undefined };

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

  /** Shows why `key` was not saved. Answers the words when the panel is closed, so that they are told elsewhere. */
  function refuse(key: string, error: unknown, wanted?: boolean): string | null {
    const words = wordsOfRefusal(error, lang) ?? reasonOf(error, copy);
    // When only the answer got lost, this shows what became of the change.
    void read.reload();
    if (!isHere.current) return words;
    setRefusals((all) => ({ ...all, [key]: { words, wanted } }));
    return null;
  }

  const forgetRefusal = (key: string) => setRefusals(({ [key]: _, ...others }) => others);

  /** `write` answers null when a colleague has removed the item meanwhile. */
  async function change(
    key: string,
    write: () => Promise<object | null>,
    { section, wanted }: { section?: Shelf; wanted?: boolean } = {},
  ): Promise<void> {
    await run(async () => {
      forgetRefusal(key);
      try {
        if ((await write()) === null) {
          showFailure(copy.gone);
          return void read.reload();
        }
        tick(key, ITEM_TICK_MS);
        if (section) tick(section, SECTION_TICK_MS);
      } catch (error) {
        const untold = refuse(key, error, wanted);
        if (untold) showFailure(untold);
      }
    }, key);
  }

  /** The advice card of the chart shows the same. */
  function showAdvice(saved: Advice): void {
    changeAnswersTo<Advice[]>(keyOfRead("getAdvice", patientId), (all) =>
      all.some(({ id }) => id === saved.id)
        ? all.map((row) => (row.id === saved.id ? { ...row, ...saved } : row))
        : [...all, saved],
    );
    const { id, title, titleAr, body, bodyAr, shareToPatient: visible } = saved;
    const shown = { id, title, titleAr, body, bodyAr, visible };
    read.change((view) =>
      withItems(view, "advice", (all) =>
        all.some((one) => one.id === id) ? all.map((one) => (one.id === id ? shown : one)) : [...all, shown],
      ),
    );
  }

  const writes: { [Name in Shelf]: (item: Item<Name>, visible: boolean) => Promise<object | null> } = {
    async advice({ id }, shareToPatient) {
      const saved = await db.patchAdvice(id, { shareToPatient });
      if (saved) showAdvice(saved);
      return saved;
    },
    async regimens({ id }, shareToPatient) {
      const saved = await db.patchRegimen(id, { shareToPatient });
      if (!saved) return null;
      changeAnswersTo<Regimen[]>(keyOfRead("getRegimens", patientId), (all) =>
        all.map((row) => (row.id === id ? { ...row, ...saved } : row)),
      );
      return saved;
    },
    gallery: ({ id, albumId }, sharedToPatient) =>
      albumId === "media" ? db.updateMedia(id, { sharedToPatient }) : db.setImageShared(id, sharedToPatient),
    reports: ({ id }, sharedToPatient) => db.updateMedia(id, { sharedToPatient }),
  };

  return {
    isBusy,
    isTicked,
    /** Nothing when the item is as it was wanted after all: then only the answer got lost. */
    refusalOf(key: string, visible?: boolean): string | null {
      const { words, wanted } = refusals[key] ?? {};
      return words === undefined || (wanted !== undefined && wanted === visible) ? null : words;
    },
    refuse,
    forgetRefusal,
    tick: (key: string) => tick(key, ITEM_TICK_MS),
    showAdvice,

    /** Shows the item to the patient, or hides it. */
    async setVisible<Name extends Shelf>(shelf: Name, item: Item<Name>, visible: boolean): Promise<void> {
      const write = async () => {
        const saved = await writes[shelf](item, visible);
        if (saved === null) return null;
        read.change((view) =>
          withItems(view, shelf, (all) => all.map((one) => (one.id === item.id ? { ...one, visible } : one))),
        );
        if (shelf === "gallery" || shelf === "reports") notifyMediaChanged(patientId);
        return saved;
      };
      await change(keyOf(shelf, item.id), write, { section: shelf, wanted: visible });
    },

    /** `album` holds all its photos in their order, also those that are hidden. */
    async move(album: PatientViewImage[], { id, albumId }: PatientViewImage, by: -1 | 1): Promise<void> {
      const ids = album.map((image) => image.id);
      const place = ids.indexOf(id);
      const neighbour = ids[place + by];
      if (neighbour === undefined) return;
      ids[place + by] = id;
      ids[place] = neighbour;
      const write = async () => {
        const done =
          albumId === "media"
            ? await db.reorderMedia(patientId, ids)
            : await db.reorderProgressImages(albumId, ids);
        read.change((view) => withItems(view, "gallery", (all) => inOrder(all, ids)));
        notifyMediaChanged(patientId);
        return done;
      };
      // One at a time in an album: the next order is made from this one.
      await run(() => change(keyOf("gallery", id), write), orderKey(albumId));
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

/** The photos named in `ids` take each other's places. */
function inOrder(images: PatientViewImage[], ids: Id[]): PatientViewImage[] {
  const named = ids.flatMap((id) => images.find((image) => image.id === id) ?? []);
  return images.map((image) => (ids.includes(image.id) && named.shift()) || image);
}

/** For refusals in which the clinic has no words for people. */
function reasonOf(error: unknown, copy: ViewCopy): string {
  const status = statusOf(error);
  if (status === null) return copy.unanswered;
  const { error: code } = ((error as Error).cause ?? {}) as { error?: unknown };
  return typeof code === "string" ? `${copy.failed} — ${code}` : `${copy.failed} (${status})`;
}
