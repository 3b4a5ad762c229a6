// What the console of the platform's operator asks and changes.
import type {
  ClinicSeats,
  ClinicSummary,
  OperatorAuditEntry,
  SiteTheme,
  SwitchMinutes,
  SwitchRole,
} from "../records/operator.ts";
import type { Id } from "../records/session.ts";
import { readAnswerOrNull } from "../requests/api-fetch.ts";
import { staffFailure } from "../requests/request-errors.ts";
import { staffFetch } from "../requests/staff-fetch.ts";

type ConsoleAnswer<Body> = { status: number; body: (Body & { ok?: boolean; error?: string }) | null };

/** Resolves with any answer, also with a refusal. `body` is null when there is no JSON. */
export async function superadminRequest<Body = unknown>(
  path: string,
  init: RequestInit = {},
): Promise<ConsoleAnswer<Body>> {
  const address = `/api/staff/superadmin${path}`;
  const response = await staffFetch(address, {
    cache: "no-store",
    ...init,
    headers: { "content-type": "application/json", ...init.headers },
  });
  return { status: response.status, body: await readAnswerOrNull(response, address) };
}

/** The body of a success. Everything else is an error, as of other failed calls. */
async function ask<Body>(path: string, init?: RequestInit): Promise<Body> {
  const { status, body } = await superadminRequest<Body>(path, init);
  if (status !== 200 || body?.ok !== true) throw staffFailure(`/superadmin${path}`, status, body);
  return body;
}

const post = <Body>(path: string, body?: object) =>
  ask<Body>(path, { method: "POST", ...(body && { body: JSON.stringify(body) }) });

export const getClinics = async (): Promise<ClinicSummary[]> =>
  (await ask<{ clinics: ClinicSummary[] }>("/clinics")).clinics;

export const getSeats = (clinicId: Id) => ask<ClinicSeats>(`/seats?clinic=${encodeURIComponent(clinicId)}`);

export const getOperatorTrail = async (): Promise<OperatorAuditEntry[]> =>
  (await ask<{ rows: OperatorAuditEntry[] }>("/audit?limit=40")).rows;

export type WantedSeat = { clinicId: Id; role: SwitchRole; minutes: SwitchMinutes };

export const enterClinic = (wanted: WantedSeat) => post("/switch", wanted);

/** Gives this browser the session of the patient to whom the operator has switched. */
export const enterPortal = () => post("/enter-portal");

/** Without a palette or a link the clinic keeps its own. */
export type ThemeChange = {
  clinicId: Id;
  palette: SiteTheme["palette"];
  grade: SiteTheme["brandGrade"];
  korvaleUrl?: string | null;
};

export const setSiteTheme = (change: ThemeChange) => post<SiteTheme>("/theme", change);
