/*
 * Feeds telHref numbers with spaces, dashes, other digits and an invisible mark: 104 has three
 * digits and gets null, 1044 a link.
 */
import { expect, test } from "vitest";
import { telHref } from "./tel-href.ts";

test.each([
  ["0770 123-4567", "tel:07701234567"],
  ["٠٧٧٠ ١٢٣ ٤٥٦٧", "tel:07701234567"],
  [" +۹۶۴ 770 123 4567", "tel:+9647701234567"],
  ["\u200e+964 770 123 4567", "tel:+9647701234567"],
  ["0770 123 4567 + 12", "tel:0770123456712"],
  ["104", null],
  ["1044", "tel:1044"],
  [null, null],
])("%s is called by %s", (phone, href) => {
  expect(telHref(phone)).toBe(href);
});
