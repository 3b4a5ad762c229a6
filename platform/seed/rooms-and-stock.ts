// The rooms of the demonstration clinic, who works in them today, and the stock.
import type { ScheduleEntry } from "../../src/data/records/rooms.ts";
import type { InventoryItem, InventoryUsageEvent } from "../../src/data/records/stock.ts";
import { type ClinicWriter, minutesAfter } from "./clinic-writer.ts";
import { idsOf } from "./ids.ts";
import { demoPatients } from "./patients.ts";
import { seats } from "./people.ts";

const id = idsOf("0007");

/**
 * The keys are used only in this module, for the schedule; the store sees the ids and names.
 */
const demoRooms = {
  first: { id: id(1), name: "Room 1", nameAr: "غرفة ١" },
  second: { id: id(2), name: "Room 2", nameAr: "غرفة ٢" },
  surgery: { id: id(3), name: "Surgery", nameAr: "غرفة الجراحة" },
};

/**
 * An item may leave out its notes here, and archivedAt cannot be given at all, so the stock starts
 * with nothing archived.
 */
type Item = Omit<InventoryItem, "notes" | "archivedAt"> & { notes?: string };

/**
 * The unit says what quantity counts, so 1.5 is possible for alginate, which is kept by weight,
 * and devices have null. nameAr may be null as well. The quantities are stored as written: the
 * seeding below does not take the confirmed uses off them.
 */
export const demoStock = {
  gloves: {
    id: id(11),
    name: "Gloves, medium",
    nameAr: "كفوف وسط",
    unit: "علبة",
    quantity: 14,
    kind: "disposable",
  },
  masks: { id: id(12), name: "Masks", nameAr: "كمامات", unit: "علبة", quantity: 9, kind: "disposable" },
  anaesthetic: {
    id: id(13),
    name: "Lidocaine 2 % cartridges",
    nameAr: "بنج ليدوكايين ٢٪",
    unit: "أمبولة",
    quantity: 120,
    notes: "ينتهي بعد ٨ أشهر",
    kind: "disposable",
  },
  composite: {
    id: id(14),
    name: "Composite A2",
    nameAr: "حشوة ضوئية A2",
    unit: "سرنجة",
    quantity: 6,
    kind: "disposable",
  },
  sutures: {
    id: id(15),
    name: "Sutures 4-0",
    nameAr: "خيوط 4/0",
    unit: "قطعة",
    quantity: 2,
    kind: "disposable",
  },
  alginate: { id: id(16), name: "Alginate", nameAr: null, unit: "كغم", quantity: 1.5, kind: "disposable" },
  surgicalMotor: {
    id: id(17),
    name: "Surgical motor",
    nameAr: "جهاز الجراحة",
    unit: null,
    quantity: 1,
    notes: "الصيانة كل ٦ أشهر",
    kind: "device",
  },
  curingLight: {
    id: id(18),
    name: "Curing light",
    nameAr: "ضوء الحشوات",
    unit: null,
    quantity: 3,
    kind: "device",
  },
} satisfies Record<string, Item>;

/**
 * The whole item is given and not just its id, because the stored use carries both the id and the
 * name. `by` is the id of a seat and becomes reportedBy.
 */
type Use = Pick<InventoryUsageEvent, "units" | "status"> & {
  item: Item;
  patientId?: string;
  note?: string;
  by: string;
  hoursAgo: number;
};

const { anaesthetic, sutures, gloves, composite, surgicalMotor } = demoStock;

/**
 * The list shows each of the three states: one confirmed, one dismissed with a note saying why,
 * and two that still wait for a decision. The patient is optional, as gloves and composite show.
 */
const uses: Use[] = [
  {
    item: anaesthetic,
    units: 2,
    patientId: demoPatients.rusul.id,
    status: "confirmed",
    by: seats.secure.id,
    hoursAgo: 190,
  },
  { item: composite, units: 1, status: "dismissed", note: "انكتبت مرتين", by: seats.owner.id, hoursAgo: 70 },
  { item: gloves, units: 1, status: "pending", by: seats.dentist.id, hoursAgo: 3 },
  {
    item: sutures,
    units: 1,
    patientId: demoPatients.mustafa.id,
    status: "pending",
    by: seats.secure.id,
    hoursAgo: 1,
  },
];

/** `from` is in minutes from now. */
const schedule: (Partial<ScheduleEntry> & Pick<ScheduleEntry, "kind"> & { from: number; minutes: number })[] =
  [
    { kind: "room", roomId: demoRooms.first.id, staffId: seats.owner.id, from: -120, minutes: 270 },
    { kind: "room", roomId: demoRooms.second.id, staffId: seats.dentist.id, from: -135, minutes: 270 },
    {
      kind: "room",
      roomId: demoRooms.surgery.id,
      staffId: seats.secure.id,
      patientId: demoPatients.mustafa.id,
      from: -60,
      minutes: 60,
      note: "قلع جراحي",
    },
    { kind: "assistant", subject: "آية", patientId: demoPatients.mustafa.id, from: -60, minutes: 60 },
    {
      kind: "equipment",
      itemId: surgicalMotor.id,
      patientId: demoPatients.mustafa.id,
      from: -60,
      minutes: 60,
      units: 1,
    },
  ];

/**
 * The patients and seats are referred to by the ids in their own modules. Rooms and items are
 * added before the schedule and the uses, which name them.
 */
export function seedRoomsAndStock({ platform, add, on, today }: ClinicWriter): void {
  const now = platform.clock.iso();
  // Rooms and items share this one time, 400 days back. That is older than the oldest use below,
  // which lies 190 hours back.
  const opened = on(-400, "10:00");
  for (const room of Object.values(demoRooms)) add("clinicRooms", { ...room, createdAt: opened });
  for (const item of Object.values(demoStock)) add("inventoryItems", { ...item, createdAt: opened });
  for (const { from, minutes, ...entry } of schedule) {
    // The end is counted from startsAt and not from now, so an entry keeps its length whatever
    // start `today` gives. The three entries for mustafa's surgery besides the room share the same
    // -60 and 60 with it or belong to it, so room, assistant and motor are taken for the same
    // hour.
    const startsAt = today(from);
    add("scheduleEntries", { ...entry, startsAt, endsAt: minutesAfter(startsAt, minutes) });
  }
  // item, by and hoursAgo are taken out because they are stored in another form; units, status,
  // patientId and note pass through unchanged.
  for (const { item, by, hoursAgo, ...use } of uses) {
    // hoursAgo is turned into minutes: the gloves, 3 hours ago, lie 180 minutes back.
    const createdAt = minutesAfter(now, -hoursAgo * 60);
    // A dismissed use has been decided too, so it also gets confirmedBy and confirmedAt, but its
    // appliedUnits is null. For the confirmed anaesthetic it is 2, the units reported. The
    // decision comes 30 minutes after the report.
    const decided = {
      confirmedBy: seats.reception.id,
      confirmedAt: minutesAfter(createdAt, 30),
      appliedUnits: use.status === "confirmed" ? use.units : null,
    };
    // The object `decided` is built for each use but spread in only when the status is not
    // pending, so a waiting use has none of its three fields. itemName is a copy of the name at
    // this time, beside the id.
    add("inventoryUsage", {
      ...use,
      itemId: item.id,
      itemName: item.name,
      reportedBy: by,
      createdAt,
      ...(use.status === "pending" ? {} : decided),
    });
  }
}
