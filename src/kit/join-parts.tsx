// A line of several parts, such as "سارة علي · arrived · 14:05". Each part has a direction of its own, so that a Latin
// name or a number doesn't change the order of the Arabic around it.
import { Fragment, type ReactElement, type ReactNode } from "react";

/** Leaves out empty parts. */
export const joinParts = (
  parts: (ReactElement | string | number | null | undefined)[],
  sign = "·",
): ReactNode[] =>
  parts
    .map((part) => (typeof part === "object" ? part : `${part ?? ""}`.trim()))
    .filter(Boolean)
    .map((part, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: two parts may say the same
      <Fragment key={place}>
        {place > 0 && ` ${sign} `}
        <bdi>{part}</bdi>
      </Fragment>
    ));
