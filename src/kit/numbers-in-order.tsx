// In Arabic text, a number written in groups, such as a phone number, would show its last group first.
import type { ReactNode } from "react";

const IN_GROUPS = /(\d+(?: \d+)+)/;

/** Returns the text with such numbers set from left to right. */
export const numbersInOrder = (text: string): ReactNode[] =>
  text.split(IN_GROUPS).map((part) =>
    IN_GROUPS.test(part) ? (
      <bdi key={part} dir="ltr">
        {part}
      </bdi>
    ) : (
      part
    ),
  );
