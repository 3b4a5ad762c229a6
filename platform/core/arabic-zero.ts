// The font in which pages and papers show the Arabic zero. In others it is a dot, which people overlook.
import { readFileSync } from "node:fs";

export const arabicZero = readFileSync(new URL("../../src/shell/boot/arabic-zero.ttf", import.meta.url));
