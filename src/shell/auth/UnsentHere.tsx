// The sign-in says which kinds of changes were never sent from this device. A colleague who was dismissed can't send them any
// more, and without a word the clinic would ask a patient for the same money again.
import { useCallback, useEffect, useState } from "react";
import { dropUnsent } from "../../data/offline/device/wipe.ts";
import { type LeftUnsent, readLeftUnsent, type UnsentKind } from "../../data/offline/left-unsent.ts";
import { counted } from "../../data/tables/counted.ts";
import { useAskingButton } from "../../kit/use-asking-button.ts";
import type { Lang } from "../boot/language.ts";
import { probeAccountExists } from "./email-probe.ts";
import { DoorButton } from "./FrontDoor.tsx";
import styles from "./StaffLogin.module.css";

/** What a change is called here. Those that nobody misses have no name, such as an alert that was read. */
const NAMES: Record<UnsentKind, keyof typeof COPY.en.kinds | null> = {
  "invoice:createPayment": "payment",
  refund: "refund",
  "patients:addPatient": "patient",
  updatePatient: "file",
  addAnnotation: "note",
  "chat:addComms": "message",
  "arrival:markArrived": "arrival",
  "booking:approve": "request",
  "booking:decline": "request",
  addMxItem: "charge",
  updateMxItem: "charge",
  removeMxItem: "charge",
  "rx:patchRegimen": "prescription",
  putTooth: "tooth",
  clearTooth: "tooth",
  "inventory:reportUsage": "stock",
  markNotificationRead: null,
  markNotificationDone: null,
  markNotificationPinned: null,
};

/**
 * Both languages need the same keys under `kinds`, because NAMES stores one key for either
 * language and namesOf looks it up in whichever is shown. Each entry is a function of the count,
 * so a new kind needs its plural forms here in both languages and its key in NAMES.
 */
const COPY = {
  en: {
    never: "Never sent from this device: ",
    mayReturn:
      "They are sent once whoever recorded them signs in here again. If that’s no longer possible, tell the clinic.",
    isGone:
      "The account that recorded them no longer exists. If the clinic gives this person a new one, they can send them after signing in here. Otherwise tell the clinic.",
    drop: "Delete them from this device",
    dropForGood: "Delete for good?",
    kinds: {
      payment: counted("en", { one: "a payment", other: "{n} payments" }),
      refund: counted("en", { one: "a refund", other: "{n} refunds" }),
      patient: counted("en", { one: "a new patient", other: "{n} new patients" }),
      file: counted("en", { one: "a change to a patient’s file", other: "{n} changes to patients’ files" }),
      note: counted("en", { one: "a note", other: "{n} notes" }),
      message: counted("en", { one: "a message", other: "{n} messages" }),
      arrival: counted("en", { one: "an arrival", other: "{n} arrivals" }),
      request: counted("en", {
        one: "an answer to a booking request",
        other: "{n} answers to booking requests",
      }),
      charge: counted("en", { one: "a change to an invoice", other: "{n} changes to invoices" }),
      prescription: counted("en", {
        one: "a change to a prescription",
        other: "{n} changes to prescriptions",
      }),
      tooth: counted("en", { one: "a tooth’s state", other: "the state of {n} teeth" }),
      stock: counted("en", { one: "a report of used stock", other: "{n} reports of used stock" }),
    },
  },
  ar: {
    never: "تغييرات لم تُرسل من هذا الجهاز: ",
    mayReturn: "تُرسل تلقائياً حين يسجّل صاحبها الدخول هنا مرة أخرى. إذا لم يعد ذلك ممكناً، فأخبر العيادة بها.",
    isGone:
      "الحساب الذي سُجّلت به لم يعد موجوداً. إذا أعطت العيادة صاحبها حساباً جديداً، يمكنه إرسالها بعد تسجيل الدخول هنا. وإلا فأخبر العيادة بها.",
    drop: "حذفها من هذا الجهاز",
    dropForGood: "حذفها نهائياً؟",
    kinds: {
      payment: counted("ar", { one: "دفعة", two: "دفعتان", few: "{n} دفعات", other: "{n} دفعة" }),
      refund: counted("ar", {
        one: "مبلغ مُسترد",
        two: "مبلغان مُستردان",
        few: "{n} مبالغ مُستردة",
        many: "{n} مبلغاً مُسترداً",
        other: "{n} مبلغ مُسترد",
      }),
      patient: counted("ar", {
        one: "مريض جديد",
        two: "مريضان جديدان",
        few: "{n} مرضى جدد",
        many: "{n} مريضاً جديداً",
        other: "{n} مريض جديد",
      }),
      file: counted("ar", {
        one: "تعديل في ملف مريض",
        two: "تعديلان في ملفات المرضى",
        few: "{n} تعديلات في ملفات المرضى",
        many: "{n} تعديلاً في ملفات المرضى",
        other: "{n} تعديل في ملفات المرضى",
      }),
      note: counted("ar", { one: "ملاحظة", two: "ملاحظتان", few: "{n} ملاحظات", other: "{n} ملاحظة" }),
      message: counted("ar", { one: "رسالة", two: "رسالتان", few: "{n} رسائل", other: "{n} رسالة" }),
      arrival: counted("ar", {
        one: "وصول مريض",
        two: "وصول مريضين",
        few: "وصول {n} مرضى",
        many: "وصول {n} مريضاً",
        other: "وصول {n} مريض",
      }),
      request: counted("ar", {
        one: "رد على طلب حجز",
        two: "ردّان على طلبات حجز",
        few: "{n} ردود على طلبات حجز",
        many: "{n} رداً على طلبات حجز",
        other: "{n} رد على طلبات حجز",
      }),
      charge: counted("ar", {
        one: "تعديل في فاتورة",
        two: "تعديلان في الفواتير",
        few: "{n} تعديلات في الفواتير",
        many: "{n} تعديلاً في الفواتير",
        other: "{n} تعديل في الفواتير",
      }),
      prescription: counted("ar", {
        one: "تعديل في وصفة",
        two: "تعديلان في الوصفات",
        few: "{n} تعديلات في الوصفات",
        many: "{n} تعديلاً في الوصفات",
        other: "{n} تعديل في الوصفات",
      }),
      tooth: counted("ar", {
        one: "حالة سن",
        two: "حالة سنّين",
        few: "حالة {n} أسنان",
        many: "حالة {n} سناً",
        other: "حالة {n} سن",
      }),
      stock: counted("ar", {
        one: "صرف من المخزون",
        two: "عمليتا صرف من المخزون",
        few: "{n} عمليات صرف من المخزون",
        other: "{n} عملية صرف من المخزون",
      }),
    },
  },
};

