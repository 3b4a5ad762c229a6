// How a write that waited is sent: by the method of the data source that has its name or, when the name has a colon,
// by a function of the table below. What stands before the colon is the write's lane. Some answers report a refusal as
// a value: they become failures with a status, so that the queue reads all of them alike.
import { approveRequestRaw, declineRequestRaw } from "../../api/booking-decisions.ts";
import type { ClinicData } from "../../api/clinic-source.ts";
import { recordWaitingPayment } from "./policy/payments.ts";

// biome-ignore lint/suspicious/noExplicitAny: the queue stores each function's own arguments
export type Replay = (...args: any[]) => Promise<unknown>;

let rawSource: ClinicData | null = null;

/** The data source that asks the server directly; null before the offline layer was made. */
export const getRawSource = () => rawSource;

export function setReplayTarget(source: ClinicData): void {
  rawSource = source;
}

function replaySource(): ClinicData {
  if (!rawSource) throw new Error("offline-lanes replay before the data source existed → 503");
  return rawSource;
}

/** The writes that screens make beside the methods of the data source. */
const LANE_WRITES = {
  "rx:patchRegimen": async (id, changes) =>
    existing(await replaySource().patchRegimen(id, changes), "rx:patchRegimen regimen"),
  "arrival:markArrived": async (id, request, pressedAt) =>
    existing(
      await replaySource().markArrived(id, { ...request, pressedAt }),
      "arrival:markArrived reservation",
    ),
  async "patients:addPatient"(fields, options) {
    const answer = await replaySource().addPatient(fields, options);
    if (answer.duplicate) throw new Error("patients:addPatient a chart with this phone already exists → 409");
    return answer;
  },
  "inventory:reportUsage": (usage) => replaySource().reportInventoryUsage(usage),
  "chat:addComms": (draft) => replaySource().addComms(draft),
  "booking:approve": approveRequestRaw,
  "booking:decline": declineRequestRaw,
  async "invoice:createPayment"(...payment: Parameters<typeof recordWaitingPayment>) {
    const answer = await recordWaitingPayment(...payment);
    if (answer.ok) return answer;
    const { error, detail, httpStatus = 500 } = answer;
    const reason = detail ? `${error}: ${detail}` : error;
    throw new Error(`invoice:createPayment ${reason} → ${httpStatus}`, { cause: answer });
  },
} satisfies Record<string, Replay>;

export type LaneWrite = keyof typeof LANE_WRITES;

export const laneOf = (op: string) => (op.includes(":") ? op.slice(0, op.indexOf(":")) : "");

export const isLaneRegistered = (op: string) =>
  laneOf(op) ? Object.keys(LANE_WRITES).some((name) => laneOf(name) === laneOf(op)) : rawSource !== null;

export function findReplay(op: string): Replay | null {
  const functions: Readonly<Record<string, Replay>> = { ...rawSource, ...LANE_WRITES };
  return Object.hasOwn(functions, op) ? (functions[op] ?? null) : null;
}

function existing<Answer>(answer: Answer | null, what: string): Answer {
  if (answer === null) throw new Error(`${what} no longer exists → 404`);
  return answer;
}
