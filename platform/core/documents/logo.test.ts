/*
 * Stores pictures as uploads of one clinic and reads them back with `readLogo`. The cases follow
 * its ways out: the file kept but for its metadata, a PNG drawn anew through `smallPicture`, or
 * null.
 */
import { PhotonImage, resize, SamplingFilter } from "@silvia-odwyer/photon-node";
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { lyingPhoto, PLACE, photo, photoWithPlace } from "../../pictures-fixture.ts";
import { clinics } from "../../seed/people.ts";
import { keepFile } from "../uploads.ts";
import { readLogo } from "./logo.ts";
import { pictureHead } from "./picture-size.ts";

/**
 * The upload belongs to one clinic and is called a PNG whatever the bytes are; `clinicId` only
 * says who asks.
 */
function read(bytes: Uint8Array, clinicId = clinics.nakhla.id) {
  const { platform } = openClinic();
  const upload = { clinicId: clinics.nakhla.id, purpose: "clinic logo", contentType: "image/png" };
  return readLogo(platform, clinicId, keepFile(platform, upload, bytes));
}

const drawn = () => PhotonImage.new_from_byteslice(photo);

test("a small JPEG is used as it is, even if it is called a PNG, but without the place where it was taken", async () => {
  const logo = await read(photoWithPlace);
  expect(logo).toMatchObject({ type: "jpg", width: 600, height: 380 });
  expect(Buffer.from(logo?.bytes ?? []).includes(PLACE)).toBe(false);
});

// The longest side becomes 512: 600 by 380 gives 380 × 512 / 600 = 324. The third has 2,000,000
// pixels, over the limit of 1,000,000, however well its empty pixels are packed.
test.each([
  ["a WebP", () => drawn().get_bytes_webp(), 512, 324],
  ["a large PNG", () => resize(drawn(), 1500, 950, SamplingFilter.Triangle).get_bytes(), 512, 324],
  [
    "a small file of many pixels",
    () => new PhotonImage(new Uint8Array(8_000_000), 2000, 1000).get_bytes(),
    512,
    256,
  ],
  ["a photo that lies on its side", () => lyingPhoto, 324, 512],
])("%s becomes a small PNG, the right way up", async (_what, make, width, height) => {
  const logo = await read(make());
  expect(logo).toMatchObject({ type: "png", width, height });
  expect(pictureHead(Buffer.from(logo?.bytes ?? []))).toEqual({ format: "png", width, height });
});

test("a damaged picture is no logo", async () => {
  expect(await read(photo.subarray(0, 30))).toBeNull();
  // A WebP of 18 bytes: its width would be read at byte 26, which throws and counts as damaged.
  expect(await read(Buffer.from("524946461000000057454250565038200000", "hex"))).toBeNull();
});

test("another clinic's logo is none", async () => {
  expect(await read(photo, clinics.dhifaf.id)).toBeNull();
});
