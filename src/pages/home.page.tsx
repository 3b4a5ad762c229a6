export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
export { HomeVitals as default } from "../workspace/home/HomeVitals.tsx";
