// The thread on which profiles are made.
import { parentPort } from "node:worker_threads";
import { profileDocx } from "./profile-docx.ts";
import type { ProfileText } from "./profile-text.ts";

parentPort?.on("message", async (profile: ProfileText) =>
  parentPort?.postMessage(await profileDocx(profile)),
);
