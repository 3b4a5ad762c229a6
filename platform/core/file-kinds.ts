// The kinds of files the platform takes: their types (the first of several names is the stored one), their
// extensions, their limits, and the first bytes by which a kind is known.

export const MEBIBYTE = 1024 * 1024;

export type FileKind = {
  name: "image" | "diagnostic" | "pdf" | "video" | "attachment";
  maxBytes: number;
  types: { names: string[]; extensions: string[] }[];
  hasMark(bytes: Uint8Array): boolean;
};

export const fileKinds: FileKind[] = [
  {
    name: "image",
    maxBytes: 20 * MEBIBYTE,
    types: [
      { names: ["image/jpeg", "image/jpg"], extensions: ["jpg", "jpeg"] },
      { names: ["image/png"], extensions: ["png"] },
      { names: ["image/webp"], extensions: ["webp"] },
      { names: ["image/bmp", "image/x-ms-bmp", "image/x-bmp"], extensions: ["bmp"] },
      { names: ["image/gif"], extensions: ["gif"] },
      { names: ["image/avif"], extensions: ["avif"] },
    ],
    hasMark: (bytes) =>
      at(bytes, 0, "\xff\xd8\xff") ||
      at(bytes, 0, "\x89PNG\r\n\x1a\n") ||
      (at(bytes, 0, "RIFF") && at(bytes, 8, "WEBP")) ||
      at(bytes, 0, "BM") ||
      at(bytes, 0, "GIF8") ||
      hasBrand(bytes, ["avif", "avis"]),
  },
  {
    name: "diagnostic",
    maxBytes: 80 * MEBIBYTE,
    types: [
      { names: ["application/dicom"], extensions: ["dcm", "dicom"] },
      { names: ["image/tiff", "image/x-tiff"], extensions: ["tif", "tiff"] },
      { names: ["image/jp2", "image/jpx", "image/jpeg2000"], extensions: ["jp2", "j2k", "jpf", "jpx"] },
      { names: ["image/heic"], extensions: ["heic"] },
      { names: ["image/heif"], extensions: ["heif"] },
    ],
    hasMark: (bytes) =>
      at(bytes, 128, "DICM") ||
      at(bytes, 0, "II*\0") ||
      at(bytes, 0, "MM\0*") ||
      at(bytes, 0, "\0\0\0\x0cjP  ") ||
      at(bytes, 0, "\xff\x4f\xff\x51") ||
      hasBrand(bytes, ["heic", "heix", "heim", "heis", "hevc", "hevx", "mif1", "msf1"]),
  },
  {
    name: "pdf",
    maxBytes: 10 * MEBIBYTE,
    types: [{ names: ["application/pdf"], extensions: ["pdf"] }],
    hasMark: (bytes) => at(bytes, 0, "%PDF-"),
  },
  {
    name: "video",
    maxBytes: 80 * MEBIBYTE,
    types: [
      { names: ["video/mp4"], extensions: ["mp4"] },
      { names: ["video/webm"], extensions: ["webm"] },
      { names: ["video/quicktime"], extensions: ["mov"] },
    ],
    hasMark: (bytes) =>
      at(bytes, 0, "\x1a\x45\xdf\xa3") || ["ftyp", "moov", "mdat", "wide"].some((box) => at(bytes, 4, box)),
  },
  {
    name: "attachment",
    maxBytes: 80 * MEBIBYTE,
    types: [{ names: ["application/octet-stream"], extensions: ["img", "hdr", "raw", "mhd", "mha"] }],
    hasMark: () => true,
  },
];

/** The largest body that any request may have. */
export const MAX_FILE_BYTES = Math.max(...fileKinds.map((kind) => kind.maxBytes));

/** The kind of a content type and the name under which it is stored; undefined for one that is not taken. */
export function findFileType(contentType: string): { kind: FileKind; type: string } | undefined {
  const name = contentType.split(";", 1)[0]?.trim().toLowerCase() ?? "";
  for (const kind of fileKinds) {
    const type = kind.types.find(({ names }) => names.includes(name))?.names[0];
    if (type) return { kind, type };
  }
  return undefined;
}

/** `mark` has one character for each byte. */
function at(bytes: Uint8Array, offset: number, mark: string): boolean {
  for (let i = 0; i < mark.length; i++) if (bytes[offset + i] !== mark.charCodeAt(i)) return false;
  return true;
}

function hasBrand(bytes: Uint8Array, brands: string[]): boolean {
  return at(bytes, 4, "ftyp") && brands.some((brand) => at(bytes, 8, brand));
}
