// What patients open from their visits. Its code comes after the visits, but early, so that it opens at once.
import type { ComponentProps, ComponentType } from "react";
import { useLatePart } from "../../shell/boot/use-late-part.ts";
import { whenIdle } from "../../shell/boot/when-idle.ts";
import { CentredSpinner } from "./CentredSpinner.tsx";

const PARTS = {
  plan: async () => (await import("../plan/PlanTab.tsx")).PlanTab,
  chat: async () => (await import("../messages/ChatTab.tsx")).ChatTab,
  alerts: async () => (await import("../alerts/AlertsTab.tsx")).AlertsTab,
  account: async () => (await import("../account/AccountTab.tsx")).AccountTab,
  book: async () => (await import("../booking/PortalBookingDialog.tsx")).PortalBookingDialog,
  manage: async () => (await import("../booking/PortalManageBookingDialog.tsx")).PortalManageBookingDialog,
  delete: async () => (await import("../account/PortalDeleteAccountDialog.tsx")).PortalDeleteAccountDialog,
  zoom: async () => (await import("../../shell/images/ImageZoomViewer.tsx")).ImageZoomViewer,
};

type Parts = { [Name in keyof typeof PARTS]: Awaited<ReturnType<(typeof PARTS)[Name]>> };
type LatePartProps<Name extends keyof Parts> = {
  part: Name;
  onMissing: (isOldPage: boolean) => void;
} & ComponentProps<Parts[Name]>;

whenIdle(() => {
  for (const load of Object.values(PARTS)) load().catch(() => {});
});

/** `<LatePart part="plan" … />` is a `<PlanTab … />`. `onMissing` runs when its code can't be fetched. */
export function LatePart<Name extends keyof Parts>({ part, onMissing, ...props }: LatePartProps<Name>) {
  const Part = useLatePart<unknown>(PARTS[part], true, onMissing) as ComponentType<typeof props> | null;
  return Part ? <Part {...props} /> : <CentredSpinner />;
}
