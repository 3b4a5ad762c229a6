export { InvoicesScreen as default } from "../invoices/InvoicesScreen.tsx";
export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
