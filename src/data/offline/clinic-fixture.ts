// Sets up a staff page for tests: somebody is signed in, the data source has its offline layer, and the test decides
// what the clinic's server answers and whether there is a network.
import { vi } from "vitest";
import { getClinicData } from "../clinic-data/clinic-data.ts";
import { createInvoicePayment } from "../clinic-data/invoices.ts";
import type { StaffSession } from "../records/session.ts";
import { json, type Sent, scriptFetch } from "../requests/fetch-fixture.ts";
import { setShellNavigate } from "../requests/session-hooks.ts";
import { forgetRunningReads } from "../requests/shared-reads.ts";
import { clearDevice, signIn, type Tab } from "./device/device-fixture.ts";
import { currentScope, forgetScope, type OfflineScope } from "./scope.ts";
import { drain, drainNow } from "./writes/drain.ts";

type Answer = (sent: Sent) => Response | Promise<Response>;

const network = vi.spyOn(navigator, "onLine", "get");

export const server = {
  /** The clinic and the person that the server's session names. */
  clinicId: "c1",
  personId: "sara",
  /** By method and path below /api/staff. Any other write gets its record, a new one with an id, any other read an empty list. */
  answers: {} as Record<string, Answer>,
  log: [] as Sent[],
};

export const noAnswer: Answer = () => Promise.reject(new TypeError("Failed to fetch"));
export const refuse =
  (status: number, body: object = {}): Answer =>
  () =>
    json(body, status);

export const sessionOf = (clinicId: string, personId: string) =>
  ({ clinic: { id: clinicId }, clinician: { id: personId, fullName: personId } }) as StaffSession;

export const pathOf = ({ method, url }: Sent) => `${method} ${url.replace("/api/staff", "")}`;
export const bodyOf = ({ init }: Sent) => JSON.parse(String(init?.body ?? "{}"));

/** Writes that reached the server, in order. */
export const writes = () => server.log.filter(({ method }) => method !== "GET");

export function answer(sent: Sent): Response | Promise<Response> {
  const given = server.answers[pathOf(sent)];
  if (given) return given(sent);
  if (pathOf(sent) === "GET /session") return json(sessionOf(server.clinicId, server.personId));
  const id = sent.method === "POST" ? `server-${writes().length}` : sent.url.split("/").at(-1);
  return json(sent.method === "GET" ? [] : { id, ...bodyOf(sent) });
}

/** A fresh device on which `sara` works at clinic `c1`. */
export async function openPage(): Promise<OfflineScope> {
  // What the test before still does would otherwise leave its copies here.
  forgetScope();
  await clearDevice();
  Object.assign(server, { clinicId: "c1", personId: "sara", answers: {} });
  server.log = scriptFetch(answer);
  network.mockReturnValue(true);
  // A request may find out after its test that the session has ended. The tests' own page stays nevertheless.
  setShellNavigate(() => {});
  signIn("sara");
  await getClinicData().getSession();
  await drain();
  // Those of the test before may have been answered without a clinic.
  forgetRunningReads();
  server.log.length = 0;
  const scope = currentScope();
  if (!scope) throw new Error("the server has named no scope");
  return scope;
}

/** The same on a clock that stands still until the test moves it. */
export function openPageAt(now = Date.parse("2025-03-09T08:00:00Z")): Promise<OfflineScope> {
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"], now });
  return openPage();
}

/** The data source of another page on this device, where the clinic has answered once. */
export async function openDataIn(tab: Tab): Promise<ReturnType<typeof getClinicData>> {
  const source: typeof import("../clinic-data/clinic-data.ts") = await tab.load(
    "data/clinic-data/clinic-data.ts",
  );
  const data = source.getClinicData();
  await data.getSession();
  return data;
}

/** The browser says that there is no network, and no request gets an answer. */
export function cutNetwork(): void {
  network.mockReturnValue(false);
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("Failed to fetch")));
}

export function joinNetwork(): void {
  network.mockReturnValue(true);
  const before = server.log;
  server.log = scriptFetch(answer);
  server.log.push(...before);
}

/** True when everything that waited has been sent. */
export function restoreNetwork(): Promise<boolean> {
  joinNetwork();
  return drainNow();
}

/** Somebody records a payment on visit `v1` of patient `p1`. It waits on, because the server doesn't take it for now. */
export async function leavePaymentWaiting(): Promise<void> {
  cutNetwork();
  const payment = { kind: "payment", amountIqd: 25_000, method: "cash", payer: "", recipient: "" } as const;
  await createInvoicePayment("p1", "v1", payment);
  joinNetwork();
  server.answers["POST /patients/p1/invoices/v1/payments"] = refuse(503);
}
