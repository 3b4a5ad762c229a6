export { WhatsAppUsagePage as default } from "../staff/analytics/message-usage/WhatsAppUsagePage.tsx";
export { ShellStaffGate as Frame } from "../staff/workspace/gate/ShellStaffGate.tsx";
