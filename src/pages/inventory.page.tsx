export { InventoryScreen as default } from "../staff/clinic-day/InventoryScreen.tsx";
export { ShellStaffGate as Frame } from "../staff/workspace/gate/ShellStaffGate.tsx";
