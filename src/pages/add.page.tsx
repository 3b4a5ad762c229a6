export { AddPatient as default } from "../staff/patients/add/AddPatient.tsx";
export { ShellStaffGate as Frame } from "../staff/workspace/gate/ShellStaffGate.tsx";
