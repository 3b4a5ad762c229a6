// The questions that a clinic keeps to find patients by, and the sections under which they stand.
import type { Area } from "../core/platform.ts";

export const patientFilters: Area = { name: "patientFilters", tables: "", routes() {} };
