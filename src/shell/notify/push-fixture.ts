// A page on which people sign in and out, and the platform's side of its push registration.
import { vi } from "vitest";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { readHeldSession } from "../../data/requests/held-session.ts";

export { clearDevice, signIn } from "../../data/offline/device/device-fixture.ts";

export type Asked = { path: string; method: string; body: Record<string, unknown> };

/** The requests about the registration, oldest first. `answer` gives the platform's response, or fails. */
export function stubPlatform(answer: () => Response | Promise<Response> = stored): Asked[] {
  const asked: Asked[] = [];
  vi.stubGlobal("fetch", async (path: string, init: RequestInit) => {
    init.signal?.throwIfAborted();
    if (path.endsWith("/rpc/effective_staff_profile")) {
      return Response.json([
        { id: `seat of ${readHeldSession(documentCookies)?.user.id}`, role: "clinician" },
      ]);
    }
    asked.push({ path, method: init.method ?? "GET", body: JSON.parse(String(init.body)) });
    return answer();
  });
  return asked;
}

export const stored = () => Response.json({ prefsPersisted: true, detailPersisted: true });

export const openPath = (path: string) => history.replaceState(null, "", path);
