/** In place of the workspace, when nobody can tell who is signed in. */
export function StaffWorkspaceUnavailable({ reason }: { reason: "offline" | "error" }) {
  return <div role="status" data-staff-offline={reason} />;
}
