// The price in a form that takes whole dinars. Before the form is saved, it refuses part of a dinar, and asks about a new
// price that may be meant in thousands, as in the ledger.
import { useEffect, useState } from "react";
import { inDinars } from "../../../data/tables/money.ts";
import { isDoubtfulAmount } from "../../../data/tables/typed-number.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useAmountQuestion } from "./use-amount-question.ts";

const COPY = {
  en: { inDinars: "The price is in whole dinars, such as 25,500." },
  ar: { inDinars: "السعر بالدينار ومن دون كسور، مثل ٢٥٬٥٠٠." },
};

type DinarPrice = {
  /** Whose price it is; nothing for something new. */
  id: string | undefined;
  /** As `typedDigits` leaves it. */
  typed: string;
  /** What the clinic has. */
  stored: number | null | undefined;
  change: (typed: string) => void;
  save: () => Promise<void>;
};

export function useDinarPrice({ id, typed, stored, change, save }: DinarPrice) {
  const { lang, showFailure, closeFailure } = useStaff();
  const price = Number(typed);
  const thousands = useAmountQuestion(`${id} ${price}`);
  const [isAnswered, noteAnswer] = useState(false);

  // The answer stands in the form by now.
  useEffect(() => {
    if (!isAnswered) return;
    noteAnswer(false);
    void save();
  });

  return {
    /** Saves the form, unless something is wrong with its price. */
    async save(): Promise<void> {
      closeFailure();
      if (!Number.isInteger(price)) return showFailure(COPY[lang].inDinars);
      const isNew = price !== stored;
      if (isNew && isDoubtfulAmount(price) && !thousands.isConfirmed) thousands.ask();
      else await save();
    },
    /** What the form asks, for `PriceQuestion`. */
    question: thousands.isAsked && {
      price,
      onAnswer(inThousands: number): void {
        const meant = inDinars(inThousands);
        change(String(meant));
        thousands.settle(`${id} ${meant}`);
        noteAnswer(true);
      },
    },
  };
}
