export { FinanceScreen as default } from "../staff/finance/FinanceScreen.tsx";
export { ShellStaffGate as Frame } from "../staff/workspace/gate/ShellStaffGate.tsx";