/**
 * What the device reports about one store of unsent changes, joined with a verdict that findLeft
 * works out anew on each lookup.
 */
type Left = LeftUnsent & {
  /** Whoever recorded it can't sign in again. */
  isGone: boolean;
};

/**
 * Resolves to one entry for each one that readLeftUnsent reports, in the same order. The list
 * arrives as a whole, so the slowest probe decides when anything is shown; a probe gives up after
 * 8 seconds and then counts as "unknown".
 */
async function findLeft(): Promise<Left[]> {
  const all = (await readLeftUnsent()).map(async (left) => {
    // A failed probe can't reject here, because probeAccountExists turns every failure into
    // "unknown". Only the reading of the device can make findLeft fail.
    const found = await Promise.all(left.accounts.map(probeAccountExists));
    // This verdict unlocks the delete button, so it needs proof for each account: "missing" with
    // "unknown" gives false, and so does a device that is offline. The length is checked because
    // `every` is true for an empty list, which would declare changes without a known account to be
    // abandoned.
    return { ...left, isGone: found.length > 0 && found.every((each) => each === "missing") };
  });
  return Promise.all(all);
}

/**
 * Shows one panel for each store that holds changes with a name. Until the first lookup has
 * finished the list is empty and nothing is rendered.
 */
export function UnsentHere({ lang }: { lang: Lang }) {
  const t = COPY[lang];
  const [all, setAll] = useState<Left[]>([]);
  // The `scope.db` of the panel whose delete button was pressed once. As there is one value for
  // all panels, arming a second one disarms the first.
  const [armed, setArmed] = useState<string | null>(null);
  // A failed lookup is swallowed and leaves the list as it was, so the sign-in works on without
  // this notice. `void` keeps the promise from being returned, since an effect may return only a
  // cleanup function. The empty dependencies keep the function the same, otherwise the effect
  // below would look again after each render.
  const look = useCallback(() => void findLeft().then(setAll, () => {}), []);
  useEffect(look, [look]);

  return all.map(({ scope, kinds, isGone }) => {
    const what = namesOf(kinds, lang);
    // Empty when all the kinds are ones without a name, such as a single `markNotificationRead`.
    // Then there is no panel, and no button to delete them either.
    if (!what) return null;
    const isArmed = armed === scope.db;
    // Deleting is offered only when the accounts are gone, because otherwise the owner can still
    // sign in and send the changes. The first press arms the button, the second deletes and then
    // looks again, so the panels follow what is really left on the device and not an edited copy
    // of the list.
    return (
      <div key={scope.db} role="alert" className={styles.panel} data-unsent-here="">
        <p>
          {t.never}
          <strong>{what}</strong>
        </p>
        <p>{isGone ? t.isGone : t.mayReturn}</p>
        {isGone && (
          <DropButton
            isArmed={isArmed}
            onPress={() => (isArmed ? void dropUnsent(scope).then(look) : setArmed(scope.db))}
          >
            {isArmed ? t.dropForGood : t.drop}
          </DropButton>
        )}
      </div>
    );
  });
}

/**
 * The button keeps no state of its own: the parent decides from `isArmed` what a press does and
 * which label is passed as `children`.
 */
type DropButtonProps = { isArmed: boolean; onPress: () => void; children: string };

/**
 * A component of its own because useAskingButton is a hook. UnsentHere renders the button inside a
 * loop and under a condition, where the number of hook calls would change between renders.
 */
const DropButton = ({ isArmed, onPress, children }: DropButtonProps) => (
  <DoorButton look="quiet" {...useAskingButton(isArmed, onPress)}>
    {children}
  </DoorButton>
);

/**
 * Puts the changes into words, counted by name and not by kind. For example `addMxItem`,
 * `updatePatient`, `removeMxItem` become charge 2 and file 1, and so two phrases instead of three.
 */
function namesOf(kinds: UnsentKind[], lang: Lang): string {
  // A Map keeps the order of insertion, so the phrases stand in the order in which each name first
  // occurred.
  const counts = new Map<keyof typeof COPY.en.kinds, number>();
  for (const kind of kinds) {
    const name = NAMES[kind];
    // Kinds whose name is null drop out here and are not counted anywhere.
    if (name) counts.set(name, (counts.get(name) ?? 0) + 1);
  }
  const parts = [...counts].map(([name, count]) => COPY[lang].kinds[name](count));
  // Joins the phrases with the commas and the "and" of the language. No phrases give an empty
  // string, which UnsentHere takes as the sign to show nothing.
  return new Intl.ListFormat(lang).format(parts);
}
