// Where the clinic's bookings stand around today, and what wants attention: the screen on which a clinician starts.

export const HomeVitals = () => null;
