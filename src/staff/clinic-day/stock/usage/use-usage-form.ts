// Reports what somebody used. A material that isn't on the list is added to it first. When the report then fails, the new
// material is the chosen one, so that nobody adds it twice.

import { reportInventoryUsageDurable } from "../../../../data/clinic-data/durable-writes.ts";
import { isSame } from "../../../../data/is-same.ts";
import { isPendingId } from "../../../../data/offline/read-policy.ts";
import type { Patient } from "../../../../data/records/patients.ts";
import type { InventoryItem, InventoryKind, InventoryUsageEvent } from "../../../../data/records/stock.ts";
import { secondPressOver } from "../../../../kit/second-press.ts";
import { isWritten, useDraft, useDraftReference } from "../../../workspace/drafts.tsx";
import { whyNotSaved } from "../../../workspace/form-reference.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import { readUnits, whyNoNumber } from "../../typed-quantity.ts";
import { findNamesake, othersInStock } from "../listed-material.ts";
import { nameWithUnit } from "../stock-texts.ts";

const COPY = {
  en: {
    noNumber: "Invalid number",
    noName: "Enter the material name",
    noItem: "Pick a material",
    listed: (name: string) =>
      `The list already has “${name}”, so it is chosen now. Nothing has been sent yet: check the number, then press Send.`,
    notAdded: "Couldn’t add the material — try again",
    onlyAdded: "Material added, but the report didn’t send — press Send again",
    notSent: "Couldn’t send — try again",
    sent: "Sent — waiting for reception to confirm",
    waits: "Kept on this device. It is sent when the connection returns and the app is open.",
  },
  ar: {
    noNumber: "عدد غير صالح",
    noName: "اكتب اسم المادة",
    noItem: "اختر المادة",
    listed: (name: string) =>
      `المادة «${name}» موجودة في القائمة، وتم اختيارها. لم يُرسَل شيء بعد: تأكّد من العدد ثم اضغط «إرسال».`,
    notAdded: "تعذّرت إضافة المادة — أعد المحاولة",
    onlyAdded: "أُضيفت المادة، لكن تعذّر إرسال التقرير — اضغط إرسال مرة أخرى",
    notSent: "تعذّر الإرسال — أعد المحاولة",
    sent: "تم الإرسال — بانتظار تأكيد الاستقبال",
    waits: "محفوظ على هذا الجهاز، ويُرسَل عند عودة الاتصال والتطبيق مفتوح.",
  },
};

/**
 * The blank fields of a material that isn't on the list. They are put back once a listed item is
 * chosen, so that no leftover name stays in the form beside it.
 */
const NEW_MATERIAL = { name: "", unit: "", kind: "disposable" as InventoryKind };

/**
 * The empty form, which is the starting draft and what closing or a finished report goes back to.
 * The number starts at "1".
 */
const NOTHING = {
  item: null as InventoryItem | null,
  units: "1",
  note: "",
  patient: null as Patient | null,
  /** The material is not on the list. */
  isNew: false,
  material: NEW_MATERIAL,
};

type UsageFormProps = {
  items: InventoryItem[];
  onAdded: (item: InventoryItem) => void;
  onReported: (report: InventoryUsageEvent) => void;
  onClose: () => void;
};

/**
 * Holds the draft of one usage report and sends it. For a material off the list, sending takes up
 * to three guarded steps: look for a namesake, add the material, report the usage. Each step runs
 * only when the one before it went through.
 */
