// Among Arabic words a number that is written in groups, as phones are, would show its last group first.
import type { ReactNode } from "react";

const IN_GROUPS = /(\d+(?: \d+)+)/;

/** The text as it is, with such numbers set from left to right. */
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
