// The papers' code is fetched apart from the screens that open them, but early, so that they open without a network too.
import type { ComponentProps, ComponentType } from "react";
import { tellMissingPart } from "../../../shell/boot/old-page.ts";
import { useLatePart } from "../../../shell/boot/use-late-part.ts";
import { whenIdle } from "../../../shell/boot/when-idle.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const PAPERS = {
  invoice: async () => (await import("./invoice/InvoiceSheet.tsx")).InvoiceSheet,
  receipt: async () => (await import("./receipt/PaymentReceipt.tsx")).PaymentReceipt,
  prescription: async () => (await import("./prescription/RxSheet.tsx")).RxSheet,
};

type Papers = { [Name in keyof typeof PAPERS]: Awaited<ReturnType<(typeof PAPERS)[Name]>> };
type LatePaperProps<Name extends keyof Papers> = { name: Name } & ComponentProps<Papers[Name]>;

whenIdle(() => {
  for (const load of Object.values(PAPERS)) load().catch(() => {});
});

/** `<LatePaper name="invoice" … />` is an `<InvoiceSheet … />`. */
export function LatePaper<Name extends keyof Papers>({ name, ...props }: LatePaperProps<Name>) {
  const staff = useStaff();
  const Paper = useLatePart<unknown>(PAPERS[name], true, (isOldPage) => {
    tellMissingPart(staff, isOldPage, staff.t.staffLoadFailed);
    (props as { onClose?: () => void }).onClose?.();
  }) as ComponentType<typeof props> | null;
  return Paper && <Paper {...props} />;
}
