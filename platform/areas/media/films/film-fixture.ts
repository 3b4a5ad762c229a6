// For tests: films such as phones and computers make, with tiny pictures, and what a player gets from one.
import { registerMediabunnyServer } from "@mediabunny/server";
import {
  ALL_FORMATS,
  type AudioCodec,
  AudioSample,
  AudioSampleSink,
  AudioSampleSource,
  FilePathSource,
  FilePathTarget,
  Input,
  type InputAudioTrack,
  MkvOutputFormat,
  MovOutputFormat,
  Mp4OutputFormat,
  Output,
  Quality,
  type Rotation,
  type VideoCodec,
  VideoSample,
  VideoSampleSink,
  VideoSampleSource,
  WebMOutputFormat,
} from "mediabunny";

registerMediabunnyServer({ hardwareContext: null });

const FORMATS = { mp4: Mp4OutputFormat, mov: MovOutputFormat, webm: WebMOutputFormat, mkv: MkvOutputFormat };

const SOUND_RATE = 16_000;

export type Film = {
  format?: keyof typeof FORMATS;
  codec?: VideoCodec;
  width?: number;
  height?: number;
  rotation?: Rotation;
  /** When its pictures begin, in seconds. */
  pictures?: number[];
  quality?: "very-high" | "very-low";
  /** Null for a silent film. */
  sound?: AudioCodec | null;
};

/** `count` times, with as many in each second. */
export const times = (count: number, perSecond: number) =>
  Array.from({ length: count }, (_, index) => index / perSecond);

/** Its pictures become brighter for ten of them, then begin again. Its sound is a tone in the second half of each second. */
export async function makeFilm(path: string, film: Film = {}): Promise<string> {
  const { format = "mp4", codec = "avc", width = 96, height = 64, rotation, sound = "aac" } = film;
  const pictures = film.pictures ?? times(10, 10);
  const fileFormat = new FORMATS[format]({ fastStart: "in-memory" });
  const output = new Output({ format: fileFormat, target: new FilePathTarget(path) });
  const quality = new Quality(film.quality ?? "very-high");
  const videoSource = new VideoSampleSource({
    ...{ codec, quality, latencyMode: "realtime", hardwareAcceleration: "prefer-software" },
  });
  output.addVideoTrack(videoSource, { rotation });
  const soundSource = sound && new AudioSampleSource({ codec: sound, quality });
  if (soundSource) output.addAudioTrack(soundSource);
  await output.start();
  for (const [index, timestamp] of pictures.entries()) {
    const duration = (pictures[index + 1] ?? timestamp + 0.1) - timestamp;
    using picture = new VideoSample(grain(width, height, brightnessOf(index)), {
      ...{ format: "I420", codedWidth: width, codedHeight: height, timestamp, duration },
      colorSpace: { primaries: "bt709", transfer: "bt709", matrix: "bt709", fullRange: false },
    });
    await videoSource.add(picture);
  }
  const seconds = Math.round((pictures.at(-1) ?? 0) + 0.1);
  for (let second = 0; soundSource && second < seconds; second++) {
    const data = Float32Array.from({ length: SOUND_RATE }, (_, index) =>
      index < SOUND_RATE / 2 ? 0 : Math.sin(index / 20) / 2,
    );
    const parameters = { format: "f32", numberOfChannels: 1, sampleRate: SOUND_RATE } as const;
    using part = new AudioSample({ ...parameters, data, timestamp: second });
    await soundSource.add(part);
  }
  await output.finalize();
  return path;
}

const brightnessOf = (index: number) => 60 + 15 * (index % 10);

/** Without grain, there would be nothing that could become smaller. */
function grain(width: number, height: number, brightness: number): Uint8Array {
  const colour = Math.ceil(width / 2) * Math.ceil(height / 2);
  const pixels = new Uint8Array(width * height + 2 * colour).fill(128);
  for (let index = 0; index < width * height; index++) pixels[index] = brightness + Math.random() * 30 - 15;
  return pixels;
}

/** What a player gets. */
export async function play(path: string) {
  using input = new Input({ source: new FilePathSource(path), formats: ALL_FORMATS });
  const video = await input.getPrimaryVideoTrack();
  const audio = await input.getPrimaryAudioTrack();
  if (!video) throw new Error(`${path} has no pictures`);
  const brightness: number[] = [];
  for await (using picture of new VideoSampleSink(video).samples()) {
    const pixels = new Uint8Array(picture.allocationSize());
    await picture.copyTo(pixels);
    const seen = pixels.subarray(0, picture.codedWidth * picture.codedHeight);
    brightness.push(seen.reduce((sum, value) => sum + value, 0) / seen.length);
  }
  return {
    codecs: [await video.getCodec(), audio && (await audio.getCodec())],
    size: [await video.getDisplayWidth(), await video.getDisplayHeight()],
    rotation: await video.getRotation(),
    colours: (await video.getColorSpace()).matrix,
    seconds: [await video.getFirstTimestamp(), await video.computeDuration()],
    /** Which of its ten each picture is. */
    pictures: brightness.map((value) => Math.round(Math.max(0, value - brightnessOf(0)) / 15)),
    toneAt: audio && (await findTone(audio)),
  };
}

/** In tenths of a second. */
async function findTone(audio: InputAudioTrack): Promise<number> {
  for await (using sample of new AudioSampleSink(audio).samples(0)) {
    const sound = new Float32Array(sample.numberOfFrames);
    sample.copyTo(sound, { format: "f32-planar", planeIndex: 0 });
    const index = sound.findIndex((value) => value > 0.3);
    if (index >= 0) return Math.round((sample.timestamp + index / sample.sampleRate) * 10);
  }
  return Number.POSITIVE_INFINITY;
}
