export { StaffLoginPage as default } from "../shell/auth/StaffLoginPage.tsx";
