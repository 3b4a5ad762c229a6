// How a write that waited is sent: by the method of the data source that has its name or, when the name has a colon,
// by a function of the lane before it. Answers that are refusals in disguise become failures with a status, so that
// the queue reads all of them alike.
import { approveRequestRaw, declineRequestRaw } from "../../api/booking-decisions.ts";
import type { ClinicData } from "../../api/clinic-source.ts";
import { postInvoicePayment } from "../../api/invoice-payment.ts";

// biome-ignore lint/suspicious/noExplicitAny: the queue stores each function's own arguments
export type Replay = (...args: any[]) => Promise<unknown>;

type ReplayRegistry = Map<string, Readonly<Record<string, Replay>>>;

let rawSource: ClinicData | null = null;
const lanes: ReplayRegistry = new Map();

/** The data source as it talks to the server; null before the offline layer was made. */
export const getRawSource = () => rawSource;

export function setReplayTarget(source: ClinicData): void {
  rawSource = source;
  registerReplayOps("", source);
}

export function replaySource(): ClinicData {
  if (!rawSource) throw new Error("offline-lanes replay before the data source existed → 503");
  return rawSource;
}

export function registerReplayOps(lane: string, functions: Readonly<Record<string, Replay>>): void {
  lanes.set(lane, functions);
}

export const laneOf = (op: string) => (op.includes(":") ? op.slice(0, op.indexOf(":")) : "");

export const isLaneRegistered = (op: string) => lanes.has(laneOf(op));

export function findReplay(op: string): Replay | null {
  const functions = lanes.get(laneOf(op)) ?? {};
  const name = op.slice(op.indexOf(":") + 1);
  return Object.hasOwn(functions, name) ? (functions[name] ?? null) : null;
}

registerReplayOps("rx", {
  patchRegimen: async (id, changes) =>
    existing(await replaySource().patchRegimen(id, changes), "rx:patchRegimen regimen"),
});

registerReplayOps("arrival", {
  markArrived: async (id) =>
    existing(await replaySource().markArrived(id), "arrival:markArrived reservation"),
});

registerReplayOps("patients", {
  async addPatient(fields, options) {
    const answer = await replaySource().addPatient(fields, options);
    if (answer.duplicate) throw new Error("patients:addPatient a chart with this phone already exists → 409");
    return answer;
  },
});

registerReplayOps("inventory", { reportUsage: (usage) => replaySource().reportInventoryUsage(usage) });
registerReplayOps("chat", { addComms: (draft) => replaySource().addComms(draft) });
registerReplayOps("booking", { approve: approveRequestRaw, decline: declineRequestRaw });

registerReplayOps("invoice", {
  async createPayment(patientId, visitId, body, clientRef) {
    const answer = await postInvoicePayment(patientId, visitId, body, clientRef);
    if (answer.ok) return answer;
    const { error, detail, httpStatus = 500 } = answer;
    const reason = detail ? `${error}: ${detail}` : error;
    throw new Error(`invoice:createPayment ${reason} → ${httpStatus}`, { cause: { error } });
  },
});

function existing<Answer>(answer: Answer | null, what: string): Answer {
  if (answer === null) throw new Error(`${what} no longer exists → 404`);
  return answer;
}
