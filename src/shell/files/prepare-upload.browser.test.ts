/*
 * Checks how pictures and films are prepared for upload, with real pictures and films made in the
 * browser itself. A canvas painted half red and half blue is the source of the photos and the
 * film, and the result is decoded again to compare its size and two corner colours. That way a
 * wrong scale, a lost turn or a mirrored picture shows. Other tests take abilities away from the
 * browser and check the fallback, and that no address of a local file stays behind.
 */
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { compressImage, objectUrl, videoPoster } from "./prepare-upload.ts";

afterEach(() => vi.restoreAllMocks());

const RED = [255, 0, 0];
const BLUE = [0, 0, 255];

/** Red on the left half, blue on the right. */
function paint(width: number, height: number): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width, height });
  const context = canvas.getContext("2d") as CanvasRenderingContext2D;
  context.fillStyle = "red";
  context.fillRect(0, 0, width, height);
  context.fillStyle = "blue";
  // The blue starts in the middle and runs past the right edge, where the canvas cuts it off.
  context.fillRect(width / 2, 0, width, height);
  return canvas;
}

async function photo(width: number, height: number, type = "image/jpeg"): Promise<File> {
  const canvas = paint(width, height);
  // toBlob gives null when it can't make the picture; the cast below takes for granted that it
  // can.
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done, type));
  return new File([blob as Blob], "photo", { type });
}

/** As from a phone that was held upright: its camera stores the picture lying, and a note to turn it to the right. */
async function uprightPhoto(width: number, height: number): Promise<File> {
  const lying = await photo(width, height);
  const tiff = [..."MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0"];
  // The length of a JPEG segment counts its own two bytes as well: 2 for them, 6 for "Exif" with
  // its two zeros, and then the tiff part. The sum has to stay below 256, because the upper byte
  // is fixed at zero.
  const note = Uint8Array.from(
    ["\xff", "\xe1", "\0", String.fromCharCode(8 + tiff.length), ..."Exif\0\0", ...tiff],
    (char) => char.charCodeAt(0),
  );
  // The note goes directly behind the first two bytes, which mark the start of a JPEG.
  return new File([lying.slice(0, 2), note, lying.slice(2)], "photo.jpg", { type: lying.type });
}

/** The picture's size, and the colours of its first and last pixel. */
async function look(picture: Blob) {
  const bitmap = await createImageBitmap(picture);
  const { width, height } = bitmap;
  const context = new OffscreenCanvas(width, height).getContext("2d") as OffscreenCanvasRenderingContext2D;
  context.drawImage(bitmap, 0, 0);
  // Lossy compression shifts colours a little, so each part is rounded to 0 or 255: 250 becomes
  // 255, and 6 becomes 0. The slice drops the opacity.
  const at = (x: number, y: number) =>
    [...context.getImageData(x, y, 1, 1).data].slice(0, 3).map((part) => Math.round(part / 255) * 255);
  return { size: [width, height], first: at(0, 0), last: at(width - 1, height - 1) };
}

// The longer side is brought down to 1920 and the other keeps the proportion: 4000 × 0.48 is 1920,
// and 3000 × 0.48 is 1440. The last row shows that a smaller photo is not enlarged.
test.each([
  [4000, 3000, 1920, 1440],
  [1000, 3000, 640, 1920],
  [800, 600, 800, 600],
])("a photo of %i × %i pixels is sent as WebP of %i × %i", async (width, height, ...size) => {
  const { blob, bytes } = await compressImage(await photo(width, height));
  expect([blob.type, bytes]).toEqual(["image/webp", blob.size]);
  expect(await look(blob)).toEqual({ size, first: RED, last: BLUE });
});

test("a photo from an upright phone stays upright", async () => {
  const { blob } = await compressImage(await uprightPhoto(400, 200));
  // Turned to the right, the red left half comes to the top, so the first pixel is red and the
  // last one blue. A picture turned the other way would have the size right and the colours
  // swapped.
  expect(await look(blob)).toEqual({ size: [200, 400], first: RED, last: BLUE });
});

test("a picture that can't be decoded is sent as it is", async () => {
  const file = new File(["\xff\xd8\xff no picture"], "photo.jpg", { type: "image/jpeg" });
  expect(await compressImage(file)).toEqual({ blob: file, bytes: file.size });
});

test("a browser that can't write WebP sends photos as JPEG, and drawings as PNG", async () => {
  // Kept from before the spy, so that the replacement can call the real method.
  const write = HTMLCanvasElement.prototype.toBlob;
  const withoutWebp: typeof write = function (this: HTMLCanvasElement, done, type, quality) {
    // A browser answers with PNG when asked for a type that it can't write, and this does the same
    // for WebP. The call passes the canvas on as "this", which toBlob needs.
    write.call(this, done, type === "image/webp" ? "image/png" : type, quality);
  };
  const picked = [await photo(40, 20), await photo(40, 20, "image/png")];
  vi.spyOn(HTMLCanvasElement.prototype, "toBlob").mockImplementation(withoutWebp);
  const sent = await Promise.all(picked.map((file) => compressImage(file)));
  // The type of the picked file decides: the same painting comes back as JPEG or PNG.
  expect(sent.map(({ blob }) => blob.type)).toEqual(["image/jpeg", "image/png"]);
});

