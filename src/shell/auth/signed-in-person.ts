import { documentCookies } from "../../data/requests/cookie-store.ts";
import { readHeldSession } from "../../data/requests/held-session.ts";

/** The account whose session this browser holds now, whichever tab signed in. */
export const signedInPerson = (): string | undefined => readHeldSession(documentCookies)?.user.id;
