// Why a decision about a booking request, or a change of how the web site books, is refused.
export const refusals = {
  resSlotTaken: "This slot was booked in the meantime — decline the request so the patient can re-book",
  resSlotPast:
    "This time has already passed — the request can no longer be approved. Decline it so the patient can book a new time.",
  resAlreadyDeclined:
    "This request was already declined — it cannot be approved; ask the patient to send a new request",
  resRequestGone: "This request is no longer open",
  resModeRefused: "Only the owner or reception can change this",
};
