// The sign-in pages of the platform's other surfaces. A password reset that is asked for on the way to one of them
// leads back there; every other one ends at the staff's own sign-in.
export const RESET_ENTRIES: readonly string[] = ["/studio", "/site-login", "/korvale/client"];
