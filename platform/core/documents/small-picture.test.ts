/*
 * Sends pictures through `smallPicture` and checks three things: that they come out upright, that
 * their size is judged before they are unpacked, and that a slow one holds up no other clinic.
 */
import { expect, test } from "vitest";
import { lyingPhoto, photo } from "../../pictures-fixture.ts";
import { smallPicture } from "./small-picture.ts";

/** One pixel. */
const webp = Buffer.from("UklGRhoAAABXRUJQVlA4TA0AAAAvAAAAEAcQERGIiP4HAA==", "base64");
/**
 * 1200 is more than the photo's longest side, so its size stays 600 by 380.
 */
const makeSmall = (picture: Uint8Array) => smallPicture("a clinic", { picture, longest: 1200, type: "jpg" });

test("a photo stands upright in the document, however the phone was held", async () => {
  expect(await makeSmall(photo)).toMatchObject({ width: 600, height: 380 });
  expect(await makeSmall(lyingPhoto)).toMatchObject({ width: 380, height: 600 });
});

test("a small file whose picture would fill the memory is not unpacked", async () => {
  // One says that all is one pixel large, the other that its picture has 6000 by 6000.
  const whole = Buffer.from(`VP8X\n${"\0".repeat(13)}`);
  // A copy, so that `webp` stays whole for the last check.
  const picture = Buffer.from(webp.subarray(12));
  // Both sides are stored less one, in 14 bits each: 5999 means 6000, and 36,000,000 pixels are
  // over the limit of 25,000,000.
  picture.writeUInt32LE((5999 | (5999 << 14)) >>> 0, 9);
  expect(await makeSmall(Buffer.concat([webp.subarray(0, 12), picture]))).toBeNull();
  expect(await makeSmall(Buffer.concat([webp.subarray(0, 12), whole, picture]))).toBeNull();
  expect(await makeSmall(Buffer.concat([webp.subarray(0, 12), whole, webp.subarray(12)]))).not.toBeNull();
});

test("a picture that takes far too long is given up, and only its own clinic's papers wait for it", async () => {
  // 5000 by 5000 is exactly 25,000,000 pixels, the most that `pictureHead` lets through, so the
  // work really begins.
  const side = 5000;
  const picture = Buffer.alloc(54 + side * side * 3);
  picture.write("BM");
  for (const [place, number] of [
    [10, 54],
    [14, 40],
    [18, side],
    [22, side],
    [26, 1 | (24 << 16)],
  ] as const)
    picture.writeUInt32LE(number, place);
  // One pixel less than the side makes the picture be resized at nearly full size.
  const slow = smallPicture("one clinic", { picture, longest: side - 1, type: "png", isOnWhite: true });
  const first = await Promise.race([
    slow.then(() => "the slow one"),
    makeSmall(photo).then(() => "the other"),
  ]);
  expect([first, await slow]).toEqual(["the other", null]);
});
