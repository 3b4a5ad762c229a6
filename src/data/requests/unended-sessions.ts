// The staff's sign-outs that the sign-in service has not confirmed. Until it has, it keeps their sessions, and this
// device still gets those people's alerts. An id can only end its session, so it may lie here; a token would let others in.
import { deviceStorage, readStoredObject, writeStoredObject } from "../device-storage.ts";

const KEY = "tvr_unended_sessions";

export const unendedSessions = (): string[] => Object.keys(readStoredObject(KEY));

export function noteUnended(id: string, isUnended: boolean): void {
  const { [id]: _, ...others } = readStoredObject(KEY);
  const next = isUnended ? { ...others, [id]: true } : others;
  if (Object.keys(next).length > 0) writeStoredObject(KEY, next);
  else deviceStorage.remove(KEY);
}
