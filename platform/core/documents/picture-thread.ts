// The thread on which pictures are made small.
import { parentPort } from "node:worker_threads";
import { PhotonImage, resize, rotate, SamplingFilter } from "@silvia-odwyer/photon-node";
import { pictureHead, turnOf } from "./picture-size.ts";
import type { Picture, PictureTask } from "./small-picture.ts";

const JPEG_QUALITY = 80;

parentPort?.on("message", (task: PictureTask) => parentPort?.postMessage(makeSmall(task)));

function makeSmall({ picture, longest, type }: PictureTask): Picture | null {
  const bytes = Buffer.from(picture.buffer, picture.byteOffset, picture.length);
  if (!pictureHead(bytes)) return null;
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
    const turn = turnOf(bytes);
    if (turn) image = use(rotate(image, turn));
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
