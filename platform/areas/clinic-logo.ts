// The clinic's logo: on its papers, in the header of the app and on its public site.
import type { Area } from "../core/platform.ts";

export const clinicLogo: Area = { name: "clinic-logo" };
