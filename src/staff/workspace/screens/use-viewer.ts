// The signed-in person, with what decides which screens they may see.
import { useStaff } from "../staff-context.tsx";
import { resolveAllowedScreen, screenForPath, type Viewer } from "./screen-table.ts";

/**
 * The receptionist's view comes from `role`, which an owner can switch, and the other flags from
 * the session. An owner in that view is therefore still `isOwner`, and `resolveAllowedScreen` has
 * to look at both.
 */
export function useViewer(): Viewer {
  const { session, role } = useStaff();
  return {
    isReceptionistView: role === "receptionist",
    isOwner: session.isSuperAdmin,
    isSiteEditor: session.isSuperAdmin || session.isContentAdmin || session.isStudioContentAdmin,
    isOperator: session.isPlatformSuper,
  };
}

/**
 * `path` comes without query or fragment. An unknown path is judged as the home screen, so a
 * receptionist may not open it.
 */
export function canOpenPath(path: string, viewer: Viewer): boolean {
  const screen = screenForPath(path);
  return resolveAllowedScreen(screen, viewer) === screen;
}
