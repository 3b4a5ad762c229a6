// The browser's back button can show a page exactly as it was left. If the person has signed out since, or somebody
// else has signed in, the page is loaded anew instead.
import { reloadUnasked } from "../../data/page-losses.ts";
import { signedInPerson } from "../../data/requests/held-session.ts";

let leftBy: string | undefined;

addEventListener("pagehide", () => {
  leftBy = signedInPerson();
});
addEventListener("pageshow", ({ persisted }) => {
  if (!persisted || signedInPerson() === leftBy) return;
  document.documentElement.hidden = true;
  void reloadUnasked();
});
