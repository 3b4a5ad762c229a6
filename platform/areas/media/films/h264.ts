// Makes pictures smaller and packs them as H.264. mediabunny's own encoder takes three times as long for that, and changes the
// colours when it changes the size.
import { toAvFrame } from "@mediabunny/server";
import { EncodedPacket, type VideoSample } from "mediabunny";
import {
  AV_CODEC_FLAG_FRAME_DURATION,
  AV_PIX_FMT_YUV420P,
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

export type Size = { width: number; height: number };

/** The library's times are in microseconds. */
const SECOND = 1e6;

/** A player can begin at every second one, more or less. */
const PICTURES_PER_START = 60;

/** Answers them in the order in which players need them. */
export async function* packPictures(
  pictures: AsyncIterable<VideoSample>,
  { width, height }: Size,
): AsyncGenerator<{ packet: EncodedPacket; meta: EncodedVideoChunkMetadata | undefined }> {
  using given = new Frame();
  using scaled = new Frame();
  using packed = new Packet();
  using scaler = new SoftwareScaleContext();
  using encoder = new CodecContext();
  for (const part of [given, scaled, packed]) part.alloc();
  scaler.allocContext();
  let meta: EncodedVideoChunkMetadata | undefined;

  async function open(first: VideoSample) {
    Object.assign(scaled, { width, height, format: AV_PIX_FMT_YUV420P });
    scaled.allocBuffer();
    const codec = Codec.findEncoderByName(FF_ENCODER_LIBX264);
    if (!codec) throw new Error("the library has no encoder for H.264");
    encoder.allocContext3(codec);
    Object.assign(encoder, {
      width,
      height,
      pixelFormat: AV_PIX_FMT_YUV420P,
      timeBase: new Rational(1, SECOND),
      framerate: new Rational(30, 1),
      gopSize: PICTURES_PER_START,
      threadCount: 1,
      ...coloursOf(given),
    });
    encoder.setFlags(AV_CODEC_FLAG_FRAME_DURATION);
    encoder.setOption("preset", "veryfast");
    encoder.setOption("crf", "23");
    check(await encoder.open2(codec));
    const colorSpace = first.colorSpace.toJSON();
    // Any codec text of H.264 will do: the true one is in the first packet.
    meta = { decoderConfig: { codec: "avc1.64001f", codedWidth: width, codedHeight: height, colorSpace } };
  }

  async function* takePacked() {
    for (;;) {
      const code = await encoder.receivePacket(packed);
      if (code === AVERROR_EAGAIN || code === AVERROR_EOF) return;
      check(code);
      const type = packed.isKeyframe ? "key" : "delta";
      const bytes = new Uint8Array(packed.data ?? []);
      const packet = new EncodedPacket(bytes, type, seconds(packed.pts), seconds(packed.duration));
      yield { packet, meta };
      packed.unref();
    }
  }

  for await (using picture of pictures) {
    await toAvFrame(picture, given);
    if (!meta) await open(picture);
    // Otherwise the library would change the colours too.
    Object.assign(scaled, coloursOf(given));
    check(await scaler.scaleFrame(scaled, given));
    scaled.pts = given.pts;
    scaled.duration = given.duration;
    check(await encoder.sendFrame(scaled));
    yield* takePacked();
  }
  if (!meta) return;
  check(await encoder.sendFrame(null));
  yield* takePacked();
}

const seconds = (time: bigint) => Number(time) / SECOND;

const check = (code: number) => FFmpegError.throwIfError(code);

const coloursOf = ({ colorPrimaries, colorTrc, colorSpace, colorRange }: Frame) => ({
  colorPrimaries,
  colorTrc,
  colorSpace,
  colorRange,
});
