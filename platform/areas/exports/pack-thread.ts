// The thread on which an export is packed. It opens the store and the files a second time.
import { parentPort, workerData } from "node:worker_threads";
import { Clock } from "../../core/clock.ts";
import { Files, filesFolder } from "../../core/files.ts";
import { Store, storeFile } from "../../core/store.ts";
import { type Order, pack } from "./pack.ts";

export type PackingTask = { dataFolder: string; now: number; order: Order };

const { dataFolder, now, order } = workerData as PackingTask;
const clock = new Clock();
clock.set(now);
const store = new Store(storeFile(dataFolder));
try {
  parentPort?.postMessage(pack({ store, files: new Files(filesFolder(dataFolder)), clock }, order));
} finally {
  store.close();
}
