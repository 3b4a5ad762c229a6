// Signs out of the workspace. What the tab keeps for the person is forgotten only when they really leave, because with
// unsent changes they may decide to stay.
import { forgetRebookHandoffs } from "../../../data/rebook-handoff.ts";
import { staffLogout } from "../../../shell/auth/staff-logout.ts";
import type { ShellRouter } from "../../../shell/routes/router.ts";
import { forgetStack } from "../layout/back-stack.ts";
import { clearStoredLens } from "../staff-lens.ts";

/** Ends when the person is signed out or has decided to stay. */
export function signOut(router: Pick<ShellRouter, "replace">, way = staffLogout): Promise<void> {
  return way({
    replace(path) {
      clearStoredLens();
      // The workspace forgets these two when it closes. The page may be loaded anew before that.
      forgetStack();
      forgetRebookHandoffs();
      router.replace(path);
    },
  });
}
