export { PortalHome as default } from "../portal/home/PortalHome.tsx";
export { ShellPortalShell as Frame } from "../portal/provider/ShellPortalShell.tsx";
