// The clinic's materials and what changes them. A change shows at once and is one field in one request, so that a colleague
// can change another field meanwhile.
import { useCallback, useRef } from "react";
import type { StockItemFields } from "../../../data/api/clinic/rooms-and-stock.ts";
import { withinLimit } from "../../../data/offline/writes/answer-limit.ts";
import { inTurn } from "../../../data/offline/writes/in-turn.ts";
import type { Id } from "../../../data/records/session.ts";
import type { InventoryItem } from "../../../data/records/stock.ts";
import { changedMeanwhile } from "../../../data/seen.ts";
import { withItem } from "../../../data/with-item.ts";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { useRowChanges } from "../../workspace/reads/use-row-changes.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const COPY = {
  en: {
    notSaved: "Couldn’t save — try again",
    notArchived: "Couldn’t archive — try again",
    archived: "Archived",
    gone: "Not saved — a colleague has removed this material.",
  },
  ar: {
    notSaved: "تعذّر الحفظ — أعد المحاولة",
    notArchived: "تعذّرت الأرشفة — أعد المحاولة",
    archived: "تمت الأرشفة",
    gone: "لم يُحفظ — أزال أحد زملائك هذه المادة من القائمة.",
  },
};

export type Stock = ReturnType<typeof useStock>;

/**
 * `seen`: the values that the person knows. "changed": the clinic has another one, which the item shows now, so nothing was
 * saved, and the person has to be asked. They are told of a failure.
 */
export type SaveField = <Name extends keyof StockItemFields>(
  id: Id,
  name: Name,
  value: StockItemFields[Name],
  seen: readonly StockItemFields[Name][],
) => Promise<"saved" | "changed" | "failed">;

export function useStock() {
  const { db, lang, showToast, showFailure, closeFailure } = useStaff();
  /** What could not be saved last. */
  const failed = useRef<string>(null);
  const read = useClinicRead("listInventoryItems");
  const { rows: items, change, changing } = useRowChanges(read, () => db.listInventoryItems());

  /** Sends a change and tells people why it was taken back. */
  const send = useCallback(
    async (
      id: Id,
      what: keyof StockItemFields | "archive",
      patch: Partial<InventoryItem> | null,
      write: () => Promise<Partial<InventoryItem>>,
      refused: string,
    ): Promise<boolean> => {
      const key = `${id} ${what}`;
      if (failed.current === key) closeFailure();
      const { outcome, error } = await change(id, patch, write);
      if (outcome === "ok") return true;
      failed.current = key;
      showFailure(outcome === "absent" ? COPY[lang].gone : whyNotSaved(error, lang, refused));
      return false;
    },
    [change, lang, showFailure, closeFailure],
  );

  const save: SaveField = useCallback(
    async (id, name, value, seen) => {
      let isChanged = false;
      const write = async () => {
        try {
          const answer = db.updateInventoryItem(id, { [name]: value, seen: { [name]: [...seen] } });
          const saved = await withinLimit(answer, "the material was not saved in time");
          return { [name]: saved[name] };
        } catch (error) {
          const present = changedMeanwhile<InventoryItem>(error);
          if (!present) throw error;
          isChanged = true;
          return present;
        }
      };
      // The clinic keeps no empty texts.
      const shown = { [name]: value === "" ? null : value };
      // Of two texts for one field, the last one is what stays.
      const isAnswered = await send(
        id,
        name,
        shown,
        () => inTurn(`stock ${id} ${name}`, write),
        COPY[lang].notSaved,
      );
      return isChanged ? "changed" : isAnswered ? "saved" : "failed";
    },
    [db, lang, send],
  );

  const archive = useCallback(
    async (id: Id): Promise<void> => {
      const write = () => db.archiveInventoryItem(id).then(() => ({}));
      if (await send(id, "archive", null, write, COPY[lang].notArchived)) showToast(COPY[lang].archived);
    },
    [db, lang, send, showToast],
  );

  return {
    read,
    items,
    /** The ids of those that are being saved. */
    changing,
    save,
    archive,
    /** Shows an item as the clinic has it now, also a new one. */
    show: (item: InventoryItem) => read.change((items) => withItem(items, item)),
    /** After a decision on what was used of it. */
    showQuantity: (id: Id, quantity: number) =>
      read.change((items) => items.map((item) => (item.id === id ? { ...item, quantity } : item))),
  };
}
