// The workspace's ways out. The owner's lens is forgotten only once he really leaves: with work unsent he may decide to
// stay, and then looks at the clinic as before.
import { staffLogout } from "../../shell/auth/staff-logout.ts";
import type { ShellRouter } from "../../shell/routes/router.ts";
import { clearStoredLens } from "../staff-lens.ts";

/** Ends when the person has left, or has decided to stay. */
export function signOut(router: Pick<ShellRouter, "replace">, way = staffLogout): Promise<void> {
  return way({
    replace(path) {
      clearStoredLens();
      router.replace(path);
    },
  });
}
