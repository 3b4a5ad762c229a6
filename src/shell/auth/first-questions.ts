// What every staff page asks first, whatever it shows: the account, the person's place among the staff, and their session at
// the clinic. On a slow phone a page's own code needs a second before it could ask, and each answer takes more than half a
// second. So all three are asked at once, as soon as this small file is there. Whether the person gets in is for the
// staff's gate to decide.
import { apiFetch, readAnswer } from "../../data/requests/api-fetch.ts";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { readHeldSession, signedInPerson } from "../../data/requests/held-session.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { readAhead } from "../../data/requests/shared-reads.ts";
import { expectAnswer } from "../../data/requests/silence.ts";
import { stepUpRequiredFor } from "./second-factor.ts";

type Client = ReturnType<typeof getBackendClient>;

type Asked = {
  /** Whose place is asked for; undefined when nobody is signed in, or has still to pass the second factor. */
  personId?: string;
  account: ReturnType<Client["readUser"]>;
  place?: ReturnType<Client["readStaffProfile"]>;
};

let early: { asked: Asked; by: string | undefined } | null = null;

export const askEarly = (): void => {
  early = { asked: ask(), by: signedInPerson() };
};

/** The answers that are on their way already, once; else it asks. */
export function askAboutPerson(): Asked {
  const before = early;
  early = null;
  return before && before.by === signedInPerson() ? before.asked : ask();
}

function ask(): Asked {
  const held = readHeldSession(documentCookies);
  const backend = getBackendClient();
  const account = backend.readUser();
  if (!held || stepUpRequiredFor(held.user, held.access_token)) return { account };
  readAhead("/session", () => expectAnswer(readClinicSession()));
  return { account, personId: held.user.id, place: backend.readStaffProfile(held.user.id) };
}

/** A refusal counts as no answer: whoever needs the session asks again, and deals with it. */
async function readClinicSession(): Promise<unknown> {
  const path = "/api/staff/session";
  const response = await apiFetch(path, { cache: "no-store" });
  if (!response.ok) throw new Error(`${path} answered ${response.status}`);
  return readAnswer(response, path);
}
