// Who may edit the public site. The clinic's owner always may, and decides about the others.
import type { Area } from "../../core/platform.ts";

export const contentAdmins: Area = { name: "content-admins" };
