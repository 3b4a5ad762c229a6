// Pictures that are chosen for a gallery, several at once. They are uploaded one after another, so that they stand in that
// order. What couldn't be added is kept here until somebody tries again or gives it up, also when the screen is left.
import { useState } from "react";
import type { Id } from "../../../data/records/session.ts";
import { newClientRef } from "../../../data/requests/client-ref.ts";
import { createTurns } from "../../../data/turns.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import type { Pictures } from "./use-pictures.ts";

type Chosen = { file: File; clientRef: string };

export type ChosenPictures = {
  choose: (file: File) => void;
  /** The names of the files that couldn't be added. */
  notAdded: string[];
  tryAgain: () => void;
  giveUp: () => void;
};

/** `record` puts the picture into the gallery. The reference is the same when it is tried again. */
export function useChosenPictures(
  gallery: string,
  { upload }: Pictures,
  record: (mediaId: Id, clientRef: string) => Promise<unknown>,
): ChosenPictures {
  const [inTurn] = useState(() => createTurns(1));
  const [failed, note] = useDraft<readonly Chosen[]>(`not added to ${gallery}`, []);

  async function add(chosen: Chosen): Promise<void> {
    const { file, clientRef } = chosen;
    const isAdded = await inTurn(
      () => true,
      () => upload("new", file, (mediaId) => record(mediaId, clientRef)),
    );
    if (!isAdded) note((others) => [...others, chosen]);
  }

  return {
    choose: (file) => void add({ file, clientRef: newClientRef() }),
    notAdded: failed.map(({ file }) => file.name),
    tryAgain() {
      note([]);
      for (const chosen of failed) void add(chosen);
    },
    giveUp: () => note([]),
  };
}
