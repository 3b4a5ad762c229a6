// The thread on which a film is made smaller. What is thrown here means that the film stays as it was filmed.
import { statSync } from "node:fs";
import { open } from "node:fs/promises";
import { parentPort, workerData } from "node:worker_threads";
import { registerMediabunnyServer } from "@mediabunny/server";
import {
  AudioSampleSink,
  AudioSampleSource,
  EncodedVideoPacketSource,
  FilePathSource,
  Input,
  type InputAudioTrack,
  type InputVideoTrack,
  MATROSKA,
  MP4,
  Mp4OutputFormat,
  Output,
  QTFF,
  Quality,
  StreamTarget,
  type StreamTargetChunk,
  VideoSampleSink,
  WEBM,
} from "mediabunny";
import { PRIVATE_FILE } from "../../../core/files.ts";
import { FLUSHED_AT_ONCE, flushNewFile } from "../../../core/flush.ts";
import { packPictures, type Size } from "./h264.ts";
import { type FilmTask, partPath } from "./smaller-film.ts";

const SECTION_S = 60;

/** So much of a film belongs to the section before: nobody wants to open one for it. */
const SHORTEST_SECTION_S = 0.5;

/** No film that can be uploaded is longer, but a file may say so. */
const LONGEST_S = 3 * 60 * 60;

/** Of what is filmed with 60 pictures a second, every second one is left out. Phones with 30 don't keep exact time. */
const SHORTEST_PICTURE_S = 1 / 45;

/** More than 8K. */
const MOST_PIXELS = 2 ** 26;

/** By this much sound and pictures may end apart from what the file says. */
const TOLERANCE_S = 0.25;

const task: FilmTask = workerData;
/** The new files may be at most as large as the film was. */
let room = statSync(task.source).size;

registerMediabunnyServer({ hardwareContext: null });
parentPort?.postMessage(await makeSections());

async function makeSections(): Promise<string[]> {
  // Of the other formats that the package knows, one names further files to read.
  using input = new Input({ source: new FilePathSource(task.source), formats: [MP4, QTFF, MATROSKA, WEBM] });
  const video = await input.getPrimaryVideoTrack();
  const audio = await input.getPrimaryAudioTrack();
  if (!video) throw new Error("it has no pictures");
  const size = await sizeOf(video);
  const start = Math.max(0, await video.getFirstTimestamp());
  const length = (await video.computeDuration()) - start;
  if (length > LONGEST_S) throw new Error("it says that it is longer than any film");
  const count = task.isSplit ? Math.max(1, Math.ceil((length - SHORTEST_SECTION_S) / SECTION_S)) : 1;

  const paths: string[] = [];
  for (let part = 1; part <= count; part++) {
    const path = partPath(task, part);
    const from = start + (part - 1) * SECTION_S;
    const to = part < count ? from + SECTION_S : Number.POSITIVE_INFINITY;
    await writeSection(path, { video, audio, size, from, to });
    paths.push(path);
  }
  const bytes = paths.reduce((sum, path) => sum + statSync(path).size, 0);
  if (bytes >= statSync(task.source).size) throw new Error("it has become larger");
  return paths;
}

type Section = {
  video: InputVideoTrack;
  audio: InputAudioTrack | null;
  size: Size;
  /** In seconds of the film. */
  from: number;
  to: number;
};

async function writeSection(path: string, section: Section): Promise<void> {
  const { video, audio, size } = section;
  // Players can begin before they have all of it.
  const format = new Mp4OutputFormat({ fastStart: "in-memory" });
  const output = new Output({ format, target: fileAt(path) });
  const pictures = new EncodedVideoPacketSource("avc");
  // Players turn the pictures as they did before.
  output.addVideoTrack(pictures, { rotation: await video.getRotation(), flip: await video.getFlip() });
  const sound = new AudioSampleSource({
    codec: "aac",
    quality: new Quality("medium"),
    onEncodedPacket: ({ byteLength }) => takeRoom(byteLength),
  });
  if (audio) output.addAudioTrack(sound);
  await output.start();
  await Promise.all([addPictures(), audio && addSound(audio)]);
  await output.finalize();
  await flushNewFile(path);

  async function addPictures() {
    for await (const { packet, meta } of packPictures(picturesOf(section), size)) {
      takeRoom(packet.byteLength);
      await pictures.add(packet, meta);
    }
    pictures.close();
  }

  async function addSound(audio: InputAudioTrack) {
    for await (using sample of soundOf(audio, section)) await sound.add(sample);
    sound.close();
  }
}

function takeRoom(bytes: number) {
  room -= bytes;
  if (room < 0) throw new Error("it has become larger");
}

async function* picturesOf({ video, from, to }: Section) {
  const sink = new VideoSampleSink(video, { hardwareAcceleration: "prefer-software" });
  let last = Number.NEGATIVE_INFINITY;
  let end = from;
  for await (const picture of sink.samples(from, to)) {
    // The first one may have been there before.
    const at = Math.max(picture.timestamp, from);
    end = Math.max(end, at, picture.timestamp + picture.duration);
    if (at - last < SHORTEST_PICTURE_S) {
      picture.close();
      continue;
    }
    last = at;
    picture.setDuration(Math.min(end, to) - at);
    picture.setTimestamp(at - from);
    yield picture;
  }
  if (end < Math.min(to, await video.computeDuration()) - TOLERANCE_S)
    throw new Error("pictures are missing");
}

async function* soundOf(audio: InputAudioTrack, { from, to }: Section) {
  let seconds = 0;
  for await (using sample of new AudioSampleSink(audio).samples(from, to)) {
    const { timestamp, sampleRate, numberOfFrames } = sample;
    const first = Math.max(0, Math.round((from - timestamp) * sampleRate));
    const end = Math.min(numberOfFrames, Math.round((to - timestamp) * sampleRate));
    if (first >= end) continue;
    const part = sample.trim(first, end);
    part.setTimestamp(Math.max(0, part.timestamp - from));
    seconds += part.duration;
    yield part;
  }
  const start = Math.max(from, await audio.getFirstTimestamp());
  const end = Math.min(to, await audio.computeDuration());
  if (seconds < end - start - TOLERANCE_S) throw new Error("sound is missing");
}

/** At most as many pixels as asked for, and never more than it has. */
async function sizeOf(video: InputVideoTrack): Promise<Size> {
  const [width, height] = [await video.getSquarePixelWidth(), await video.getSquarePixelHeight()];
  if (width * height > MOST_PIXELS) throw new Error("it says that it is larger than any film");
  const shorter = Math.min(width, height);
  const asked = Math.min(shorter, Number.parseInt(task.quality, 10));
  // H.264 needs even numbers.
  const toEven = (length: number) => Math.max(2, 2 * Math.floor(Math.round((length * asked) / shorter) / 2));
  return { width: toEven(width), height: toEven(height) };
}

function fileAt(path: string): StreamTarget {
  const file = open(path, "w", PRIVATE_FILE);
  const writable = new WritableStream<StreamTargetChunk>({
    async write({ data, position }) {
      await (await file).write(data, 0, data.length, position);
      await (await file).sync();
    },
    close: async () => (await file).close(),
  });
  return new StreamTarget(writable, { chunked: true, chunkSize: FLUSHED_AT_ONCE });
}
