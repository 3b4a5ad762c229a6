// Shows visitors what the clinic publishes. These plain pages stand in for a real public site.
import type { Area } from "../../core/platform.ts";

export const sitePages: Area = { name: "site-pages" };
