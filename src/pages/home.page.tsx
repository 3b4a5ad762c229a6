export { HomeVitals as default } from "../home/HomeVitals.tsx";
export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
