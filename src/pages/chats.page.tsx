export { ChatsScreen as default } from "../staff/chats/ChatsScreen.tsx";
export { ShellStaffGate as Frame } from "../staff/workspace/gate/ShellStaffGate.tsx";
