export { FinanceScreen as default } from "../finance/FinanceScreen.tsx";
export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
