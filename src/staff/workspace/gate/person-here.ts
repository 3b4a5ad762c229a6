// All windows of a browser share one session. When the person signs out in another window, this one shows nothing of
// them from that moment. When somebody else signs in there, this window becomes theirs.
import { useEffect, useState } from "react";
import { forgetKeptForPerson } from "../../../data/kept-for-person.ts";
import { deviceStore } from "../../../data/offline/device-store.ts";
import { countWipes } from "../../../data/offline/scope.ts";
import { signedInPerson } from "../../../data/requests/held-session.ts";
import { beginLeaving, isLeaving } from "../../../data/tables/leaving.ts";
import { onReturn } from "../../../kit/on-return.ts";
import { useShellRouter } from "../../../shell/routes/router.ts";

/** The person has signed out in another window, and this one is on its way to "/go". */
export const SIGNED_OUT = Symbol("signed out");

/** The id of the account; undefined when nobody is signed in. */
export function usePersonHere(): string | typeof SIGNED_OUT | undefined {
  const router = useShellRouter();
  const [person, setPerson] = useState<ReturnType<typeof usePersonHere>>(signedInPerson);
  useEffect(() => {
    const wipes = countWipes();
    const look = () => {
      // this window's own sign-out leads to "/go" by itself
      if (isLeaving()) return;
      // A sign-out first clears the device, and only then ends the session.
      if (countWipes() === wipes) return setPerson(signedInPerson());
      beginLeaving();
      deviceStore.forgetPage();
      forgetKeptForPerson();
      setPerson(SIGNED_OUT);
      router.replace("/go");
    };
    // Who signs in and out is also noted in the browser's storage.
    window.addEventListener("storage", look);
    const stopReturns = onReturn(look);
    return () => {
      window.removeEventListener("storage", look);
      stopReturns();
    };
  }, [router]);
  return person;
}
