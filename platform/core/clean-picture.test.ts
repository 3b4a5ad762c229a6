/*
 * Builds small JPEG, PNG and WebP files from their parts and compares what cleanPicture makes of
 * them, byte for byte. The parts hold plain words instead of image data, so the tests are about
 * the structure of the files and not about decoding. The same secret is put wherever a file can
 * carry notes, and must be gone afterwards. The last two tests tell apart what is refused outright
 * and what is refused only when the picture has to be whole.
 */
import { crc32 } from "node:zlib";
import { expect, test } from "vitest";
import { cleanPicture } from "./clean-picture.ts";

const bytes = (text: string) => Buffer.from(text, "latin1");
/**
 * Writes the high byte first, as JPEG and PNG do. WebP and little-endian Exif take it through
 * reversed.
 */
const number = (value: number, size: 2 | 4) => {
  const written = Buffer.alloc(size);
  written.writeUIntBE(value, 0, size);
  return written;
};
/**
 * Copies first, because reverse() turns a buffer around in place.
 */
const reversed = (value: Buffer) => Buffer.from(value).reverse();

/** Words that must not reach anybody outside. */
const SECRET = "33.31 N 44.36 E, Phone 12, 2025:03:09";
const secret = bytes(SECRET);

/** What a phone writes: its name, then which way up the photo is, then where it was. */
function exif(orientation: number, isLittle = false): Buffer {
  const order = (value: number, size: 2 | 4) =>
    isLittle ? reversed(number(value, size)) : number(value, size);
  // An entry has 12 bytes: 2 for the tag, 2 for the type, 4 for the count and 4 for the value or
  // its offset.
  const entry = (tag: number, type: number, count: number, value: Buffer) =>
    Buffer.concat([order(tag, 2), order(type, 2), order(count, 4), value]);
  // The offset 50 is where the secret starts: 8 bytes of header, 2 for the number of entries, 3 ×
  // 12 for the entries and 4 zeros behind them. Another entry would move it by 12.
  return Buffer.concat([
    bytes(isLittle ? "II" : "MM"),
    ...[order(42, 2), order(8, 4), order(3, 2)],
    entry(0x010f, 2, secret.length, order(50, 4)),
    entry(0x0112, 3, 1, Buffer.concat([order(orientation, 2), order(0, 2)])),
    entry(0x8825, 4, 1, order(50, 4)),
    order(0, 4),
    secret,
  ]);
}

/**
 * The only notes a clean picture may keep: one entry, which way up it is. They are big-endian even
 * if the phone wrote little-endian. Their 26 bytes are 8 of header, 2 for the count, 12 for the
 * entry and 4 zeros.
 */
const turned = (orientation: number) =>
  Buffer.concat([
    bytes("MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0"),
    Buffer.of(orientation),
    Buffer.alloc(6),
  ]);

/**
 * The length counts its own two bytes but not the mark: "its size" has 8 bytes, so 10 is written.
 */
const segment = (mark: number, ...content: Buffer[]) => {
  const whole = Buffer.concat(content);
  return Buffer.concat([Buffer.of(255, mark), number(whole.length + 2, 2), whole]);
};
/**
 * Adds the start but no end, so that a test can leave the end out.
 */
const jpeg = (...parts: Buffer[]) => Buffer.concat([Buffer.of(255, 216), ...parts]);
const end = Buffer.of(255, 217);
/**
 * Lacks the last two bytes, the size of a small preview. The phone's file adds 1 and 1, the clean
 * one 0 and 0.
 */
const jfif = bytes("JFIF\0\x01\x02\x01\0H\0H");
const colours = segment(226, bytes("ICC_PROFILE\0\x01\x01 wide colours"));
const tables = [
  segment(219, bytes("how fine it is")),
  segment(192, bytes("its size")),
  segment(196, bytes("its codes")),
];
// Bytes 255 in the data are followed by a zero or by one of eight marks.
const scan = Buffer.concat([
  segment(218, bytes("lines")),
  bytes("data \xff\0 data \xff\xd3 more \xff\xff\0"),
]);

/**
 * The length counts the content alone, but the checksum covers the type too. An empty chunk such
 * as IEND thus has 12 bytes.
 */
const chunk = (type: string, content: Buffer = Buffer.alloc(0)) => {
  const named = Buffer.concat([bytes(type), content]);
  return Buffer.concat([number(content.length, 4), named, number(crc32(named), 4)]);
};
const png = (...chunks: Buffer[]) => Buffer.concat([bytes("\x89PNG\r\n\x1a\n"), ...chunks]);
const [head, profile, data] = [
  chunk("IHDR", bytes("size")),
  chunk("iCCP", bytes("wide")),
  chunk("IDAT", bytes("dots")),
];

/**
 * Content of odd length gets a zero behind it that the length doesn't count: "dots!" is written as
 * 5 and takes 6 bytes.
 */
const part = (type: string, content: Buffer) =>
  Buffer.concat([
    bytes(type),
    reversed(number(content.length, 4)),
    content,
    Buffer.alloc(content.length % 2),
  ]);
const webp = (...parts: Buffer[]) => {
  const content = Buffer.concat([bytes("WEBP"), ...parts]);
  return Buffer.concat([bytes("RIFF"), reversed(number(content.length, 4)), content]);
};
/**
 * The first byte says which extras the file has. When the XMP part goes, its bit 0x04 must go too,
 * so 0x2c becomes 0x28.
 */
