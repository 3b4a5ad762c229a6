// What the clinic's rooms, people and things are called, for the entries that name them.
import type { ClinicRoom } from "../../data/records/rooms.ts";
import type { Id, StaffMember } from "../../data/records/session.ts";
import type { InventoryItem } from "../../data/records/stock.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { type AnyRead, type Read, useClinicRead } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";

export type Named = { id: Id; label: string };

export type ClinicNames = {
  /** To choose from: what the clinic still has. Undefined until it is known. */
  rooms: Named[] | undefined;
  items: Named[] | undefined;
  staff: Named[] | undefined;
  /** Names also who has left and what was removed since. An empty text when it is unknown. */
  nameOf: (id: Id | null) => string;
  /** The rooms with those that were removed. */
  roomRead: Read<ClinicRoom[]>;
  reads: AnyRead[];
};

export function useClinicNames(): ClinicNames {
  const { isAr } = useStaff();
  const roomRead = useClinicRead("listClinicRooms", true);
  const itemRead = useClinicRead("listInventoryItems", true);
  const staffRead = useClinicRead("getStaff");
  const everybody = useClinicRead("getStaff", true);
  const ofThing = ({ id, name, nameAr }: ClinicRoom | InventoryItem): Named => ({
    id,
    label: inLanguage(name, nameAr, isAr),
  });
  const ofPerson = ({ id, fullName, fullNameAr }: StaffMember): Named => ({
    id,
    label: inLanguage(fullName, fullNameAr, isAr),
  });
  const people = [...(everybody.value ?? []), ...(staffRead.value ?? [])].map(ofPerson);
  const things = [...(roomRead.value ?? []), ...(itemRead.value ?? [])].map(ofThing);
  const names = new Map([...things, ...people].map(({ id, label }) => [id, label]));
  return {
    rooms: roomRead.value?.filter(isKept).map(ofThing),
    items: itemRead.value?.filter(isKept).map(ofThing),
    staff: staffRead.value?.map(ofPerson),
    nameOf: (id) => names.get(id ?? "") ?? "",
    roomRead,
    reads: [roomRead, itemRead, staffRead, everybody],
  };
}

const isKept = ({ archivedAt }: ClinicRoom | InventoryItem) => !archivedAt;
