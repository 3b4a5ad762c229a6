// Notes outside the databases which of them hold unsent writes, for the times when a database can't be opened.
import { deviceStorage } from "../../device-storage.ts";

const KEY = "tvr.offline.unsent";

export const mayHoldUnsent = (database: string): boolean => readNames().includes(database);

/** To be called within the transaction that changes the queue, so that another tab's change can't come in between. */
export function noteUnsent(database: string, isHolding: boolean): void {
  const names = readNames();
  if (names.includes(database) === isHolding) return;
  const next = isHolding ? [...names, database] : names.filter((name) => name !== database);
  if (next.length) deviceStorage.write(KEY, next.join(" "));
  else deviceStorage.remove(KEY);
}

const readNames = () => (deviceStorage.read(KEY) ?? "").split(" ").filter(Boolean);
