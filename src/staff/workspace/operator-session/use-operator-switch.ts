// The platform's operator can use the seat of somebody at a clinic for a while, or look at a patient's portal. The server is
// asked about it whenever a page is opened, and when the operator comes back to the tab, because they may have changed the
// seat in another one.
import { useEffect, useRef, useState } from "react";
import type { StaffSession } from "../../../data/records/session.ts";
import { isOperator, isVisit } from "../../../data/requests/clinic-of-page.ts";
import { isRetryable } from "../../../data/requests/request-errors.ts";
import { staffFetch } from "../../../data/requests/staff-fetch.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { onReturn } from "../../../kit/on-return.ts";
import { loadAnew } from "../../../shell/auth/load-anew.ts";

export type OperatorSwitch = {
  active: boolean;
  seatName?: string;
  seatNameAr?: string;
  role?: string;
  clinicId?: string;
  clinicName?: string;
  clinicNameAr?: string;
  /** Null until the server has told. */
  expiresAt?: string | null;
};

const CONSOLE = "/app/superadmin";
const OWN_SEAT = "their own";

const ANSWER_MS = 10_000;
const FIRST_PAUSE_MS = 2000;
const LONGEST_PAUSE_MS = 15_000;

let askAgain = () => {};

/** To be called after a change of the switch that opens no page. */
export const rereadOperatorSwitch = (): void => askAgain();

/** Null until known. */
export function useOperatorSwitch(path: string): OperatorSwitch | null {
  const [status, setStatus] = useState<OperatorSwitch | null>(null);
  const known = useRef<OperatorSwitch | null>(null);
  useEffect(() => {
    let isHere = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    // Without an answer the operator would see no button to leave the seat. So the server is asked again soon.
    const ask = async (pause: number) => {
      const told = await readSwitch();
      if (!isHere) return;
      if (told === undefined) timer = setTimeout(ask, pause, Math.min(pause * 2, LONGEST_PAUSE_MS));
      else setStatus(told);
      if (!told) return;
      // The server now answers for another seat, so nothing of the previous one may stay on the screen.
      if (known.current && seatOf(known.current) !== seatOf(told)) {
        // Inside a clinic there is no console.
        loadAnew(path === CONSOLE && seatOf(told) !== OWN_SEAT ? "/app" : path);
      }
      known.current = told;
    };
    const askNow = () => void ask(FIRST_PAUSE_MS);
    askNow();
    askAgain = askNow;
    const stopListening = onReturn(() => isOperator() && askNow());
    return () => {
      isHere = false;
      stopListening();
      clearTimeout(timer);
    };
  }, [path]);
  return status;
}

/** What the session tells of a visit. The server may take longer to tell the rest, or be in trouble. */
export const visitOf = (session: StaffSession): OperatorSwitch | null =>
  isVisit(session)
    ? {
        active: true,
        ...{ seatName: session.clinician.fullName, seatNameAr: session.clinician.fullNameAr },
        ...{ clinicName: session.clinic.name, clinicNameAr: session.clinic.nameAr },
        expiresAt: null,
      }
    : null;

/** Whoever looks at a patient's portal stays in their own seat. */
const seatOf = ({ active, seatName, role, clinicName }: OperatorSwitch) =>
  active && role !== "patient" ? [seatName, role, clinicName].join() : OWN_SEAT;

/** Undefined when the answer doesn't tell, such as a server error. What was known before then stays. */
export async function readSwitch(): Promise<OperatorSwitch | null | undefined> {
  // Otherwise each question that hangs would keep a connection.
  const end = new AbortController();
  try {
    const reading = staffFetch("/api/staff/superadmin/status", { cache: "no-store", signal: end.signal });
    const response = await withinTime(reading, ANSWER_MS);
    if (!response.ok) return isRetryable(response.status) ? undefined : null;
    const { ok, active, ...seat } = await response.json();
    return ok === true ? { active: Boolean(active), ...seat } : undefined;
  } catch {
    return undefined;
  } finally {
    end.abort();
  }
}
