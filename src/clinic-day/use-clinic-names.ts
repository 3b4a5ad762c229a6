// What the clinic's rooms, people and things are called, for the entries that name them.
import type { ClinicRoom } from "../data/records/rooms.ts";
import type { Id, StaffMember } from "../data/records/session.ts";
import type { InventoryItem } from "../data/records/stock.ts";
import { inLanguage } from "../data/tables/in-language.ts";
import { type AnyRead, type Read, useClinicRead } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";

export type Named = { id: Id; label: string };

export type ClinicNames = {
  /** To choose from: what the clinic still has. */
  rooms: Named[];
  items: Named[];
  staff: Named[];
  /** Names also what was removed since. An empty text when it is unknown. */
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
  const ofThing = ({ id, name, nameAr }: ClinicRoom | InventoryItem): Named => ({
    id,
    label: inLanguage(name, nameAr, isAr),
  });
  const ofPerson = ({ id, fullName, fullNameAr }: StaffMember): Named => ({
    id,
    label: inLanguage(fullName, fullNameAr, isAr),
  });
  const rooms = roomRead.value ?? [];
  const items = itemRead.value ?? [];
  const staff = (staffRead.value ?? []).map(ofPerson);
  const names = new Map(
    [...rooms.map(ofThing), ...items.map(ofThing), ...staff].map(({ id, label }) => [id, label]),
  );
  return {
    rooms: rooms.filter(isKept).map(ofThing),
    items: items.filter(isKept).map(ofThing),
    staff,
    nameOf: (id) => names.get(id ?? "") ?? "",
    roomRead,
    reads: [roomRead, itemRead, staffRead],
  };
}

const isKept = ({ archivedAt }: ClinicRoom | InventoryItem) => !archivedAt;
