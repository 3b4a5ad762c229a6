// Usernames for patients: the first name in plain Latin letters, and six digits. There is no password, and many people
// know a patient's phone number. So the digits are random, and too many to try out.
import { randomInt } from "node:crypto";
import { firstName } from "../../../src/data/tables/first-name.ts";

const letters: Record<string, string> = {
  ...{ ا: "a", أ: "a", إ: "i", آ: "a", ء: "", ؤ: "u", ئ: "i", ى: "a", ة: "a" },
  ...{ ب: "b", ت: "t", ث: "th", ج: "j", ح: "h", خ: "kh", د: "d", ذ: "th", ر: "r", ز: "z", س: "s", ش: "sh" },
  ...{ ص: "s", ض: "d", ط: "t", ظ: "th", ع: "a", غ: "gh", ف: "f", ق: "q", ك: "k", ل: "l", م: "m", ن: "n" },
  ...{ ه: "h", و: "u", ي: "i", پ: "p", چ: "ch", ژ: "zh", ڤ: "v", ک: "k", گ: "g", ی: "i" },
};

/** Draws again while `isTaken` answers true. */
export function drawUsername(fullName: string, isTaken: (username: string) => boolean): string {
  const username = `${latinName(fullName)}${randomInt(100_000, 1_000_000)}`;
  return isTaken(username) ? drawUsername(fullName, isTaken) : username;
}

/** The first name in Latin letters, or "p" when none can be made of it. */
function latinName(fullName: string): string {
  const first = firstName(fullName).toLowerCase();
  const consonantFirst = first.replace(/^و/, "w").replace(/^[يی]/, "y");
  const latin = [...consonantFirst.normalize("NFC")].map((letter) => letters[letter] ?? letter).join("");
  return (
    latin
      .normalize("NFD")
      .replace(/[^a-z]/g, "")
      .slice(0, 12) || "p"
  );
}
