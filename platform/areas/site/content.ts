// Services, posts, team, patients' opinions and cases of the public site.
import type { Area } from "../../core/platform.ts";

export const siteContent: Area = { name: "site-content" };
