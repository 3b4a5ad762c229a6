// The texts of the add-patient screen and of the clinical narrative.
export const addPatient = {
  addLede: "Identifiers are all you need to save. The clinical record is fillable now or later.",
  addVisitToggle: "Schedule their first visit",
  addVisitHint:
    "Books this appointment the moment the patient is saved — it appears on the reservations calendar like any staff booking.",
  addVisitOffline:
    "Booking a visit needs a connection — save the patient now, then book their visit once you’re back online.",
  addVisitBookedToast: "Patient saved — booked for", // before a time
  addVisitFailedToast: "Patient saved, but the booking didn’t land — open their profile to book the visit.",
  addStep: "+ Add step",
  addFollowUp: "Follow-up",
  addNewCategory: "New category",

  // Narrative fields, read as "n_" and the field; their placeholders end in "_ph"
  n_cc: "Chief complaint",
  n_cc_ph: "e.g. Crowded upper front teeth",
  n_dur: "Duration",
  n_dur_ph: "e.g. 2 years",
  n_pi: "Present illness",
  n_pi_ph: "Onset, character, aggravating factors, relevant systems…",
  n_sr: "Systems review",
  n_sr_ph: "CVS, RS, GI, GU, CNS as relevant…",
  n_pmh: "Past medical & surgical history",
  n_pmh_ph: "Conditions, operations, admissions…",
  n_drug: "Drug & allergy history",
  n_drug_ph: "Current medication, known allergies…",
  n_fam: "Family history",
  n_fam_ph: "Diabetes, bleeding disorders, etc…",
  n_soc: "Social history",
  n_soc_ph: "Smoking, occupation, diet…",
};
