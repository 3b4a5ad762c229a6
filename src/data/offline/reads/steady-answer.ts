import { isSame } from "../../is-same.ts";

/**
 * Asks the clinic, and shows its answer with what waits on this device. When something was made, sent or refused
 * meanwhile, nobody knows whether the answer includes it: then the clinic is asked again.
 */
export async function steadyAnswer<Told, Waiting, Shown>(
  ask: () => Promise<Told>,
  listWaiting: () => Promise<Waiting>,
  show: (told: Told, waiting: Waiting) => Shown,
): Promise<{ told: Told; shown: Shown }> {
  for (;;) {
    const before = await listWaiting();
    const told = await ask();
    const shown = show(told, await listWaiting());
    if (isSame(shown, show(told, before))) return { told, shown };
  }
}
