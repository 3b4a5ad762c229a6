/** For tests: a file of this many bytes that the platform takes for a PNG. */
export function pngOf(bytes: number): Buffer<ArrayBuffer> {
  const file = Buffer.alloc(bytes);
  file.write("\x89PNG\r\n\x1a\n", "latin1");
  file.writeUInt32BE(bytes - 32, 8);
  file.write("IDAT", 12);
  file.write("IEND", bytes - 8);
  return file;
}
