// A patient's profile as a Word document, with the sections that staff choose.
import { LANGS } from "../../../src/data/tables/in-language.ts";
import { PROFILE_DOCX_SECTIONS } from "../../../src/data/tables/profile-sections.ts";
import { sendDocument } from "../../core/documents/send-document.ts";
import { smallPicture } from "../../core/documents/small-picture.ts";
import { listOf, oneOf, readFields } from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { badRequest } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { besideOthers } from "../../core/side-thread.ts";
import { nameInFile } from "../patients/name-in-file.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { readAlbum } from "./album.ts";
import { openFile, type ProfileText, readProfile } from "./profile-text.ts";

const PATH = "/api/staff/patients/:id/profile-docx";

export const profileDocument: Area = {
  name: "profile-document",
  routes(app, platform) {
    // The slow work is done in `prepare`, which may wait for pictures and threads. What it
    // resolves to reaches the handler as its second argument and is sent as it is.
    staffRoutes(app, platform).post(PATH, (_call, document: Response) => document, { prepare: makeProfile });
  },
};

/**
 * The two types have to agree with what `profile-thread.ts` receives and posts back, since nothing
 * else ties the message to the code on the other side.
 */
const threadOf = besideOthers<ProfileText, ArrayBuffer>(new URL("./profile-thread.ts", import.meta.url));

/** The longer side of a patient's picture, in pixels: on paper, finer than anybody sees. */
const LONGEST = 1200;

/**
 * The patient's file is opened before any picture is made, so a patient who isn't found costs no
 * such work. The album comes next, because `readProfile` takes it ready-made, and only the
 * finished text goes to the clinic's thread.
 */
async function makeProfile(call: Call<Staff, typeof PATH>): Promise<Response> {
  const { sections, lang } = readFields(call.body, {
    sections: listOf(oneOf(...PROFILE_DOCX_SECTIONS.map(({ key }) => key))),
    lang: oneOf(...LANGS),
  });
  // A set keeps the first place of each key: visits, media, visits becomes visits, media.
  const chosen = [...new Set(sections)];
  if (chosen.length === 0) throw badRequest("sections");
  const file = openFile(call, lang);
  const { clinicId } = call.who;
  /** One that can't be read is listed. */
  const makeSmall = (picture: Uint8Array) =>
    smallPicture(clinicId, { picture, longest: LONGEST, type: "jpg" });
  const album = chosen.includes("media") ? await readAlbum(file, makeSmall) : [];
  const document = await threadOf(clinicId)(await readProfile(file, chosen, album));
  return sendDocument(document, `Patient profile ${nameInFile(file.patient)}`, "docx");
}
