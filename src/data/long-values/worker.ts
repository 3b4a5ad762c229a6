// Does the tasks of `long-values.ts`, one after the other. Values come and go in pieces.
import { type Cipher, openBytes, parseBytes, sealBytes } from "./json-bytes.ts";
import { joinPieces, type Piece, piecesOf } from "./pieces.ts";

/** The value to seal follows in pieces. */
export type Task = { parse: ArrayBuffer } | { open: Blob; cipher: Cipher } | { seal: Cipher };

const begin = ({ data: task }: MessageEvent<Task>) => {
  if ("parse" in task) void answer(() => parseBytes(task.parse));
  else if ("open" in task) void answer(() => openBytes(task.open, task.cipher));
  else {
    const take = joinPieces((value) => {
      self.onmessage = begin;
      void answer(async () => new Blob([await sealBytes(value, task.seal)]));
    });
    self.onmessage = ({ data }: MessageEvent<Piece>) => take(data);
  }
};

async function answer(work: () => unknown): Promise<void> {
  try {
    for (const piece of piecesOf(await work())) postMessage(piece);
  } catch (error) {
    postMessage({ error });
  }
}

self.onmessage = begin;
postMessage("ready");
