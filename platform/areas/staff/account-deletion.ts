// People leave the clinic's workspace for good.
import type { Area } from "../../core/platform.ts";

export const accountDeletion: Area = { name: "account-deletion" };
