export { ChatsScreen as default } from "../chats/ChatsScreen.tsx";
export { ShellStaffGate as Frame } from "../workspace/gate/ShellStaffGate.tsx";
