// Makes pictures smaller and packs them as H.264. mediabunny's own encoder takes three times as long for that, and changes the
// colours when it changes the size.
import { toAvFrame } from "@mediabunny/server";
import { EncodedPacket, type VideoSample } from "mediabunny";
import {
  AV_CODEC_FLAG_FRAME_DURATION,
  AV_PIX_FMT_YUV420P,
  AVCOL_RANGE_JPEG,
  AVCOL_RANGE_MPEG,
  AVERROR_EAGAIN,
  AVERROR_EOF,
  Codec,
  CodecContext,
  FF_ENCODER_LIBX264,
  FFmpegError,
  Frame,
  Packet,
  Rational,
  SoftwareScaleContext,
} from "node-av";

export type Look = {
  width: number;
  height: number;
  /** How players are to understand the colours, which stay as they are. */
  colours: VideoColorSpaceInit;
};

/** The ways to note colours, and H.264's numbers for them. */
const COLOUR_NUMBERS: Record<string, number> = {
  bt709: 1,
  bt470bg: 5,
  smpte170m: 6,
  linear: 8,
  bt2020: 9,
  "bt2020-ncl": 9,
  smpte432: 12,
  "iec61966-2-1": 13,
  pq: 16,
  hlg: 18,
};
const UNKNOWN = 2;
const numberOf = (name?: string | null) => COLOUR_NUMBERS[name ?? ""] ?? UNKNOWN;

/** The library's times are in microseconds. */
const SECOND = 1e6;
const toSeconds = (time: bigint) => Number(time) / SECOND;

/** Players can begin at one of so many, which is every other second. */
const PICTURES_PER_START = 60;

const check = (code: number) => FFmpegError.throwIfError(code);

/** Answers them in the order in which players need them. */
export async function* packPictures(
  pictures: AsyncIterable<VideoSample>,
  { width, height, colours }: Look,
): AsyncGenerator<{ packet: EncodedPacket; meta: EncodedVideoChunkMetadata }> {
  using given = new Frame();
  using smaller = new Frame();
  using packed = new Packet();
  using scaler = new SoftwareScaleContext();
  using encoder = new CodecContext();
  const codec = Codec.findEncoderByName(FF_ENCODER_LIBX264);
  if (!codec) throw new Error("the library can't write H.264");
  const colourNumbers = {
    colorPrimaries: numberOf(colours.primaries),
    colorTrc: numberOf(colours.transfer),
    colorSpace: numberOf(colours.matrix),
    colorRange: colours.fullRange ? AVCOL_RANGE_JPEG : AVCOL_RANGE_MPEG,
  };

  for (const part of [given, smaller, packed]) part.alloc();
  Object.assign(smaller, { width, height, format: AV_PIX_FMT_YUV420P });
  smaller.allocBuffer();
  scaler.allocContext();
  encoder.allocContext3(codec);
  Object.assign(encoder, {
    ...{ width, height, pixelFormat: AV_PIX_FMT_YUV420P, ...colourNumbers },
    timeBase: new Rational(1, SECOND),
    framerate: new Rational(30, 1),
    gopSize: PICTURES_PER_START,
    threadCount: 1,
  });
  encoder.setFlags(AV_CODEC_FLAG_FRAME_DURATION);
  encoder.setOption("preset", "veryfast");
  encoder.setOption("crf", "23");
  check(await encoder.open2(codec));

  // Any such name of H.264 will do: players read the true one in the first packet.
  const name = "avc1.64001f";
  const meta = {
    decoderConfig: { codec: name, codedWidth: width, codedHeight: height, colorSpace: colours },
  };
  async function* takePacked() {
    for (;;) {
      const code = await encoder.receivePacket(packed);
      if (code === AVERROR_EAGAIN || code === AVERROR_EOF) return;
      check(code);
      const type = packed.isKeyframe ? "key" : "delta";
      const bytes = new Uint8Array(packed.data ?? []);
      const packet = new EncodedPacket(bytes, type, toSeconds(packed.pts), toSeconds(packed.duration));
      yield { packet, meta };
      packed.unref();
    }
  }

  for await (using picture of pictures) {
    await toAvFrame(picture, given);
    // Both the same, or the library would change the colours too.
    for (const frame of [given, smaller]) Object.assign(frame, colourNumbers);
    check(await scaler.scaleFrame(smaller, given));
    smaller.pts = given.pts;
    smaller.duration = given.duration;
    check(await encoder.sendFrame(smaller));
    yield* takePacked();
  }
  check(await encoder.sendFrame(null));
  yield* takePacked();
}
