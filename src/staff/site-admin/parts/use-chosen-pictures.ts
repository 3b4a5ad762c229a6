// Pictures that are chosen for a gallery, several at once. They are uploaded one after another, so that they stand in that
// order. What couldn't be added is kept here until somebody tries again or gives it up, also when the screen is left.
import { useState } from "react";
import type { Id } from "../../../data/records/session.ts";
import { newClientRef } from "../../../data/requests/client-ref.ts";
import { createTurns } from "../../../data/turns.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { whileSignedIn } from "../../workspace/while-signed-in.ts";
import type { Pictures } from "./use-pictures.ts";

type Chosen = { file: File; clientRef: string; hasFailed?: boolean };

export type ChosenPictures = {
  choose: (file: File) => void;
  /** Also when the screen was left meanwhile. */
  isUploading: boolean;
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
  /** Those that aren't in the gallery yet. */
  const [chosen, note] = useDraft<readonly Chosen[]>(`chosen for ${gallery}`, []);
  const failed = chosen.filter(({ hasFailed }) => hasFailed);

  async function add({ file, clientRef }: Chosen): Promise<void> {
    const others = (all: readonly Chosen[]) => all.filter((one) => one.clientRef !== clientRef);
    note((all) => [...others(all), { file, clientRef }]);
    const isAdded = await whileSignedIn(
      inTurn(
        () => true,
        () => upload("new", file, (mediaId) => record(mediaId, clientRef)),
      ),
    );
    note((all) => (isAdded ? others(all) : [...others(all), { file, clientRef, hasFailed: true }]));
  }

  return {
    choose: (file) => void add({ file, clientRef: newClientRef() }),
    isUploading: chosen.length > failed.length,
    notAdded: failed.map(({ file }) => file.name),
    tryAgain() {
      for (const one of failed) void add(one);
    },
    giveUp: () => note((all) => all.filter(({ hasFailed }) => !hasFailed)),
  };
}
