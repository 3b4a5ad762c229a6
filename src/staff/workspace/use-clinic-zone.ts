// The clinic's time zone. Days and bookings are shown in it, wherever the device is.
import { DEFAULT_CLINIC_TZ } from "../../data/tables/clinic-days.ts";
import { useStaff } from "./staff-context.tsx";

export const useClinicZone = (): string => useStaff().session.clinic.timezone || DEFAULT_CLINIC_TZ;
