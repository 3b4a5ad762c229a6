export { AddPatient as default } from "../patients/add/AddPatient.tsx";
export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
