// The owner's and the dentists' figures, worked out at every read.
import type { Area } from "../core/platform.ts";

export const analytics: Area = { name: "analytics" };
