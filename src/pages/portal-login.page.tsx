export { ShellPortalShell as Frame } from "../portal/provider/ShellPortalShell.tsx";
export { SignInPage as default } from "../portal/sign-in/SignInPage.tsx";
