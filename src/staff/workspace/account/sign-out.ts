// Signs out of the workspace. The owner's lens is forgotten only when they really leave, because with unsent changes
// they may decide to stay.
import { staffLogout } from "../../../shell/auth/staff-logout.ts";
import type { ShellRouter } from "../../../shell/routes/router.ts";
import { clearStoredLens } from "../staff-lens.ts";

/** Ends when the person is signed out or has decided to stay. */
export function signOut(router: Pick<ShellRouter, "replace">, way = staffLogout): Promise<void> {
  return way({
    replace(path) {
      clearStoredLens();
      router.replace(path);
    },
  });
}
