// The marks that somebody has drawn and not saved yet. They lie among the chart's drafts, so a press on the browser's back
// button loses none. What is drawn while others are being saved isn't saved with them.
import { useState } from "react";
import { MAX_NEW_MARKS, type MarkShape, type MediaAnnotation } from "../../../../../data/records/media.ts";
import type { Id } from "../../../../../data/records/session.ts";
import { newClientRef } from "../../../../../data/requests/client-ref.ts";
import { isRetryable, statusOf } from "../../../../../data/requests/request-errors.ts";
import { useIsHere } from "../../../../../kit/use-is-here.ts";
import { useOneWrite } from "../../../../../kit/use-one-write.ts";
import { useDraft } from "../../../../workspace/drafts.tsx";
import { whyNotSaved } from "../../../../workspace/form-reference.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";

/** When the clinic doesn't take them and gives no reason. */
const REFUSED = { en: "Save failed — try again", ar: "فشل الحفظ — حاول مجدداً" };

type Unsaved = {
  shapes: readonly MarkShape[];
  /**
   * How many of them, from the first on, were sent and have no clear answer yet. Sent again with the same `clientRef`,
   * they are saved only once. They can't be undone any more, because the clinic may have them.
   */
  sent: { clientRef: string; count: number } | null;
};

const NOTHING: Unsaved = { shapes: [], sent: null };

export function useUnsavedMarks(mediaId: Id | null, onSaved: (saved: MediaAnnotation[]) => void) {
  const { db, lang, showFailure } = useStaff();
  const [{ shapes, sent }, setUnsaved] = useDraft(
    `marks ${mediaId}`,
    NOTHING,
    ({ shapes }) => shapes.length > 0,
  );
  const [failure, setFailure] = useState<string | null>(null);
  const { busy, run } = useOneWrite();
  const isHere = useIsHere();
  const sentCount = sent?.count ?? 0;

  /**
   * Sends what went out before without a clear answer, or else all that is `wanted`. Answers false when nothing was left
   * to send.
   */
  async function sendSome(id: Id, wanted: readonly MarkShape[]): Promise<boolean> {
    let batch: readonly MarkShape[] = [];
    let clientRef = "";
    setUnsaved((now) => {
      const count = now.sent?.count ?? now.shapes.filter((shape) => wanted.includes(shape)).length;
      batch = now.shapes.slice(0, count);
      clientRef = now.sent?.clientRef ?? newClientRef();
      return count > 0 ? { ...now, sent: { clientRef, count } } : now;
    });
    if (batch.length === 0) return false;
    /** The image may have been closed, opened and saved again meanwhile. */
    const settle = (isSaved: boolean) =>
      setUnsaved((now) => {
        if (now.sent?.clientRef !== clientRef) return now;
        return { shapes: isSaved ? now.shapes.slice(batch.length) : now.shapes, sent: null };
      });
    try {
      const saved = await db.addMediaAnnotations(id, batch, { clientRef });
      settle(true);
      onSaved(saved);
      return true;
    } catch (error) {
      if (!isRetryable(statusOf(error))) settle(false);
      throw error;
    }
  }

  async function save(): Promise<void> {
    if (mediaId === null) return;
    await run(async () => {
      setFailure(null);
      try {
        let isMore = true;
        while (isMore) isMore = await sendSome(mediaId, shapes);
      } catch (error) {
        const why = whyNotSaved(error, lang, REFUSED[lang]);
        if (isHere.current) setFailure(why);
        else showFailure(why);
      }
    });
  }

  return {
    shapes,
    busy,
    /** Why they weren't saved the last time. */
    failure: shapes.length > 0 ? failure : null,
    isFull: shapes.length >= MAX_NEW_MARKS,
    canUndo: shapes.length > sentCount,
    /** Some are neither saved nor on their way. */
    isAtRisk: shapes.length > (busy ? sentCount : 0),
    add: (shape: MarkShape) =>
      setUnsaved((now) =>
        now.shapes.length < MAX_NEW_MARKS ? { ...now, shapes: [...now.shapes, shape] } : now,
      ),
    undo: () =>
      setUnsaved((now) =>
        now.shapes.length > (now.sent?.count ?? 0) ? { ...now, shapes: now.shapes.slice(0, -1) } : now,
      ),
    save,
    /** Those that are on their way stay until the clinic has answered. */
    drop: () =>
      setUnsaved((now) => (busy ? { ...now, shapes: now.shapes.slice(0, now.sent?.count) } : NOTHING)),
  };
}

export type UnsavedMarks = ReturnType<typeof useUnsavedMarks>;
