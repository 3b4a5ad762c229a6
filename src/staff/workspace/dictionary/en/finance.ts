// The texts of the finance desk.
export const finance = {
  finLede:
    "Receptionist billing — document what each patient was invoiced after their visit. The ledger is the same Mx record the clinician sees, kept in sync.",
  finSearchPh: "Search a patient to invoice…",
  finArrivedTag: "Arrived",
  finNoBill: "Not yet invoiced",
  finBackQueue: "All patients",
  finSelectHint: "Pick a patient on the left to document their invoices.",
  finSelectTitle: "Select a patient",
  invLast: "Last invoice",

  // History taken by reception
  recIntakeTitle: "Intake history",
  recIntakeHint: "Front-desk intake — the doctor completes the clinical examination.",
  recLockedHint: "Completed by the doctor",
  recNoBlank:
    "Reception can add or correct an entry, not clear it. Type the correction, or ask the doctor to remove it.",
  recNoDelabel:
    "Removing a recorded drug allergy is the doctor’s decision. Type the correction in full, or tell the doctor.",

  // Balance of a patient
  billingOutstanding: "Outstanding", // before an amount
  billingCharged: "Charged", // before an amount
  billingBalanceBadgeAria: "Outstanding balance", // before an amount

  // Single words
  management: "Management",
};
