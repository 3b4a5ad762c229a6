// What the buttons do that offer the clinic's newer pages.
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
  if (!areKept && !(await serverAnswers())) return false;
  await reloadPage();
  return true;
}
