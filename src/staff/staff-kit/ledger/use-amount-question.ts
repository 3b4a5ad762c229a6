// A form asks once whether a sum was meant as it is typed, in dinars or in thousands (`PriceQuestion`).
import { useState } from "react";

/** `typed` is the sum as it stands in the form, with the form's name if there are several. */
export function useAmountQuestion(typed: string) {
  const [asked, askAbout] = useState<string | null>(null);
  const [confirmed, confirm] = useState<string | null>(null);
  // Whoever types 25000 over it, or in the next form, comes by 25 once more. An answer is for one form, too.
  if (asked !== null && asked !== typed) askAbout(null);
  if (confirmed !== null && confirmed !== typed) confirm(null);
  return {
    isAsked: asked === typed,
    isConfirmed: confirmed === typed,
    ask: () => askAbout(typed),
    /** `meant`: what is typed from now on. */
    settle(meant: string): void {
      askAbout(null);
      confirm(meant);
    },
  };
}
