/*
 * Restores a full archive after one picture in it was damaged, or while the disk fails to read one
 * file, and checks what comes back and what is told as lost. `openWithArchive` builds the clinic
 * and its export, a test then harms the archive's member or the clinic's own files, and `ask`
 * restores and hands over the answer. Both photos have the same content and share one member of
 * the archive, so damage to that single member can cost two files.
 */
import { expect, test, vi } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { digest } from "../../core/files.ts";
import { findUpload, keepFile } from "../../core/uploads.ts";
import { putPatient, putPhoto } from "../../records-fixture.ts";
import { clinics } from "../../seed/people.ts";

const exports = "/api/staff/exports";
const restore = "/api/staff/import/v4";
const clinicId = clinics.nakhla.id;

/** Two patients have the same photo, of two days, and the clinic has a logo. An archive holds it all. */
async function openWithArchive() {
  const clinic = openClinic();
  const { platform } = clinic;
  const { store, files } = platform;
  const [sara, noor] = [putPatient(platform), putPatient(platform)];
  // In Baghdad it was the next day.
  putPhoto(platform, sara, { createdAt: "2025-03-08T22:30:00.000Z" });
  putPhoto(platform, noor, { createdAt: "2025-03-02T09:00:00.000Z" });
  const logo = keepFile(
    platform,
    { clinicId, purpose: "logo", contentType: "image/png" },
    Uint8Array.of(1, 2, 3),
  );
  const photos = store.all<{ uploadKey: string }>("select uploadKey from media order by rowid");
  const keys = photos.map(({ uploadKey }) => uploadKey);
  // Read before anything is damaged. The first key does for both photos, as their content is the
  // same.
  const content = files.read(keys[0] ?? "");

  const owner = clinic.as("owner");
  const { body } = await owner("POST", exports, { scope: "full", format: "v4" });
  await owner("POST", `${exports}/${body.id}/resolve`);
  // Members are named by the digest of their content, which leads to the stored file that the
  // tests damage as `sealed`.
  const { fileKey = "" } =
    store.get<{ fileKey: string }>(
      "select fileKey from exportMembers where jobId = ? and name = ?",
      ...[body.id, `objects/${digest(content)}`],
    ) ?? {};
  // With a `clientRef`, the same order can be sent again, as by a device that got no answer.
  const ask = async (clientRef?: string) => {
    const order = { jobId: body.id, recoveryKey: body.recoveryKey, clientRef };
    return (await clinic.as("owner")("POST", restore, order)).body;
  };
  // Newest first, as `tellLost` sorts them. Baghdad is three hours ahead, so 22:30 on the 8th
  // counts as 01:30 on the 9th.
  const lost = [
    { patientId: sara, date: "2025-03-09" },
    { patientId: noor, date: "2025-03-02" },
  ];
  return { ...clinic, keys, content, logo, sealed: fileKey, ask, lost };
}

type Opened = Awaited<ReturnType<typeof openWithArchive>>;

const failToRead = ({ platform: { files } }: Opened, key: string, code = "EIO") => {
  // Bound before the spy takes its place: other keys still reach the real method, and the mock
  // doesn't end up calling itself.
  const read = files.read.bind(files);
  vi.spyOn(files, "read").mockImplementation((asked, ...range) => {
    if (asked === key) throw Object.assign(new Error("it can't be read"), { code });
    return read(asked, ...range);
  });
};

