/*
 * Checks the sentences at counts where the Arabic wording changes: 1, 2, 3 to 10, 11 and 100 take
 * different forms, and 104 returns to the form of 3, because its last two digits decide.
 */
import { expect, test } from "vitest";
import { unsentChanges } from "./leave-question.ts";

test.each([
  [1, "تغيير واحد لم يُرسل بعد", "1 change hasn’t been sent yet"],
  [2, "تغييران لم يُرسلا بعد", "2 changes haven’t been sent yet"],
  [3, "3 تغييرات لم تُرسل بعد", "3 changes haven’t been sent yet"],
  [10, "10 تغييرات لم تُرسل بعد", "10 changes haven’t been sent yet"],
  [11, "11 تغييراً لم تُرسل بعد", "11 changes haven’t been sent yet"],
  [100, "100 تغيير لم تُرسل بعد", "100 changes haven’t been sent yet"],
  [104, "104 تغييرات لم تُرسل بعد", "104 changes haven’t been sent yet"],
])("%i in words", (count, ar, en) => {
  expect(unsentChanges.ar(count)).toBe(ar);
  expect(unsentChanges.en(count)).toBe(en);
});
