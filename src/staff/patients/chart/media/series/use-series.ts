// A patient's progress series, and what the staff change in it. Whatever fails is told.
import { useRef, useState } from "react";
import { isSame } from "../../../../../data/is-same.ts";
import type { ProgressImage } from "../../../../../data/records/media.ts";
import type { Id } from "../../../../../data/records/session.ts";
import { changeInLanguage } from "../../../../../data/tables/in-language.ts";
import { moved } from "../../../../../kit/use-moved-row.ts";
import { useEdits } from "../../../../staff-kit/sections/use-edits.ts";
import { useRead } from "../../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../../workspace/use-guarded-write.ts";
import { inOrder } from "../in-order.ts";
import { notifyMediaChanged, type ProgressSeries, seriesQuestion } from "../media-changed.ts";
import { stageOf } from "./stage.ts";

const COPY = {
  en: { gone: "This photo is no longer in the series." },
  ar: { gone: "لم تعد هذه الصورة في السلسلة." },
};

/** It changes the label of the language in which it was opened. */
type StageText = { isAr: boolean; text: string };

export type SeriesChanges = ReturnType<typeof useSeries>;

export function useSeries(patientId: Id) {
  const { db, lang, isAr, showFailure } = useStaff();
  const read = useRead(seriesQuestion(patientId), readSeries);
  const edits = useEdits<StageText>("progress series");
  const moving = useGuardedWrite();
  /** The order that somebody has made and that the clinic doesn't have yet. */
  const [wanted, setWanted] = useState<Id[] | null>(null);
  const newest = useRef<Id[]>([]);
  const [movedId, setMovedId] = useState<Id | null>(null);
  const { albumId = null, images = [] } = read.value ?? {};
  const shown = wanted ? inOrder(images, wanted) : images;

  async function readSeries(): Promise<ProgressSeries> {
    const [album] = await db.getProgressAlbums(patientId);
    if (!album) return { albumId: null, images: [] };
    const images = await db.getProgressImages(album.id);
    return { albumId: album.id, images: images.toSorted((one, other) => one.sortOrder - other.sortOrder) };
  }

  /** Fails with `error`, unless only the answer got lost and the clinic has this order. */
  async function checkOrder(ids: Id[], error: unknown): Promise<void> {
    const { images } = await readSeries();
    if (!isSame(images, inOrder(images, ids))) throw error;
  }

  /** `saved` is null when a colleague has taken the photo out meanwhile. */
  function show(id: Id, saved: ProgressImage | null): void {
    if (!saved) showFailure(COPY[lang].gone);
    notifyMediaChanged(patientId, (series) => ({
      ...series,
      images: series.images.flatMap((image) => (image.id === id ? (saved ?? []) : image)),
    }));
  }

  return {
    read,
    images: shown,
    /** The photo that was moved last. */
    movedId,
    edits,
    /** While the last reading has failed, nobody knows whether all photos are here. */
    canMove: read.failure === undefined,

    editStage(image: ProgressImage): void {
      edits.start(image.id, { isAr, text: stageOf(image, lang) });
    },

    async saveStage(): Promise<void> {
      if (!edits.open) return;
      const { key, fields, from, attempts } = edits.open;
      if (fields.text === from.text && attempts.length === 0) return edits.forget(key);
      const found = images.find(({ id }) => id === key) ?? {};
      const changes = changeInLanguage("stageLabel", found, fields.text.trim(), fields.isAr);
      const isSaved = await edits.save(async () => show(key, await db.updateProgressImage(key, changes)));
      if (isSaved) edits.saved(key, fields);
      else void read.reload();
    },

    /** Fails, like `remove`, when the clinic doesn't take it. */
    async share({ id, sharedToPatient }: ProgressImage): Promise<void> {
      show(id, await db.setImageShared(id, !sharedToPatient));
    },

    async remove({ id }: ProgressImage): Promise<void> {
      await db.removeProgressImage(id);
      edits.forget(id);
      notifyMediaChanged(patientId, (series) => ({
        ...series,
        images: series.images.filter((image) => image.id !== id),
      }));
    },

    /**
     * The photo moves at once, and presses may follow quickly. The orders are sent one at a time, and the one that was
     * seen last is the last that is sent.
     */
    async move(id: Id, by: -1 | 1): Promise<void> {
      const before = shown.map((image) => image.id);
      const ids = moved(before, before.indexOf(id), by);
      if (albumId === null || ids === before) return;
      newest.current = ids;
      setWanted(ids);
      setMovedId(id);
      await moving.save(async () => {
        try {
          let sent: Id[];
          do {
            sent = newest.current;
            await db.reorderProgressImages(albumId, sent).catch((error) => checkOrder(sent, error));
          } while (sent !== newest.current);
          notifyMediaChanged(patientId, (series) => ({ ...series, images: inOrder(series.images, sent) }));
        } catch (error) {
          void read.reload();
          throw error;
        } finally {
          setWanted(null);
        }
      });
    },
  };
}