export function useUsageForm({ items, onAdded, onReported, onClose }: UsageFormProps) {
  const { db, lang, isAr, showToast, showFailure } = useStaff();
  const copy = COPY[lang];
  const [form, setForm] = useDraft(
    "usage",
    NOTHING,
    ({ item, patient, note, material }) =>
      item !== null || patient !== null || isWritten(note + material.name + material.unit),
  );
  // Merges into the newest form and not into the one of this render, so that two changes in a row
  // both stay.
  const change = (changes: Partial<typeof NOTHING>) => setForm((now) => ({ ...now, ...changes }));
  // The material and the report have a reference each, because the first can be saved while the
  // second fails, and then only the report has to be sent again.
  const material = useDraftReference("reference of the used material", isSame(form.material, NEW_MATERIAL));
  const report = useDraftReference("reference of the usage", isSame(form, NOTHING));
  const { busy, save } = useGuardedWrite();

  // Carries the added item out of the guarded write through a variable. It stays null when the
  // write fails, and send stops there.
  async function addMaterial(): Promise<InventoryItem | null> {
    const { name, unit, kind } = form.material;
    // A blank unit is left out altogether: " Gauze " with the unit " " gives the name "Gauze", the
    // quantity 0 and the kind. The quantity is what is in stock, not what was used.
    const fields = { name: name.trim(), quantity: 0, kind, ...(unit.trim() && { unit: unit.trim() }) };
    let added: InventoryItem | null = null;
    await save(
      async () => {
        added = await material.save(fields, db.addInventoryItem, db.updateInventoryItem);
      },
      (error) => whyNotSaved(error, lang, copy.notAdded),
    );
    return added;
  }

  /** People check the number once more: they may mean 3 pieces, and the list counts boxes. */
  async function choose(item: InventoryItem): Promise<void> {
    setForm({ ...form, item, isNew: false, material: NEW_MATERIAL });
    // This waits under the same guard as the writes, because the form is complete now and the next
    // press would send it. The message is shown while the wait still runs.
    const over = save(secondPressOver);
    showFailure(copy.listed(nameWithUnit(item, isAr)));
    await over;
  }

  async function send(): Promise<void> {
    if (busy) return;
    // Zero and fractions give null too, so a plain falsy check is enough.
    const units = readUnits(form.units);
    if (!units) return showFailure(whyNoNumber(form.units, lang, copy.noNumber));
    if (form.isNew && !form.material.name.trim()) return showFailure(copy.noName);
    if (!form.isNew && !form.item) return showFailure(copy.noItem);

    // Looked up right before adding, since a colleague may have listed the same material. If the
    // lookup fails, nothing is added.
    if (form.isNew) {
      let listed: InventoryItem | undefined;
      const isKnown = await save(async () => {
        listed = findNamesake(await othersInStock(db, items, material), form.material);
      });
      if (!isKnown) return;
      if (listed) return choose(listed);
    }

    const item = form.isNew ? await addMaterial() : form.item;
    if (!item) return;
    // From here on the draft names a listed item, so a failed report is repeated without adding
    // the material again. The old form still says isNew, which picks the message about a material
    // that was added alone.
    const sent = form.isNew ? { ...form, item, isNew: false, material: NEW_MATERIAL } : form;
    if (form.isNew) onAdded(item);
    setForm(sent);
    const note = form.note.trim();
    const use = { itemId: item.id, itemName: item.name, units, patientId: form.patient?.id ?? null };
    let isWaiting = false;
    const isTaken = await save(
      async () => {
        const saved = await report.save({ ...use, ...(note && { note }) }, (fields) =>
          reportInventoryUsageDurable(db, fields),
        );
        if (!saved) return;
        // A pending id means that the report is still on this device, so the closing message must
        // not say that it was sent.
        isWaiting = isPendingId(saved.id);
        onReported(saved);
      },
      (error) => (form.isNew ? copy.onlyAdded : whyNotSaved(error, lang, copy.notSent)),
    );
    if (!isTaken) return;
    // Somebody who left the screen meanwhile may have come back and begun another one.
    setForm((now) => (now === sent ? NOTHING : now));
    onClose();
    showToast(isWaiting ? copy.waits : copy.sent);
  }

  function close(): void {
    setForm(NOTHING);
    onClose();
  }

  return { form, change, busy, send, close };
}
