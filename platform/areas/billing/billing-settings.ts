// How much discount staff may give without the owner's approval.
import type { Area } from "../../core/platform.ts";

export const billingSettings: Area = { name: "billing-settings" };
