// With its back button a browser shows a page again as it was left, with everything on it. When that was before
// a sign-out, or when somebody else has signed in since, the page has to be a new one.
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { readHeldSession } from "../../data/requests/held-session.ts";

const signedInPerson = () => readHeldSession(documentCookies)?.user.id;

let leftBy: string | undefined;

addEventListener("pagehide", () => {
  leftBy = signedInPerson();
});
addEventListener("pageshow", ({ persisted }) => {
  if (!persisted || signedInPerson() === leftBy) return;
  document.documentElement.hidden = true;
  location.reload();
});
