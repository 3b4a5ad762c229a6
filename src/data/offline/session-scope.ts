// Every session that comes from the server names the scope of this page.
import type { StaffSession } from "../records/session.ts";
import { closeConnection } from "./device/scoped-store.ts";
import { cacheForget } from "./device/stored-cache.ts";
import { finishWipe } from "./device/wipe.ts";
import {
  isNewSession,
  markScope,
  nameScope,
  noteSession,
  type OfflineScope,
  type ScopeMark,
  workingScope,
} from "./scope.ts";
import { refreshDepth } from "./writes/queue-depth.ts";

/** Null when the session names none, or when the person signed out or changed since `mark`. */
export function scopeFromSession(session: StaffSession, mark: ScopeMark = markScope()): OfflineScope | null {
  const before = workingScope();
  const scope = nameScope(session, mark);
  if (scope && scope.db !== before?.db) {
    closeConnection();
    void refreshDepth(scope);
    void finishWipe(scope.db);
  }
  if (scope) void forgetFormerSession(scope);
  return scope;
}

let forgetting: Promise<boolean> | null = null;

/**
 * A restore of the clinic's data ends its people's sessions. What their devices keep is then from before it. If the page is
 * closed meanwhile, the next one does it.
 */
async function forgetFormerSession(scope: OfflineScope): Promise<void> {
  if (isNewSession()) {
    forgetting ??= cacheForget(scope).finally(() => {
      forgetting = null;
    });
    if (!(await forgetting)) return;
  }
  noteSession();
}
