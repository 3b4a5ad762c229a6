// The thread on which an archive is checked. It opens the store and the files a second time.
import { parentPort, workerData } from "node:worker_threads";
import { Files, filesFolder } from "../../core/files.ts";
import { Store, storeFile } from "../../core/store.ts";
import { type ArchiveToCheck, checkArchive } from "./check-archive.ts";

export type CheckingTask = { dataFolder: string; archive: ArchiveToCheck };

const { dataFolder, archive } = workerData as CheckingTask;
const store = new Store(storeFile(dataFolder));
try {
  parentPort?.postMessage(checkArchive({ store, files: new Files(filesFolder(dataFolder)) }, archive));
} finally {
  store.close();
}
