// The thread on which a film is made smaller. It answers the new files, or null when the film stays as it was filmed.
import { statSync } from "node:fs";
import { open } from "node:fs/promises";
import { parentPort, workerData } from "node:worker_threads";
import { AvFrameAudioSampleResource, registerMediabunnyServer, toAvFrame } from "@mediabunny/server";
import {
  AudioSample,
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
import { Frame } from "node-av";
import { PRIVATE_FILE } from "../../../core/files.ts";
import { FLUSHED_AT_ONCE, flushNewFile } from "../../../core/flush.ts";
import { type Look, packPictures } from "./h264.ts";
import { type FilmTask, partPath } from "./smaller-film.ts";

const SECTION_S = 60;

/** A shorter rest belongs to the section before it: nobody wants to open another one for that. */
const SHORTEST_SECTION_S = 0.5;

/** No film that can be uploaded is longer, but a file may say so. */
const LONGEST_S = 3 * 60 * 60;

/** With 60 pictures a second, every other one is left out. With 30 all stay, though phones don't keep exact time. */
const SHORTEST_PICTURE_S = 1 / 45;

/** A file can have a hundred thousand, and comparing them takes hours. */
const MOST_TRACKS = 20;

/** More than 8K. */
const MOST_PIXELS = 2 ** 26;

/** Files are often wrong by this much about where their sound and pictures end. */
const TOLERANCE_S = 0.25;

const task: FilmTask = workerData;
/** The new files may be at most as large as the film was. */
let room = statSync(task.source).size;

registerMediabunnyServer({ hardwareContext: null });
// An error that ends the thread would take memory from the library while it is at work.
parentPort?.postMessage(await makeSections().catch(() => null));

async function makeSections(): Promise<string[]> {
  // Of the other formats that the package knows, one names further files to read.
  using input = new Input({ source: new FilePathSource(task.source), formats: [MP4, QTFF, MATROSKA, WEBM] });
  if ((await input.getTracks()).length > MOST_TRACKS) throw new Error("it has more tracks than any film");
  const video = await input.getPrimaryVideoTrack();
  const audio = await input.getPrimaryAudioTrack();
  if (!video) throw new Error("it has no pictures");
  const look = await lookOf(video);
  const start = Math.max(0, await input.getFirstTimestamp());
  const length = (await input.computeDuration()) - start;
  if (length <= 0) throw new Error("its end is missing");
  if (length > LONGEST_S) throw new Error("it says that it is longer than any film");
  const count = task.isSplit ? Math.max(1, Math.ceil((length - SHORTEST_SECTION_S) / SECTION_S)) : 1;

  const paths: string[] = [];
  for (let part = 1; part <= count; part++) {
    const path = partPath(task, part);
    const from = start + (part - 1) * SECTION_S;
    const to = part < count ? from + SECTION_S : Number.POSITIVE_INFINITY;
    await writeSection(path, { video, audio, look, from, to });
    paths.push(path);
  }
  const bytes = paths.reduce((sum, path) => sum + statSync(path).size, 0);
  if (bytes >= statSync(task.source).size) throw new Error("it has become larger");
  return paths;
}

type Section = {
  video: InputVideoTrack;
  audio: InputAudioTrack | null;
  look: Look;
  /** In seconds of the film. */
  from: number;
  to: number;
};

async function writeSection(path: string, section: Section): Promise<void> {
  const { video, audio, look } = section;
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
    for await (const { packet, meta } of packPictures(picturesOf(section), look)) {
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
  let last = Number.NEGATIVE_INFINITY;
  let end = from;
  const sink = new VideoSampleSink(video, { hardwareAcceleration: "prefer-software" });
  for await (const picture of sink.samples(from, to)) {
    const { timestamp, duration } = picture;
    end = Math.max(end, timestamp + duration);
    if (timestamp - last < SHORTEST_PICTURE_S) {
      picture.close();
      continue;
    }
    last = timestamp;
    // The first one may be there since the section before.
    const shown = Math.max(timestamp, from);
    picture.setTimestamp(shown - from);
    picture.setDuration(Math.min(end, to) - shown);
    yield picture;
  }
  const wanted = Math.min(await video.computeDuration(), to);
  if (end < wanted - TOLERANCE_S) throw new Error("pictures are missing");
}

async function* soundOf(audio: InputAudioTrack, { from, to }: Section) {
  let seconds = 0;
  for await (using sample of new AudioSampleSink(audio).samples(from, to)) {
    const { timestamp, sampleRate, numberOfFrames } = sample;
    const first = Math.max(0, Math.round((from - timestamp) * sampleRate));
    const end = Math.min(numberOfFrames, Math.round((to - timestamp) * sampleRate));
    if (first >= end) continue;
    using part = sample.trim(first, end);
    part.setTimestamp(Math.max(0, part.timestamp - from));
    seconds += part.duration;
    // The package would write a long piece into the memory of a shorter one before it.
    const frame = new Frame();
    frame.alloc();
    await toAvFrame(part, frame);
    yield new AudioSample(new AvFrameAudioSampleResource(frame));
  }
  const start = Math.max(await audio.getFirstTimestamp(), from);
  const wanted = Math.min(await audio.computeDuration(), to) - start;
  if (seconds < wanted - TOLERANCE_S) throw new Error("sound is missing");
}

async function lookOf(video: InputVideoTrack): Promise<Look> {
  const [width, height] = [await video.getSquarePixelWidth(), await video.getSquarePixelHeight()];
  if (width * height > MOST_PIXELS) throw new Error("it says that it is larger than any film");
  const shorter = Math.min(width, height);
  const asked = Math.min(shorter, Number.parseInt(task.quality, 10));
  // H.264 needs even numbers.
  const toEven = (length: number) => Math.max(2, 2 * Math.floor(Math.round((length * asked) / shorter) / 2));
  const colours = await video.getColorSpace();
  if (colours.matrix === "rgb") throw new Error("H.264 has no such colours");
  // Where a film doesn't say how its colours are noted, players go by its size, which is another one now.
  const usual = height < 720 ? "smpte170m" : "bt709";
  return {
    width: toEven(width),
    height: toEven(height),
    colours: {
      primaries: colours.primaries ?? usual,
      transfer: colours.transfer ?? usual,
      matrix: colours.matrix ?? usual,
      fullRange: colours.fullRange ?? false,
    },
  };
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
