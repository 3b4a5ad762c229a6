export { ReservationsScreen as default } from "../reservations/ReservationsScreen.tsx";
export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
