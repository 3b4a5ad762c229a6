// The page "/login". Its address may say why the person must sign in (`reason`) and where to go afterwards (`next`).
import { useSearch } from "wouter";
import { StaffLoginForm } from "./StaffLoginForm.tsx";

export function StaffLoginPage() {
  const query = new URLSearchParams(useSearch());
  const reason = query.get("reason");
  return (
    <StaffLoginForm
      noAccess={reason === "no-access"}
      openAtSecondFactor={reason === "mfa-required"}
      patientsHref="/portal/find"
      nextPath={query.get("next")}
    />
  );
}
