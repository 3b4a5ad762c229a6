// What the buttons do that offer the clinic's newer pages.
import { PAGE_WAIT_MS } from "../../data/requests/kept-page.ts";
import { reloadPage } from "./reload-page.ts";
import { serverAnswers } from "./update-reload.ts";

let keepNewPages: () => Promise<boolean> = async () => false;

/** `keep` answers whether the device has the clinic's newer pages. Then a reload opens them on any line. */
export function setKeepNewPages(keep: typeof keepNewPages): void {
  keepNewPages = keep;
}

/** Answers false when neither the clinic nor the device has pages to open. Then this one stays. */
export async function reloadForUpdate(): Promise<boolean> {
  const areKept = await keepNewPages().catch(() => false);
  // If the clinic takes longer, the device would open its old pages again.
  if (!areKept && !(await serverAnswers(PAGE_WAIT_MS))) return false;
  await reloadPage();
  return true;
}
