// Prints the open invoice alone. `print.css` prints what is marked as a paper. The invoice has that mark only while it is
// printed, because receipts, which are papers too, open over it.
import { useEffect, useRef, useState } from "react";
import "../../staff-kit/papers/frame/print.css";
import { whenDrawn } from "../../staff-kit/papers/frame/when-drawn.ts";

/** Colleagues may have changed or deleted the invoice since it was opened: `isReady` counts once all has been read again. */
export function useInvoicePrint(isReady: boolean, readAgain: () => Promise<void>, onFailed: () => void) {
  const latest = useRef(isReady);
  latest.current = isReady;
  const sheet = useRef<HTMLDivElement>(null);
  const [isPrinting, setPrinting] = useState(false);

  // Also for the browser's own command, and for browsers whose `print` returns before the pages are drawn.
  useEffect(() => {
    const begin = () => void (document.querySelector("[data-paper-sheet]") || mark(sheet.current, true));
    const end = () => mark(sheet.current, false);
    window.addEventListener("beforeprint", begin);
    window.addEventListener("afterprint", end);
    return () => {
      window.removeEventListener("beforeprint", begin);
      window.removeEventListener("afterprint", end);
    };
  }, []);

  async function print(): Promise<void> {
    const printed = sheet.current;
    setPrinting(true);
    await readAgain();
    mark(printed, true);
    try {
      await whenDrawn();
      // If somebody has closed the invoice meanwhile, or opened a receipt over it, the page would print something else.
      const [paper, another] = document.querySelectorAll("[data-paper-sheet]");
      if (paper && paper === printed && !another && latest.current) window.print();
    } catch {
      onFailed();
    } finally {
      mark(printed, false);
      setPrinting(false);
    }
  }

  return { sheet, isPrinting, print: () => void print() };
}

function mark(sheet: HTMLElement | null, isPrinted: boolean): void {
  sheet?.toggleAttribute("data-paper-sheet", isPrinted);
  if (isPrinted) document.body.dataset.invPrinting = "1";
  else delete document.body.dataset.invPrinting;
}
