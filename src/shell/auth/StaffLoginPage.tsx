// The page "/login". Whoever sends a member here may say why (`reason`) and where to go afterwards (`next`).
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
