export { WhatsAppUsagePage as default } from "../analytics/message-usage/WhatsAppUsagePage.tsx";
export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
