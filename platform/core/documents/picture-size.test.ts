/*
 * Gives `pictureHead` handwritten first bytes, without a whole picture behind them, and checks the
 * format and size it reads.
 */
import { expect, test } from "vitest";
import { pictureHead } from "./picture-size.ts";

const png = (size: string) => `89504e470d0a1a0a0000000d49484452${size}0806000000`;

// In the first JPEG, the segment at byte 2 has length 4, so the next begins at 2 + 2 + 4 = 8. The
// last PNG has 400,000,000 pixels, over the 25,000,000 allowed.
test.each([
  { what: "a PNG", bytes: png("0000002000000010"), head: { format: "png", width: 32, height: 16 } },
  {
    what: "a JPEG",
    bytes: "ffd8ffe00004ffffffc00011080010002003",
    head: { format: "jpeg", width: 32, height: 16 },
  },
  {
    what: "a JPEG with bytes that only fill",
    bytes: "ffd8ffffffe00004ffffffffc00011080010002003",
    head: { format: "jpeg", width: 32, height: 16 },
  },
  { what: "a WebP that ends too soon", bytes: "524946461000000057454250565038200000", head: null },
  { what: "a PNG of 20,000 by 20,000 pixels", bytes: png("00004e2000004e20"), head: null },
])("$what is read as what it is, and used if it can be unpacked", ({ bytes, head }) => {
  expect(pictureHead(Buffer.from(bytes, "hex"))).toEqual(head);
});
