// The conversations of the chats screen: one for each patient who has asked something, one for all staff, and one with each
// colleague, also with those who have left and can only be read.
import type { CommsMessage, PatientQuery } from "../../data/records/messages.ts";
import type { Patient } from "../../data/records/patients.ts";
import type { Id, Iso, StaffMember } from "../../data/records/session.ts";
import { staffLabel } from "../../data/tables/staff-label.ts";

/** "patient:<id>", "all" or "team:<id>". */
export type ThreadKey = string;

/** The id of the patient or the colleague, or empty for a conversation of another kind. */
export const idIn = (kind: "patient" | "team", thread: ThreadKey): Id | "" =>
  thread.startsWith(`${kind}:`) ? thread.slice(kind.length + 1) : "";

export type PatientThread = {
  pid: Id;
  name: string;
  nameAr: string;
  phone: string;
  /** Questions that nobody has answered. */
  openCount: number;
  /** Of the newest message. */
  lastAt: Iso;
};

export type TeamThread = {
  key: ThreadKey;
  kind: "all" | "1to1" | "former";
  name: string;
  /** Of the messages of the last 12 months. */
  count: number;
  /** Empty without messages. */
  lastAt: Iso | "";
};

/** Newest first. */
export function patientThreads(queries: PatientQuery[], patients: Patient[]): PatientThread[] {
  const files = new Map(patients.map((patient) => [patient.id, patient]));
  const threads = new Map<Id, PatientThread>();
  for (const { patientId: pid, authorRole, status, createdAt } of queries) {
    const { fullName: name = "", fullNameAr: nameAr = "", mobilePhone: phone = "" } = files.get(pid) ?? {};
    const isOpen = authorRole === "patient" && status === "open";
    const openCount = (threads.get(pid)?.openCount ?? 0) + Number(isOpen);
    threads.set(pid, { pid, name, nameAr, phone, openCount, lastAt: createdAt });
  }
  return [...threads.values()].sort(newestFirst);
}

/** All of a patient's messages, as far as they have been read, and what has come since. Oldest first. */
export function conversationOf(patientId: Id, own: PatientQuery[], newest: PatientQuery[]): PatientQuery[] {
  const known = new Set(own.map(({ id }) => id));
  return [...own, ...newest.filter((query) => query.patientId === patientId && !known.has(query.id))];
}

/** To everybody, or to several colleagues at once. */
export const isToAll = ({ audience }: CommsMessage): boolean => audience !== "direct";

export const isBetween = ({ audience, fromId, toId }: CommsMessage, one: Id, other: Id): boolean =>
  audience === "direct" && ((fromId === one && toId === other) || (fromId === other && toId === one));

/** The one for all staff first, then the colleagues, those with the newest messages first, and then the former ones. */
export function teamThreads(
  comms: CommsMessage[],
  staff: StaffMember[],
  viewerId: Id,
  allStaff: string,
  isAr: boolean,
): TeamThread[] {
  const about = (messages: CommsMessage[]) => ({
    count: messages.length,
    lastAt:
      messages
        .map(({ createdAt }) => createdAt)
        .sort()
        .at(-1) ?? "",
  });
  type Member = Pick<StaffMember, "id" | "fullName" | "fullNameAr">;
  const threadsWith = (kind: "1to1" | "former", members: Member[]) =>
    members
      .map((member): TeamThread => {
        const messages = comms.filter((message) => isBetween(message, viewerId, member.id));
        return { key: `team:${member.id}`, kind, name: staffLabel(member, isAr), ...about(messages) };
      })
      .sort((one, other) => newestFirst(one, other) || one.name.localeCompare(other.name));
  const colleagues = staff.filter(({ id }) => id !== viewerId);
  // Somebody may have come back since the messages were read.
  const isHere = (id: Id) => staff.some((member) => member.id === id);
  const former = new Map<Id, Member>();
  for (const message of comms) {
    if (message.former && !isToAll(message) && !isHere(message.former.id)) {
      former.set(message.former.id, message.former);
    }
  }
  return [
    { key: "all", kind: "all", name: allStaff, ...about(comms.filter(isToAll)) },
    ...threadsWith("1to1", colleagues),
    ...threadsWith("former", [...former.values()]),
  ];
}

type Dated = { lastAt: string };
const newestFirst = (one: Dated, other: Dated) =>
  Number(one.lastAt < other.lastAt) - Number(one.lastAt > other.lastAt);
