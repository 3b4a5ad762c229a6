// Pictures for tests.
import { readFileSync } from "node:fs";
import type { openClinic } from "./clinic-fixture.ts";

/** A file of this many bytes that the platform takes for a PNG. */
export function pngOf(bytes: number): Buffer<ArrayBuffer> {
  const file = Buffer.alloc(bytes);
  file.write("\x89PNG\r\n\x1a\n", "latin1");
  file.writeUInt32BE(bytes - 32, 8);
  file.write("IDAT", 12);
  file.write("IEND", bytes - 8);
  return file;
}

/** A real photo, 600 by 380 pixels. */
export const photo = readFileSync(new URL("seed/files/smile-1.jpg", import.meta.url));

/** The same photo with something that a phone has written into it, behind this mark. */
export const photoWith = (mark: number, note: Buffer): Buffer =>
  Buffer.concat([
    photo.subarray(0, 2),
    Buffer.from([255, mark, 0, note.length + 2]),
    note,
    photo.subarray(2),
  ]);

export const PLACE = "33.31 N 44.36 E";
export const photoWithPlace = photoWith(0xfe, Buffer.from(PLACE));

/** Taken with a phone that was held upright, so its picture lies on its side in the file. */
export const lyingPhoto = photoWith(
  0xe1,
  Buffer.from("45786966000049492a0008000000010012010300010000000600000000000000", "hex"),
);

/** Uploads a picture for the public site as its owner does. Answers its id. */
export async function uploadPicture(
  { ask, as }: Pick<ReturnType<typeof openClinic>, "ask" | "as">,
  picture: Buffer = pngOf(60),
  path = "/api/staff/site-content/media/sign-upload",
): Promise<string> {
  const contentType = picture[0] === 0xff ? "image/jpeg" : "image/png";
  const { url, mediaId } = (await as("owner")("POST", path, { contentType, bytes: picture.length })).body;
  await ask("PUT", url, new Uint8Array(picture), { "content-type": contentType });
  return mediaId;
}
