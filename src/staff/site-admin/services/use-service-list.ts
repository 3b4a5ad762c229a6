// The list of services. Before a price is saved that may be meant in thousands of dinars, as in the ledger, its form asks.
import { useEffect, useState } from "react";
import { inDinars } from "../../../data/tables/money.ts";
import { isDoubtfulAmount } from "../../../data/tables/typed-number.ts";
import { useAmountQuestion } from "../../staff-kit/ledger/use-amount-question.ts";
import type { OnDirtyChange } from "../parts/unsaved.ts";
import { useContentList } from "../parts/use-content-list.ts";
import { SERVICES } from "./service-kind.ts";

export type ServiceList = ReturnType<typeof useServiceList>;

export function useServiceList(onDirtyChange?: OnDirtyChange) {
  const list = useContentList(SERVICES, onDirtyChange);
  const { edited, added, items } = list;
  /** One form is open at a time. */
  const form = edited ?? added;
  const save = edited ? list.save : list.create;
  const price = Number(form?.draft.priceIqd);
  const thousands = useAmountQuestion(`${edited?.id} ${price}`);
  const [isAnswered, noteAnswer] = useState(false);

  // The answer stands in the form by now.
  useEffect(() => {
    if (!isAnswered) return;
    noteAnswer(false);
    void save();
  });

  async function saveUnlessDoubtful(): Promise<void> {
    const isNew = price !== items.find(({ id }) => id === edited?.id)?.priceIqd;
    if (isNew && isDoubtfulAmount(price) && !thousands.isConfirmed) thousands.ask();
    else await save();
  }

  return {
    ...list,
    save: saveUnlessDoubtful,
    create: saveUnlessDoubtful,
    /** What the open form asks about its price. */
    question: thousands.isAsked && {
      price,
      onAnswer(inThousands: number): void {
        const meant = inDinars(inThousands);
        form?.change({ priceIqd: String(meant) });
        thousands.settle(`${edited?.id} ${meant}`);
        noteAnswer(true);
      },
    },
  };
}
