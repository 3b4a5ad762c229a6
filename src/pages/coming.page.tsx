export { ShellStaffGate as Frame } from "../staff/workspace/gate/ShellStaffGate.tsx";
export { ComingScreen as default } from "../staff/workspace/screens/ComingScreen.tsx";
