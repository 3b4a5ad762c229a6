// The starts of a day that staff choose from when they book.
import type { Area } from "../core/platform.ts";

export const staffSlots: Area = { name: "staffSlots", tables: "", routes() {} };
