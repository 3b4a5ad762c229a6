// The album in a profile: the pictures themselves with their captions, and a list of what a document can't show.
import { fmtDMY } from "../../../src/data/tables/dates.ts";
import { inLanguage } from "../../../src/data/tables/in-language.ts";
import { formatLabelForContentType } from "../../../src/data/tables/media-formats.ts";
import { listFacts } from "../../core/documents/directions.ts";
import type { Picture } from "../../core/documents/small-picture.ts";
import { Refusal } from "../../core/refusal.ts";
import { filesOf, type StoredMedia } from "../media/media-records.ts";
import type { Part, PatientFile } from "./parts.ts";

const COPY = {
  en: {
    file: "File",
    added: "Added",
    others: "Other files in the album",
    limit: (shown: number, all: number) =>
      `The album has ${all} pictures. The newest ${shown} are shown here, the others are listed below.`,
  },
  ar: {
    file: "الملف",
    added: "تاريخ الإضافة",
    others: "ملفات أخرى في الألبوم",
    limit: (shown: number, all: number) =>
      `عدد الصور في الألبوم: ${all}. تظهر هنا أحدث الصور وعددها ${shown}، والباقي مذكور في القائمة أدناه.`,
  },
};

/** They make a file of about 8 MB, in about 20 seconds. */
const MOST_PICTURES = 50;

/** `makeSmall` answers null for a picture that it can't read. */
export async function readAlbum(
  { call, patient, lang, isAr, zone }: PatientFile,
  makeSmall: (picture: Uint8Array) => Promise<Picture | null>,
): Promise<Part[]> {
  const { platform } = call;
  const copy = COPY[lang];
  const files = filesOf(platform, patient.id);
  const images = files.filter(({ type }) => type === "image");
  // The set holds the same objects as files, so the lookup below goes by identity, and toSorted
  // works on a copy, so files keeps its order. Of 63 images, the 50 with the latest createdAt are
  // wanted and the other 13 end up in the list.
  const wanted = new Set(
    images.toSorted((one, other) => other.createdAt.localeCompare(one.createdAt)).slice(0, MOST_PICTURES),
  );
  const captionOf = ({ caption, captionAr }: StoredMedia) => inLanguage(caption, captionAr, isAr);
  const pictures: (Picture & { caption: string })[] = [];
  const others: StoredMedia[] = [];
  for (const file of files) {
    // Asked before each file, since making the small pictures is the slow part: once the caller
    // has gone, the rest is not worth the work.
    if (call.signal.aborted) throw new Refusal(408, "caller_gone");
    // Only a wanted image is looked up in the store, and one whose size is null is never read, so
    // a lost upload costs its picture but not the whole document.
    const isStored = wanted.has(file) && platform.files.size(file.uploadKey) !== null;
    const picture = isStored ? await makeSmall(platform.files.read(file.uploadKey)) : null;
    const caption = listFacts([captionOf(file), fmtDMY(file.createdAt, zone)], isAr);
    // Whatever did not become a picture goes to the list: other types, older images, missing
    // uploads and pictures that makeSmall can't read. So each file appears exactly once.
    if (picture) pictures.push({ ...picture, caption });
    else others.push(file);
  }
  const columns = [
    { name: copy.file, share: 80 },
    { name: copy.added, share: 20 },
  ];
  const rows = others.map((file) => [
    listFacts([captionOf(file), formatLabelForContentType(file.contentType) ?? ""], isAr),
    fmtDMY(file.createdAt, zone),
  ]);
  // Exactly 50 images need no remark; 51 do.
  const isCut = images.length > MOST_PICTURES;
  return [
    ...(isCut ? [{ text: copy.limit(MOST_PICTURES, images.length) }] : []),
    ...(pictures.length > 0 ? [{ pictures }] : []),
    ...(rows.length > 0 ? [{ heading: copy.others }, { table: { columns, rows } }] : []),
  ];
}
