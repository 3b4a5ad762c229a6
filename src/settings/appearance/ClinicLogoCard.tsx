// Shows the clinic's logo, which its owner and content admins may change.
export function ClinicLogoCard() {
  return null;
}
