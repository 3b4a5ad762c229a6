// Who works at the clinic: the owner gives people seats and sign-ins, and takes them away.
import type { Area } from "../../core/platform.ts";

export const seatAdministration: Area = { name: "seat-administration" };
