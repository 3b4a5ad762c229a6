// The thread on which profiles are made. Pictures come one by one before their document, so that large ones don't fill the
// memory, and other people's get their turn in between.
import { parentPort } from "node:worker_threads";
import type { ProfileText } from "./profile-text.ts";

export type ProfileTask = { picture: Uint8Array } | { profile: ProfileText };

async function answer(task: ProfileTask) {
  if ("picture" in task) return (await import("./small-picture.ts")).smallPicture(task.picture);
  return (await import("./profile-docx.ts")).profileDocx(task.profile);
}

parentPort?.on("message", async (task: ProfileTask) => {
  parentPort?.postMessage(await answer(task));
});
