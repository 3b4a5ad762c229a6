// Reading or sealing thousands of rows takes so long that the page would not react to typing. A worker does it instead.
import { nextTask } from "../next-task.ts";
import { type Cipher, openBytes, parseBytes, sealBytes } from "./json-bytes.ts";
import { hasLongList, joinPieces, type Piece, piecesOf } from "./pieces.ts";
import type { Task } from "./worker.ts";
// part of the page's own code, so that it is there without a network
import ValueWorker from "./worker.ts?worker&inline";

export async function parseLong(bytes: ArrayBuffer): Promise<unknown> {
  const worker = await findWorker();
  if (!worker) return parseBytes(bytes);
  return runIn(worker, () => worker.postMessage({ parse: bytes } satisfies Task, [bytes]));
}

/** A long value is sealed into a `Blob`: the device stores and reads that without copying its bytes into the page. */
export async function sealValue(value: unknown, cipher: Cipher): Promise<ArrayBuffer | Blob> {
  const worker = hasLongList(value) ? await findWorker() : null;
  if (!worker) return sealBytes(value, cipher);
  const sealed = await runIn(worker, async () => {
    worker.postMessage({ seal: cipher } satisfies Task);
    for (const piece of piecesOf(value)) {
      worker.postMessage(piece);
      await nextTask();
    }
  });
  return sealed as Blob;
}

export async function openValue(sealed: ArrayBuffer | Blob, cipher: Cipher): Promise<unknown> {
  const worker = sealed instanceof Blob ? await findWorker() : null;
  if (!worker) return openBytes(sealed, cipher);
  return runIn(worker, () => worker.postMessage({ open: sealed as Blob, cipher } satisfies Task));
}

/** A worker without a task, kept for the next one because starting another takes longer than many a task. */
let idle: Worker | null = null;

/** Null where workers are missing or forbidden: the page then does the work itself. */
async function findWorker(): Promise<Worker | null> {
  if (idle) {
    const worker = idle;
    idle = null;
    return worker;
  }
  try {
    const worker = new ValueWorker();
    await new Promise((resolve, reject) => {
      worker.onmessage = resolve;
      worker.onerror = reject;
    });
    return worker;
  } catch {
    return null;
  }
}

/** `ask` sends the task. */
async function runIn(worker: Worker, ask: () => void | Promise<void>): Promise<unknown> {
  let isDone = false;
  try {
    const result = await new Promise((resolve, reject) => {
      const take = joinPieces(resolve);
      worker.onmessage = ({ data }: MessageEvent<Piece | { error: unknown }>) =>
        "error" in data ? reject(data.error) : take(data);
      worker.onerror = ({ message }) => reject(new Error(message));
      Promise.resolve(ask()).catch(reject);
    });
    isDone = true;
    return result;
  } finally {
    if (isDone && !idle) idle = worker;
    else worker.terminate();
  }
}
