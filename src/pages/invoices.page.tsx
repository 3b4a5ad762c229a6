export { InvoicesScreen as default } from "../staff/invoices/InvoicesScreen.tsx";
export { ShellStaffGate as Frame } from "../staff/workspace/gate/ShellStaffGate.tsx";
