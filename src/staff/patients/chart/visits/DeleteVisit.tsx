// Asks before a visit is deleted, and says what is deleted with it.
import type { Visit } from "../../../../data/records/patients.ts";
import { counted } from "../../../../data/tables/counted.ts";
import { fmtInvoiceNo } from "../../../../data/tables/invoice-words.ts";
import { hasText } from "../../../../data/tables/visit-texts.ts";
import { allLinesOf } from "../../../staff-kit/ledger/ledger-lines.ts";
import { DeleteQuestion } from "../../../staff-kit/sections/DeleteQuestion.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import type { PageWrites } from "./use-visit-writes.ts";

/**
 * The two languages need the same keys, since the component reads them through COPY[lang]. Arabic
 * has more plural forms than English, and its forms for one and two spell the number out, so they
 * hold no {n}.
 */
const COPY = {
  en: {
    with: "Deleted with it: {parts}.",
    text: "what is written on it",
    items: counted("en", { one: "{n} invoice item", other: "{n} invoice items" }),
    invoice: "invoice {no} with its payments",
  },
  ar: {
    with: "يُحذف معها: {parts}.",
    text: "ما كُتب فيها",
    items: counted("ar", {
      one: "بند فاتورة واحد",
      two: "بندا فاتورة",
      few: "{n} بنود فاتورة",
      other: "{n} بند فاتورة",
    }),
    invoice: "الفاتورة رقم {no} مع دفعاتها",
  },
};

export function DeleteVisit({ visit, writes }: { visit: Visit; writes: PageWrites }) {
  const { lang, t } = useStaff();
  const { mx } = useChart().records;
  const copy = COPY[lang];
  // Until the ledger has been read, an empty object is searched for lines of this visit.
  const items = allLinesOf(mx.last ?? {}, visit.id).length;
  // Each condition yields false or a phrase, and the filter keeps the phrases. The invoice is
  // tested against null, so a number of 0 would still be named. A visit with text and items but no
  // invoice keeps two parts, which ListFormat joins with "and" in English.
  const parts = [
    hasText(visit) && copy.text,
    items > 0 && copy.items(items),
    visit.invoiceNo !== null && copy.invoice.replace("{no}", fmtInvoiceNo(visit.invoiceNo)),
  ].filter((part) => part !== false);
  return (
    <DeleteQuestion
      question={t.deleteVisitConfirm}
      more={parts.length > 0 ? copy.with.replace("{parts}", new Intl.ListFormat(lang).format(parts)) : ""}
      busy={writes.busy}
      onYes={() => void writes.remove(visit.id)}
      onNo={() => writes.ask(null)}
    />
  );
}
