/*
 * Checks the fallback in the letterhead: a logo with too many pixels gives none, until an app icon
 * is there to take its place.
 */
import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { keepFile } from "../../core/uploads.ts";
import { clinics } from "../../seed/people.ts";
import { setAppIcons, setLogo } from "../site/brand-record.ts";
import { letterheadOf } from "./letterhead.ts";

test("a logo that is too large for papers is shown as the app's icon", async () => {
  const { platform } = openClinic();
  const clinicId = clinics.nakhla.id;
  const keep = (bytes: Uint8Array) =>
    keepFile(platform, { clinicId, purpose: "clinic logo", contentType: "image/png" }, bytes);
  const icon = readFileSync(new URL("../../../public/icons/icon-512.png", import.meta.url));
  const photo = Buffer.from(icon);
  // Bytes 16 and 20 hold a PNG's width and height, so the small icon file now claims 8000 by 6000.
  photo.writeUInt32BE(8000, 16);
  photo.writeUInt32BE(6000, 20);
  setLogo(platform, clinicId, keep(photo));
  expect((await letterheadOf(platform, clinicId, "ar")).logo).toBeNull();
  // Only the 512 icon is read for papers, so the other may stay empty.
  setAppIcons(platform, clinicId, { i192: "", i512: keep(icon) });
  expect((await letterheadOf(platform, clinicId, "ar")).logo).toMatchObject({ width: 512, height: 512 });
});
