// The page "/login". Its address may say why the person must sign in (`reason`) and where to go afterwards (`next`).
import { useSearch } from "wouter";
import { patientDoorHref } from "../routes/routes.ts";
import { StaffLoginForm } from "./StaffLoginForm.tsx";

export function StaffLoginPage() {
  const query = new URLSearchParams(useSearch());
  return (
    <StaffLoginForm
      reason={query.get("reason")}
      patientsHref={patientDoorHref(false)}
      nextPath={query.get("next")}
    />
  );
}