const flags = (value: number) => part("VP8X", Buffer.concat([Buffer.of(value), bytes("size, size")]));
const still = part("VP8 ", bytes("dots!"));

/**
 * The parts are tiny, so it is their number that is large: 150,000 segments of 6 bytes are only
 * 900,000 bytes.
 */
const countless = (one: Buffer) => Buffer.concat(Array(150_000).fill(one));

// A JPEG that breaks off gets an end. Notes cut after 20 bytes stop inside their first entry,
// before the one for the orientation, so 1 is expected instead of 8.
test.each<[string, photo: Buffer, clean: Buffer]>([
  [
    "a JPEG of a phone, with a second picture and a film behind it",
    jpeg(
      segment(224, jfif, Buffer.of(1, 1), secret),
      segment(224, bytes("JFXX\0"), secret),
      segment(225, bytes("Exif\0\0"), exif(6)),
      segment(225, bytes("http://ns.adobe.com/xap/1.0/\0"), secret),
      colours,
      segment(226, bytes("MPF\0"), secret),
      segment(237, bytes("Photoshop 3.0\0"), secret),
      segment(238, bytes("Adobe and its colours")),
      segment(254, bytes("Adobe "), secret),
      ...tables,
      scan,
      segment(254, secret),
      ...[tables[2] ?? end, scan, end],
      ...[jpeg(scan, end), bytes("ftypmp42"), secret],
    ),
    jpeg(
      segment(224, jfif, Buffer.of(0, 0)),
      segment(225, bytes("Exif\0\0"), turned(6)),
      colours,
      segment(238, bytes("Adobe and its colours")),
      ...[...tables, scan, tables[2] ?? end, scan, end],
    ),
  ],
  [
    "a JPEG that breaks off",
    jpeg(segment(225, bytes("Exif\0\0"), exif(3, true)), ...tables, scan),
    jpeg(segment(225, bytes("Exif\0\0"), turned(3)), ...tables, scan, end),
  ],
  [
    "a JPEG whose notes are damaged",
    jpeg(segment(225, bytes("Exif\0\0"), exif(8).subarray(0, 20)), ...tables, scan, end),
    jpeg(segment(225, bytes("Exif\0\0"), turned(1)), ...tables, scan, end),
  ],
  [
    "a PNG",
    png(
      ...[head, chunk("tEXt", secret), chunk("zTXt", secret), chunk("iTXt", secret), chunk("tIME", secret)],
      ...[profile, chunk("eXIf", exif(8)), data, data, chunk("prVt", secret), chunk("IEND"), secret],
    ),
    png(head, profile, chunk("eXIf", turned(8)), data, data, chunk("IEND")),
  ],
  [
    "a WebP",
    Buffer.concat([
      webp(
        flags(0x2c),
        part("ICCP", bytes("wide")),
        still,
        part("EXIF", exif(5, true)),
        part("XMP ", secret),
      ),
      secret,
    ]),
    webp(flags(0x28), part("ICCP", bytes("wide")), still, part("EXIF", turned(5))),
  ],
  ["a plain WebP", webp(still), webp(still)],
])("%s keeps its looks and loses everything else", (_name, photo, clean) => {
  expect(cleanPicture(photo)).toEqual(clean);
  // Checks the expected file itself, in case a secret was put there by mistake.
  expect(clean.includes(SECRET)).toBe(false);
  // Cleaning must be repeatable: a clean picture comes back unchanged.
  expect(cleanPicture(clean)).toEqual(clean);
});

// Refusal means null, not an exception. The files that break off here have no complete picture
// data left.
test.each<[string, Buffer]>([
  ["a JPEG without a picture", jpeg(segment(225, secret), end)],
  ["a JPEG that ends in its head", jpeg(...tables)],
  ["a PNG that breaks off", png(head, data.subarray(0, -5))],
  ["a WebP that breaks off", webp(flags(0), still).subarray(0, -4)],
  ["a JPEG in countless parts", jpeg(...tables, countless(segment(221, bytes("12"))), scan, end)],
  ["a JPEG with countless notes", jpeg(countless(segment(254)), ...tables, scan, end)],
  ["a PNG with countless notes", png(head, countless(chunk("tEXt")), data, chunk("IEND"))],
  ["a WebP with countless notes", webp(still, countless(part("XMP ", Buffer.alloc(0))))],
  ["a page", bytes("<script>alert(1)</script>")],
  ["an old picture of another format", bytes("GIF89a")],
])("%s is refused", (_name, photo) => {
  expect(cleanPicture(photo)).toBeNull();
});

// The last column is how many bytes are cut off: half of the JPEG's end mark, the whole last chunk
// of the PNG, or a piece of the second frame of the WebP.
test.each([
  ["a JPEG", jpeg(...tables, scan, end), 1],
  ["a JPEG with something behind it", jpeg(...tables, scan, end, secret), secret.length + 1],
  ["a PNG", png(head, data, data, chunk("IEND")), 12],
  ["a moving WebP", webp(part("ANMF", secret), part("ANMF", secret)), 10],
])("%s that breaks off isn't whole", (_name, photo, missing) => {
  expect(cleanPicture(photo, true)).not.toBeNull();
  const broken = photo.subarray(0, -missing);
  expect(cleanPicture(broken, true)).toBeNull();
  // Without the second argument the same broken file is still cleaned, because enough of the
  // picture is left.
  expect(cleanPicture(broken)).not.toBeNull();
});
