export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
export { ForwardScreen as default } from "../workspace/screens/ForwardScreen.tsx";
