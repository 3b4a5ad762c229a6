export { ShellPortalShell as Frame } from "../portal/provider/ShellPortalShell.tsx";
export { FindClinicPage as default } from "../portal/sign-in/FindClinicPage.tsx";
