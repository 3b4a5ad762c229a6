// The thread on which pictures are made small.
import { parentPort } from "node:worker_threads";
import { PhotonImage, resize, rotate, SamplingFilter } from "@silvia-odwyer/photon-node";
import { pictureHead, turnOf } from "./picture-size.ts";
import type { Picture, PictureTask } from "./small-picture.ts";

const JPEG_QUALITY = 80;

// Each task gets one answer, null if it fails, because `besideServer` waits for one message before
// it sends the next task.
parentPort?.on("message", (task: PictureTask) => parentPort?.postMessage(makeSmall(task)));

function makeSmall({ picture, longest, type, isOnWhite }: PictureTask): Picture | null {
  // A view of the same memory, not a copy: the readers of the head need the methods of a Buffer.
  const bytes = Buffer.from(picture.buffer, picture.byteOffset, picture.length);
  // Must come before Photon unpacks the picture, which is when a small file could fill the memory.
  if (!pictureHead(bytes)) return null;
  // Photon's images lie in WebAssembly memory, so each one made on the way is freed at the end,
  // even after an error.
  const used: PhotonImage[] = [];
  const use = (image: PhotonImage) => {
    used.push(image);
    return image;
  };
  try {
    let image = use(PhotonImage.new_from_byteslice(bytes));
    const scale = longest / Math.max(image.get_width(), image.get_height());
    if (scale < 1) {
      const [width, height] = [image.get_width(), image.get_height()].map((side) =>
        Math.max(1, Math.round(side * scale)),
      ) as [number, number];
      image = use(resize(image, width, height, SamplingFilter.Triangle));
    }
    // The turn is read from the file, as the resized image no longer has it. A quarter turn swaps
    // the sides, so the size is taken afterwards.
    const turn = turnOf(bytes);
    if (turn) image = use(rotate(image, turn));
    if (isOnWhite) image = use(onWhite(image));
    return {
      bytes: type === "png" ? image.get_bytes() : image.get_bytes_jpeg(JPEG_QUALITY),
      width: image.get_width(),
      height: image.get_height(),
    };
  } catch {
    return null; // damaged
  } finally {
    for (const image of used) image.free();
  }
}

function onWhite(image: PhotonImage): PhotonImage {
  const pixels = image.get_raw_pixels();
  for (let pixel = 0; pixel < pixels.length; pixel += 4) {
    const colour = pixels.subarray(pixel, pixel + 4);
    const opacity = (colour[3] ?? 255) / 255;
    // With opacity 128 of 255, a light of 100 becomes 255 - 155 × 0.502 = 177.
    colour.set([...colour.subarray(0, 3).map((light) => Math.round(255 - (255 - light) * opacity)), 255]);
  }
  return new PhotonImage(pixels, image.get_width(), image.get_height());
}
