// Reads the invoices that the screen lists. All that match are read in any case. Those that need attention are mostly among
// the newest of them, and so known without a network too. If there are others, the clinic is asked for just these.
import { useMemo, useState } from "react";
import type { InvoiceQuery } from "../../data/clinic-data/invoices.ts";
import type { Invoice } from "../../data/records/billing.ts";
import { type Read, useRead } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import {
  hasUrgentBeyond,
  type InvoicePage,
  loadInvoicePage,
  urgentOf,
  withoutPaid,
  withSums,
} from "./invoice-rows.ts";

type ShownInvoices = {
  /** How the shown list is read. */
  read: Read<InvoicePage>;
  /** Undefined until it is read. */
  page: InvoicePage | undefined;
  /** Until then, what was shown before. */
  last: InvoicePage | undefined;
  /** Nothing matches, whether it needs attention or not. */
  isNothingFound: boolean;
  reload: () => void;
  /** Shows an invoice whose sums have changed, and reads again. One that is paid leaves those that need attention. */
  change: (now: Invoice) => void;
};

export function useInvoicePage(query: InvoiceQuery, isAttentionOnly: boolean): ShownInvoices {
  const { lang, isAr } = useStaff();
  const question = `clinic invoices ${lang} ${query.from} ${query.q}`;
  const all = useRead(question, () => loadInvoicePage(query, isAr));
  const isBeyond = isAttentionOnly && all.value !== undefined && hasUrgentBeyond(all.value);
  const urgent = useRead(isBeyond ? `${question} attention` : null, async () =>
    withoutPaid(await loadInvoicePage({ ...query, status: "attention" }, isAr)),
  );
  const read = isBeyond ? urgent : all;
  const { value } = read;
  const page = useMemo(
    () => (value && isAttentionOnly && !isBeyond ? urgentOf(value) : value),
    [value, isAttentionOnly, isBeyond],
  );
  const [last, keep] = useState(page);
  if (page && page !== last) keep(page);
  return {
    read,
    page,
    last,
    isNothingFound: all.value?.matched === 0,
    reload() {
      void all.reload();
      void urgent.reload();
    },
    change(now) {
      all.change((page) => withSums(page, now));
      urgent.change((page) => withoutPaid(withSums(page, now)));
    },
  };
}
