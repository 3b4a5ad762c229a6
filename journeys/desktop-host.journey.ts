// Other journeys rely on the desktop double. This one checks it: the page writes an archive to the disk and reads it
// back.
import { createHash } from "node:crypto";
import { join } from "node:path";
import { startDesktop } from "../doubles/desktop-host.ts";
import { expect, test } from "./clinic.ts";

const jobId = "3f1c";

// Everything between page and disk happens in one `evaluate`, which returns plain values. They are
// compared outside the page, with a path and a hash that Node works out by itself.
test("an archive is written piece by piece and read back", async ({ page }, info) => {
  const folder = info.outputPath("disk");
  const host = await startDesktop(page, folder, { version: "1.7.0" });
  await page.goto("/login");
  await expect(page.locator("html")).toHaveAttribute("data-shell-version", "1.7.0");
  await expect(page.locator("html")).toHaveAttribute("data-shell", "desktop");

  // The function runs in the browser and can't see this file's variables, so the folder and the
  // job id are handed in.
  const sent = await page.evaluate(
    async ({ destDir, jobId }) => {
      // biome-ignore lint/suspicious/noExplicitAny: the answers are what this journey checks
      const invoke = window.TavrinDesktop?.core?.invoke as (...args: any[]) => Promise<any>;
      // Turns a rejection into a word. Otherwise the first refused call would end the whole
      // script.
      const refused = (call: Promise<unknown>) =>
        call.then(
          () => "taken",
          () => "refused",
        );
      const member = `objects/${"0a".repeat(32)}`;
      // The bytes travel as the raw body, so session, member and offset have to go into the
      // headers.
      const write = (session: string, offset: number, bytes: number[]) =>
        invoke("t6_write_at", Uint8Array.from(bytes), {
          headers: { "x-t6-session": session, "x-t6-member": member, "x-t6-offset": String(offset) },
        });

      const first = await invoke("t6_open_session", { destDir, jobId });
      await invoke("t6_begin", { session: first.session, member, size: 5 });
      await write(first.session, 0, [1, 2, 255]);
      // Three of five bytes are written, and the state notes 3 as the place to go on from.
      await invoke("t6_state_write", { session: first.session, json: '{"at":3}' });

      // Go on after the app was closed.
      const { session, directory } = await invoke("t6_open_session", { destDir, jobId });
      const state = await invoke("t6_state_read", { session });
      // Beginning again with the same size must keep bytes 0 to 2; the hash below covers them.
      await invoke("t6_begin", { session, member, size: 5 });
      await write(session, 3, [4, 0]);
      // Offset 4 and two bytes would reach 6 in a member of 5. It is awaited before the hash,
      // which therefore also shows that the refused call didn't change the last byte from 0 to 1.
      const beyondTheEnd = await refused(write(session, 4, [1, 1]));
      const hash = await invoke("t6_hash_range", { session, member, offset: 0, length: 5 });
      await invoke("t6_finalize", { session, member });
      // Begin and finish it once more.
      await invoke("t6_begin", { session, member, size: 5 });
      await invoke("t6_finalize", { session, member });
      // Finishing twice in a row, without a new begin, has to be accepted and leave the bytes as
      // they are.
      await invoke("t6_finalize", { session, member });

      // An import session gets its id from the page, while a writing session gets it from the
      // host.
      const back = crypto.randomUUID();
      await invoke("t6_open_import", { session: back, dir: directory });
      // Offset 1 and length 4 end exactly at 5, giving 2, 255, 4, 0. The same offset with length 5
      // would end at 6 and is refused below.
      const range = { session: back, member, offset: 1, length: 4 };
      // A member that isn't there gives `null`, but a path that leads out of the archive is
      // refused. So are a writing session used for reading, a colon in a file name and a folder
      // above the chosen one.
      return {
        directory,
        state,
        hash,
        size: await invoke("t6_import_stat", { session: back, member }),
        absent: await invoke("t6_import_stat", { session: back, member: "manifest.json" }),
        bytes: Array.from(await invoke("t6_import_read", range)),
        sameHash: (await invoke("t6_import_hash", { ...range, offset: 0, length: 5 })) === hash,
        refusals: await Promise.all([
          refused(invoke("t6_import_stat", { session: back, member: "../../secret" })),
          refused(invoke("t6_import_stat", { session, member })),
          refused(invoke("t6_import_read", { ...range, length: 5 })),
          beyondTheEnd,
          refused(invoke("t7_save_file", { destDir, fileName: "a:b.pdf", bytes: [1] })),
          refused(invoke("t7_save_file", { destDir: `${destDir}/..`, fileName: "a.pdf", bytes: [1] })),
        ]),
      };
    },
    { destDir: host.chosenFolder, jobId },
  );

  expect(sent).toEqual({
    directory: join(folder, `clinic-archive-${jobId}`),
    state: '{"at":3}',
    hash: createHash("sha256")
      .update(Uint8Array.of(1, 2, 255, 4, 0))
      .digest("hex"),
    size: 5,
    absent: null,
    bytes: [2, 255, 4, 0],
    sameHash: true,
    refusals: Array(6).fill("refused"),
  });
});
