import { readFileSync } from "node:fs";
import { PhotonImage, resize, SamplingFilter } from "@silvia-odwyer/photon-node";
import { expect, test } from "vitest";
import { clinics } from "../../seed/people.ts";
import { openClinic } from "../../test-clinic.ts";
import { keepFile } from "../uploads.ts";
import { readLogo } from "./logo.ts";
import { pictureHead } from "./picture-size.ts";

function read(bytes: Uint8Array) {
  const { platform } = openClinic();
  const upload = { clinicId: clinics.nakhla.id, purpose: "clinic logo", contentType: "image/png" };
  return readLogo(platform, keepFile(platform, upload, bytes));
}

const png = (size: string) => `89504e470d0a1a0a0000000d49484452${size}0806000000`;

test.each([
  { what: "a PNG", bytes: png("0000002000000010"), logo: { type: "png", width: 32, height: 16 } },
  {
    what: "a JPEG that is called a PNG",
    bytes: "ffd8ffe00004ffffffc00011080010002003",
    logo: { type: "jpg", width: 32, height: 16 },
  },
  {
    what: "a JPEG with bytes that only fill",
    bytes: "ffd8ffffffe00004ffffffffc00011080010002003",
    logo: { type: "jpg", width: 32, height: 16 },
  },
  { what: "a WebP that is called a PNG", bytes: "524946461000000057454250565038200000", logo: null },
  { what: "a PNG of 20,000 by 20,000 pixels", bytes: png("00004e2000004e20"), logo: null },
])("$what is read as what it is, and used if documents can hold it", async ({ bytes, logo }) => {
  const found = await read(Buffer.from(bytes, "hex"));
  expect(found && { type: found.type, width: found.width, height: found.height }).toEqual(logo);
});

test.each(["a WebP", "a large PNG"])("%s becomes a small PNG", async (what) => {
  const photo = PhotonImage.new_from_byteslice(
    readFileSync(new URL("../../seed/files/smile-1.jpg", import.meta.url)),
  );
  const large = resize(photo, 1500, 950, SamplingFilter.Triangle);
  const logo = await read(what === "a WebP" ? photo.get_bytes_webp() : large.get_bytes());
  expect(logo).toMatchObject({ type: "png", width: 512, height: 324 });
  expect(pictureHead(Buffer.from(logo?.bytes ?? []))).toEqual({ format: "png", width: 512, height: 324 });
});
