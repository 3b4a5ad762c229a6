export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
export { ComingScreen as default } from "../workspace/screens/ComingScreen.tsx";
