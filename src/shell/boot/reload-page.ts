// Loads the page anew because somebody has pressed for it. If they would lose something, they are asked first.
import { findLosses, reloadUnasked } from "../../data/page-losses.ts";

type Question = (way: "reload" | "goOn" | "signOut") => Promise<boolean>;

let ask: Question | undefined;

/** For the parts of the app in which people write. The first pages do without the code of the question. */
export function setLossQuestion(question: Question): void {
  ask = question;
}

/** True when nothing would be lost with the page, or when the person says that it may be. */
export const mayLosePage: Question = async (way) =>
  findLosses().length === 0 || ask === undefined || ask(way);

/** Ends only if they stay. */
export async function reloadPage(): Promise<void> {
  if (findLosses().length > 0 && !ask) return location.reload(); // the browser asks
  if (await mayLosePage("reload")) await reloadUnasked();
}
