export { InventoryScreen as default } from "../clinic-day/InventoryScreen.tsx";
export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