test.each<[what: string, damage: (opened: Opened) => unknown]>([
  [
    "never arrived",
    ({ platform, sealed }) => platform.store.run("delete from exportMembers where fileKey = ?", sealed),
  ],
  ["is gone", ({ platform, sealed }) => platform.files.remove(sealed)],
  ["is empty", ({ platform, sealed }) => platform.files.write(sealed, new Uint8Array())],
  [
    "is cut short",
    ({ platform, sealed }) => platform.files.write(sealed, platform.files.read(sealed, 0, 30)),
  ],
  [
    "is overwritten in one place",
    ({ platform, sealed }) => platform.files.writeAt(sealed, 20, Uint8Array.of(1, 2, 3, 4)),
  ],
  ["can't be read from the disk", (opened) => failToRead(opened, opened.sealed)],
  [
    "is larger than the memory",
    (opened) => {
      const { files } = opened.platform;
      const size = files.size.bind(files);
      // The file itself stays small. Only its reported size is 3e9 bytes, and reading it fails
      // with Node's code for a value out of range.
      vi.spyOn(files, "size").mockImplementation((key) => (key === opened.sealed ? 3e9 : size(key)));
      failToRead(opened, opened.sealed, "ERR_OUT_OF_RANGE");
    },
  ],
])(
  "an archive in which a picture %s brings back all the rest, and names whose it was",
  async (_what, damage) => {
    const opened = await openWithArchive();
    const { platform, keys, logo, ask, lost } = opened;
    damage(opened);
    // Without the clinic's own copies, the archive is the only source: both photos are lost, and
    // the logo has to come from its own member.
    for (const key of [...keys, logo]) platform.files.remove(key);
    platform.store.exec("delete from media; delete from uploads; update patients set fullName = 'Wrong'");

    const answer = { outcome: "ok", lostFiles: 2, lost };
    expect(await ask("one")).toEqual(answer);
    expect(platform.files.read(logo)).toEqual(Uint8Array.of(1, 2, 3));
    expect(platform.store.all("select distinct fullName from patients")).toEqual([{ fullName: "Sara Ali" }]);
    // The record of the picture is back although its file isn't, so opening it answers 404.
    const [picture] = platform.store.all<{ id: string }>("select id from media");
    const opening = await opened.as("owner")("GET", `/api/staff/media/${picture?.id}/file`);
    expect(opening.status).toBe(404);
    // The first answer got lost, and somebody has deleted the records since.
    platform.store.exec("delete from media");
    // Without media records, the patients and days couldn't be looked up anew. The same answer
    // shows that it was kept for this `clientRef`.
    expect(await ask("one")).toEqual(answer);
  },
);

test("a picture that is sound here stays, and isn't called lost when the archive's is damaged", async () => {
  const opened = await openWithArchive();
  const { platform, keys, content, sealed, ask, lost } = opened;
  const [sarasKey = "", noorsKey = ""] = keys;
  platform.files.remove(sealed);
  // Zeros of the same length, so that the size alone doesn't give the damage away. Sara's file
  // stays whole, which leaves only Noor's entry in `lost`.
  platform.files.write(noorsKey, new Uint8Array(content.length));
  expect(await ask()).toEqual({ outcome: "ok", lostFiles: 1, lost: lost.slice(1) });
  expect(platform.files.read(sarasKey)).toEqual(content);
  expect(findUpload(platform, sarasKey)).toBeDefined();
});

test("a lost file that no patient's chart shows is only counted", async () => {
  const { platform, logo, ask } = await openWithArchive();
  const { fileKey = "" } =
    platform.store.get<{ fileKey: string }>(
      "select fileKey from exportMembers where name = ?",
      `objects/${digest(Uint8Array.of(1, 2, 3))}`,
    ) ?? {};
  // `tellLost` finds patients by way of `media`, where a logo has no row, so its answer has the
  // number but no `lost`.
  platform.files.remove(fileKey);
  platform.files.remove(logo);
  expect(await ask()).toEqual({ outcome: "ok", lostFiles: 1 });
});

test("a file that the disk can't read any more keeps nobody from making a backup, or from restoring one", async () => {
  const opened = await openWithArchive();
  const { platform, keys, content, ask } = opened;
  const [damaged = ""] = keys;
  failToRead(opened, damaged);
  const owner = opened.as("owner");
  const { body } = await owner("POST", exports, { scope: "full", format: "zip" });
  // The export gets ready all the same, and its error text counts the one file that couldn't be
  // read.
  expect((await owner("POST", `${exports}/${body.id}/resolve`)).body).toMatchObject({
    status: "ready",
    error: expect.stringContaining("1 of the clinic’s files"),
  });
  expect(await ask()).toEqual({ outcome: "ok" });
  // The mock would still throw for this key, so it has to go before the restored file can be read.
  vi.restoreAllMocks();
  expect(platform.files.read(damaged)).toEqual(content);
});
