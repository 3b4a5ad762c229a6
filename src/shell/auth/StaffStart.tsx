// What starts with every page but the patients' portal, before the page renders: the staff's session, and the links that
// open an installed app. Patients, who sign in in another way, don't have to download it.
import { ShellDeepLinks } from "../routes/ShellDeepLinks.tsx";
import "./auth-boot.ts";
import { isStaffAppPath } from "../boot/theme-mode.ts";
import { askEarly } from "./first-questions.ts";

if (isStaffAppPath()) askEarly();

export const StaffStart = () => <ShellDeepLinks />;
