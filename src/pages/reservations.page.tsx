export { ReservationsScreen as default } from "../staff/reservations/ReservationsScreen.tsx";
export { ShellStaffGate as Frame } from "../staff/workspace/gate/ShellStaffGate.tsx";
