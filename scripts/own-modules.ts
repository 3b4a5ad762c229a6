// Runs before every file of the tests in Node.js. They share their processes, which saves most of their time, but not what
// the app's modules keep.
import { vi } from "vitest";

vi.resetModules();
