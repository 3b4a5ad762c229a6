// A form asks once whether a sum was meant as it is typed, in dinars or in thousands (`PriceQuestion`).
import { useState } from "react";

/** `typed` is the sum as it stands in the form, with the form's name if there are several. */
export function useAmountQuestion(typed: string) {
  const [asked, askAbout] = useState<string | null>(null);
  const [confirmed, confirm] = useState<string | null>(null);
  // Question and answer are for what stands there now. Somebody who types 25000 has 25 there for a moment, also in the next form.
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
