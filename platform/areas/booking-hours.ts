// When the clinic and each of its doctors can be booked, as staff read and set it.
import type { Area } from "../core/platform.ts";

export const bookingHours: Area = { name: "bookingHours", tables: "", routes() {} };
