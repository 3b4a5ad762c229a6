export { HomeVitals as default } from "../staff/home/HomeVitals.tsx";
export { ShellStaffGate as Frame } from "../staff/workspace/gate/ShellStaffGate.tsx";