/** A moment of the painted picture. */
async function film(width: number, height: number): Promise<File> {
  const canvas = paint(width, height);
  const recorder = new MediaRecorder(canvas.captureStream(), { mimeType: "video/webm" });
  const parts: Blob[] = [];
  const isFilmed = new Promise<void>((done) => {
    recorder.ondataavailable = ({ data }) => {
      if (data.size > 0) parts.push(data);
      // The first holds no picture yet.
      if (parts.length === 3) done();
    };
  });
  // Hands over the recording in pieces of about 50 milliseconds; without a number it would come in
  // one piece at the end.
  recorder.start(50);
  // A canvas gives a frame only when something is drawn on it.
  const draw = setInterval(() => canvas.getContext("2d")?.drawImage(canvas, 0, 0), 50);
  await isFilmed;
  clearInterval(draw);
  // What the recorder still hands over after the stop comes too late for the file, which is made
  // at once from the parts so far.
  recorder.stop();
  return new File(parts, "film.webm", { type: "video/webm" });
}

/** The addresses of local files that were made and not released. */
function watchAddresses(): Set<string> {
  const held = new Set<string>();
  const make = URL.createObjectURL;
  vi.spyOn(URL, "createObjectURL").mockImplementation((blob) => {
    const address = make(blob);
    held.add(address);
    return address;
  });
  // Releasing is only noted here and the address itself stays valid. An address that is never
  // released remains in the set and fails the comparison with an empty one.
  vi.spyOn(URL, "revokeObjectURL").mockImplementation((address) => void held.delete(address));
  return held;
}

test("a file that the browser can't show has neither an address nor a poster", async () => {
  // Both functions have to turn this error into null and not pass it on.
  vi.spyOn(URL, "createObjectURL").mockThrow(new TypeError("no more addresses"));
  const file = new File([], "film.webm", { type: "video/webm" });
  expect([objectUrl(file), await videoPoster(file)]).toEqual([null, null]);
});

test("the poster of a film is one frame, at most 640 pixels wide", async () => {
  const file = await film(1280, 720);
  const held = watchAddresses();
  const poster = (await videoPoster(file)) ?? "";
  // The poster is a data address that holds the picture itself, so it can still be read after the
  // film's address is released.
  expect(poster).toMatch(/^data:image\/webp;/);
  expect(held).toEqual(new Set());
  expect(await look(await (await fetch(poster)).blob())).toEqual({
    size: [640, 360],
    first: RED,
    last: BLUE,
  });
});

/** A second of silence. To a browser, a film whose pictures it can't decode is the same. */
function soundAlone(): File {
  const numbers = (...each: number[]) => new Uint32Array(each);
  // Uint32Array follows the byte order of the machine, and a RIFF file needs the lowest byte
  // first, as usual processors have it.
  const format = numbers(16, 0x10001, 8000, 8000, 0x80001);
  // In sound of 8 bits silence is the middle value, 128, and not 0.
  const sound = new Uint8Array(8000).fill(128);
  // 8036 counts what follows it: 8 for "WAVEfmt ", 20 for the format, 4 for "data", 4 for its
  // length and 8000 for the sound.
  return new File(["RIFF", numbers(8036), "WAVEfmt ", format, "data", numbers(8000), sound], "film.mov");
}

test.each([
  ["can't play", new File(["no film"], "film.mp4", { type: "video/mp4" })],
  ["plays without its pictures", soundAlone()],
])("a film that the browser %s has no poster", async (_how, file) => {
  const held = watchAddresses();
  expect(await videoPoster(file)).toBeNull();
  // The address has to be released on failure too, not only when a poster was made.
  expect(held).toEqual(new Set());
});

test("a film that never gets ready holds up its upload for four seconds only", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  // The shared afterEach restores only mocks, so this test puts the timers back itself, even when
  // it fails.
  onTestFinished(() => void vi.useRealTimers());
  // Listeners are no longer registered on the film, so no event can reach them and only the time
  // limit can end the wait.
  vi.spyOn(HTMLVideoElement.prototype, "addEventListener").mockReturnValue();
  const held = watchAddresses();
  // Not awaited here, because the promise settles only after the clock below has moved on.
  const poster = videoPoster(new File(["a film"], "film.mp4", { type: "video/mp4" }));
  await vi.advanceTimersByTimeAsync(4000);
  expect(await poster).toBeNull();
  expect(held).toEqual(new Set());
});
