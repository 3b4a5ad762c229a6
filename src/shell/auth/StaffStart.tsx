// What starts with every page but the patients' portal, before the page renders: the staff's session, and the links that
// open an installed app. Patients, who sign in in another way, don't have to download it.
import { ShellDeepLinks } from "../routes/ShellDeepLinks.tsx";
import "./auth-boot.ts";

export const StaffStart = () => <ShellDeepLinks />;
