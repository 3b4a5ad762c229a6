// A patient's progress series, and what the staff change in it. Whatever fails is told.
import { useRef, useState } from "react";
import { isSame } from "../../../../../data/is-same.ts";
import type { ProgressImage } from "../../../../../data/records/media.ts";
import type { Id } from "../../../../../data/records/session.ts";
import { staffFailure } from "../../../../../data/requests/request-errors.ts";
import { changeInLanguage } from "../../../../../data/tables/in-language.ts";
import { moved } from "../../../../../kit/use-moved-row.ts";
import type { Lang } from "../../../../../shell/boot/language.ts";
import { useFieldEditor } from "../../../../staff-kit/sections/use-field-editor.ts";
import { useRead } from "../../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../../workspace/use-guarded-write.ts";
import { useChart } from "../../chart-context.tsx";
import { notifyMediaChanged, type ProgressSeries, seriesQuestion } from "../media-changed.ts";
import { reordered } from "../reordered.ts";
import { stageOf } from "./stage.ts";

/** The field of a photo's stage. It changes the label of the language in which it was opened. */
const fieldOf = (id: Id, lang: Lang) => `${lang}:${id}`;
const placeOf = (field: string) => ({ lang: field.slice(0, 2) as Lang, id: field.slice(3) });

export type SeriesChanges = ReturnType<typeof useSeries>;

export function useSeries(patientId: Id) {
  const { db, lang } = useStaff();
  const { patient } = useChart().records;
  const read = useRead(seriesQuestion(patientId), readSeries);
  const moving = useGuardedWrite();
  /** The order that somebody has made and that the clinic doesn't have yet. */
  const [wanted, setWanted] = useState<Id[] | null>(null);
  const newest = useRef<Id[]>([]);
  const [movedId, setMovedId] = useState<Id | null>(null);
  const { albumId = null, images = [] } = read.value ?? {};
  const shown = wanted ? reordered(images, wanted) : images;

  async function readSeries(): Promise<ProgressSeries> {
    const [album] = await db.getProgressAlbums(patientId);
    if (!album) return { albumId: null, images: [] };
    const images = await db.getProgressImages(album.id);
    return { albumId: album.id, images: images.toSorted((one, other) => one.sortOrder - other.sortOrder) };
  }

  /** Fails with `error`, unless only the answer got lost and the clinic has this order. */
  async function checkOrder(ids: Id[], error: unknown): Promise<void> {
    const { images } = await readSeries();
    if (!isSame(images, reordered(images, ids))) throw error;
  }

  const stages = useFieldEditor(
    patientId,
    patient,
    {
      textOf(field) {
        const { lang, id } = placeOf(field);
        const image = images.find((one) => one.id === id);
        return image && stageOf(image, lang);
      },
      faultOf: () => null,
      async save(field, text) {
        const { lang, id } = placeOf(field);
        const found = images.find((one) => one.id === id) ?? {};
        const changes = changeInLanguage("stageLabel", found, text.trim(), lang === "ar");
        show(id, await db.updateProgressImage(id, changes));
        return null;
      },
    },
    "progress series",
  );

  /** Fails when a colleague has taken the photo out meanwhile: `saved` is null then. */
  function show(id: Id, saved: ProgressImage | null): void {
    notifyMediaChanged(patientId, (series) => ({
      ...series,
      images: series.images.flatMap((image) => (image.id === id ? (saved ?? []) : image)),
    }));
    if (saved) return;
    stages.forget(fieldOf(id, lang));
    throw staffFailure(`/progress-images/${id}`, 404);
  }

  return {
    read,
    images: shown,
    /** The photo that was moved last. */
    movedId,
    /** The editor of the stages. */
    stages,
    stageField: (id: Id) => fieldOf(id, lang),
    /** While the last reading has failed, nobody knows whether all photos are here. */
    canMove: read.failure === undefined,

    /** Fails, like `remove`, when the clinic doesn't take it. */
    async share({ id, sharedToPatient }: ProgressImage): Promise<void> {
      show(id, await db.setImageShared(id, !sharedToPatient));
    },

    async remove({ id }: ProgressImage): Promise<void> {
      await db.removeProgressImage(id);
      stages.forget(fieldOf(id, lang));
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
          notifyMediaChanged(patientId, (series) => ({ ...series, images: reordered(series.images, sent) }));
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
