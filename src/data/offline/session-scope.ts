// Every session that comes from the server names the scope of this page.
import type { StaffSession } from "../records/session.ts";
import { closeConnection } from "./device/scoped-store.ts";
import { cacheForget } from "./device/stored-cache.ts";
import { finishWipe } from "./device/wipe.ts";
import {
  isNewSession,
  markScope,
  nameScope,
  type OfflineScope,
  type ScopeMark,
  workingScope,
} from "./scope.ts";
import { refreshDepth } from "./writes/queue-depth.ts";

/** Null when the session names none, or when the person signed out or changed since `mark`. */
export function scopeFromSession(session: StaffSession, mark: ScopeMark = markScope()): OfflineScope | null {
  const before = workingScope();
  const mayBeRestored = isNewSession();
  const scope = nameScope(session, mark);
  if (scope && scope.db !== before?.db) {
    closeConnection();
    void refreshDepth(scope);
    void finishWipe(scope.db);
  }
  // A restore of the clinic's data ends its people's sessions. What their devices keep is then from before it.
  if (scope && mayBeRestored) void cacheForget(scope);
  return scope;
}
