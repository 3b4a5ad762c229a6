// What the demonstration clinic tells about itself on its public site. Its pictures are drawings, and nobody in it is real.
import { readFileSync } from "node:fs";
import type { SitePost, SiteResult, SiteTeamMember, TeamComment } from "../../src/data/records/site.ts";
import { type BrandTexts, changeBrandTexts } from "../areas/site/brand-record.ts";
import { readClinicValue } from "../core/clinic-values.ts";
import { keepFile } from "../core/uploads.ts";
import type { ClinicWriter } from "./clinic-writer.ts";
import { idsOf } from "./ids.ts";
import { printHeader, siteServices, siteTeam } from "./site.ts";

const id = idsOf("000c");

/**
 * The address and email are taken from the print header, so that the site and printed papers start
 * out with the same ones.
 */
const { addressEn, addressAr, email } = printHeader;

/** Without the clinic's name, which people change. */
const brand: Partial<BrandTexts> = {
  addressEn,
  addressAr,
  email,
  taglineEn: "Dentists for the whole family",
  taglineAr: "عيادة أسنان لكل العائلة",
  heroEn: "Your teeth in good hands, close to home",
  heroAr: "أسنانك بأيدٍ أمينة، قرب بيتك",
  heroSubEn:
    "Check-ups, fillings, braces and implants under one roof. We’re open until nine in the evening, every day.",
  heroSubAr: "فحص وحشوات وتقويم وزراعة في مكان واحد، ودوامنا كل يوم حتى التاسعة مساءً.",
  aboutEn: [
    "We opened in Mansour in 2012 with one chair. Today three dentists work here, each in their own field, and they discuss difficult cases with each other.",
    "Before every treatment you see your X-ray, hear what can be done and what it costs. Then you decide, without any hurry.",
  ].join("\n\n"),
  aboutAr: [
    "بدأنا في المنصور سنة 2012 بكرسي واحد. اليوم نحن ثلاثة أطباء، لكل واحد منا اختصاصه، ونتشاور في الحالات الصعبة.",
    "قبل أي علاج نريك صورة الأشعة ونشرح لك الخيارات والكلفة، ثم تقرر أنت على مهلك.",
  ].join("\n\n"),
  missionEn: "That nobody puts off a visit to the dentist because of fear or an unknown bill.",
  missionAr: "ألا يؤجل أحد علاج أسنانه خوفاً من الألم أو من كلفة لا يعرفها.",
  valuesList: [
    {
      title_en: "Clear prices",
      title_ar: "أسعار واضحة",
      desc_en: "You know what a treatment costs before it begins.",
      desc_ar: "تعرف كلفة العلاج قبل أن نبدأ.",
    },
    {
      title_en: "No unnecessary work",
      title_ar: "لا علاج بلا حاجة",
      desc_en: "If a tooth can be saved, we save it.",
      desc_ar: "السن الذي يمكن إنقاذه لا نقلعه.",
    },
    {
      title_en: "Clean instruments",
      title_ar: "أدوات معقمة",
      desc_en: "Each set is opened in front of you.",
      desc_ar: "لكل مريض أدواته، ونفتح غلافها أمامه.",
    },
  ],
  stats: [
    { value: "2012", label_en: "the year we opened", label_ar: "سنة الافتتاح" },
    { value: "3", label_en: "dentists, three fields", label_ar: "أطباء بثلاثة اختصاصات" },
    { value: "7", label_en: "days a week", label_ar: "أيام في الأسبوع" },
  ],
  hoursEn: "Every day, 9 am to 9 pm",
  hoursAr: "كل يوم من 9 صباحاً حتى 9 مساءً",
  mapUrl: "https://maps.example/mansour/ramadan-street-14",
  socials: { instagram: "https://pictures.example/nakhla.dental" },
};

/**
 * Each pair names a member who already exists, by the id from siteTeam, and the texts to add to
 * that member. Nobody is created from this list: an id without a row in the store is passed over.
 */
const team: [id: string, texts: Partial<SiteTeamMember>][] = [
  [
    siteTeam.owner.id,
    {
      titleEn: "Prosthodontist",
      titleAr: "أخصائي تعويضات الأسنان",
      bioEn: "Makes crowns, bridges and dentures that nobody notices. He founded the clinic.",
      bioAr: "تيجانه وجسوره وأطقمه لا تفرق عن الأسنان الطبيعية، وهو مؤسس العيادة.",
      credentialsEn: "BDS, MSc in prosthodontics",
      credentialsAr: "بكالوريوس طب أسنان، ماجستير تعويضات",
      yearsExperience: 19,
    },
  ],
  [
    siteTeam.dentist.id,
    {
      titleEn: "Orthodontist",
      titleAr: "أخصائية تقويم الأسنان",
      bioEn: "Straightens the teeth of children and adults, with braces or clear aligners.",
      bioAr: "تعالج الصغار والكبار بالتقويم الثابت أو القوالب الشفافة.",
      credentialsEn: "BDS, higher diploma in orthodontics",
      credentialsAr: "بكالوريوس طب أسنان، دبلوم عالٍ في التقويم",
      yearsExperience: 9,
    },
  ],
  [
    siteTeam.secure.id,
    {
      titleEn: "Oral surgeon",
      titleAr: "أخصائي جراحة الفم",
      bioEn: "Removes wisdom teeth and places implants. He is here in the afternoons.",
      bioAr: "يقلع أسنان العقل ويزرع الأسنان، ودوامه بعد الظهر.",
      credentialsEn: "BDS, MSc in oral surgery",
      credentialsAr: "بكالوريوس طب أسنان، ماجستير جراحة فم",
      yearsExperience: 12,
    },
  ],
];

/**
 * sortOrder is left out because it follows from an entry's place in its list, and archived because
 * nothing here starts out archived.
 */
type Written<Item> = Omit<Item, "archived" | "sortOrder">;

/**
 * picture is the name of a file in the `files` folder beside this module, not a field of the post;
 * seedSiteContent takes it out and stores the image separately. The last post is unpublished, so
 * the clinic also has a draft. The order of the entries is the order of the posts.
 */
export const demoPosts: Record<string, Written<SitePost> & { picture?: string }> = {
  panorama: {
    id: id(1),
    kind: "post",
    titleEn: "Panoramic X-rays, now in the clinic",
    titleAr: "أشعة البانوراما صارت في العيادة",
    bodyEn:
      "You no longer have to go to another place for it. It takes a minute, and your dentist sees it at once.",
    bodyAr: "لا داعي بعد اليوم لمراجعة مركز أشعة. الصورة تأخذ دقيقة، ويراها طبيبك فوراً.",
    published: true,
    picture: "panorama.jpg",
  },
  schoolWeek: {
    id: id(2),
    kind: "event",
    titleEn: "Free check-ups before school starts",
    titleAr: "فحص مجاني قبل دوام المدارس",
    bodyEn: "In the last week of the holidays we check the teeth of all children up to 12 free of charge.",
    bodyAr: "في آخر أسبوع من العطلة نفحص أسنان الأطفال حتى عمر 12 سنة مجاناً.",
    published: true,
  },
  afterExtraction: {
    id: id(3),
    kind: "procedure",
    titleEn: "What to eat after an extraction",
    titleAr: "ماذا تأكل بعد قلع السن؟",
    bodyEn: "Soft and lukewarm on the first day: soup, yoghurt, mashed potatoes.",
    bodyAr: "في اليوم الأول طعام ليّن وفاتر: شوربة، لبن، بطاطا مهروسة.",
    published: false,
  },
};

/**
 * teamId ties a comment to the member it is about. The last one differs in several ways at once:
 * it has no rating, no English text and is not published, so whatever shows comments has to cope
 * with a null rating and a blank bodyEn.
 */
const comments: (Written<TeamComment> & { teamId: string })[] = [
  {
    id: id(11),
    teamId: siteTeam.owner.id,
    authorName: "أم حسين",
    bodyEn: "I had put off my bridge for two years. It took two visits, and nothing hurt.",
    bodyAr: "أجّلت الجسر سنتين من الخوف، وخلص بزيارتين وبدون أي ألم.",
    rating: 5,
    featured: true,
    published: true,
  },
  {
    id: id(12),
    teamId: siteTeam.dentist.id,
    authorName: "والد رقية",
    bodyEn: "She explains everything to my daughter first, and only then begins.",
    bodyAr: "تشرح لبنتي كل خطوة قبل ما تبدأ، وصارت البنت تحب موعدها.",
    rating: 5,
    featured: true,
    published: true,
  },
  {
    id: id(13),
    teamId: siteTeam.secure.id,
    authorName: "علاء",
    bodyEn: "The wisdom tooth was out before I noticed. I waited a little long, though.",
    bodyAr: "شلع سن العقل وما حسيت بيه، بس انتظرت شوية.",
    rating: 4,
    featured: false,
    published: true,
  },
  {
    id: id(14),
    teamId: siteTeam.dentist.id,
    authorName: "نور",
    bodyEn: "",
    bodyAr: "ارتحت هواية للتعامل.",
    rating: null,
    featured: false,
    published: false,
  },
];

/**
 * A stored result points at its two pictures by media id, but those ids exist only once the files
 * have been kept. Until then an entry carries the file names in `before` and `after`.
 */
type Case = Omit<Written<SiteResult>, "beforeMediaId" | "afterMediaId"> & { before: string; after: string };

/**
 * The two cases form a contrast: the first has the patient's consent and is published, the second
 * has neither. Both belong to the same service, so its id has to exist in siteServices.
 */
const results: Case[] = [
  {
    id: id(21),
    titleEn: "Crowded front teeth",
    titleAr: "تزاحم الأسنان الأمامية",
    captionEn: "Fixed braces for 14 months.",
    captionAr: "تقويم ثابت لمدة 14 شهراً.",
    serviceId: siteServices.braces.id,
    consentConfirmed: true,
    published: true,
    before: "smile-1.jpg",
    after: "smile-5.jpg",
  },
  {
    id: id(22),
    titleEn: "Halfway with braces",
    titleAr: "تقويم في منتصف العلاج",
    captionEn: "The first six months and the months after them.",
    captionAr: "الأشهر الستة الأولى وما بعدها.",
    serviceId: siteServices.braces.id,
    consentConfirmed: false,
    published: false,
    before: "smile-2.jpg",
    after: "smile-4.jpg",
  },
];

/**
 * The brand and team texts are written only where there are none yet, while posts, comments and
 * results are added without such a check. The members of siteTeam must be in the store before this
 * runs, or their texts are skipped.
 */
export function seedSiteContent({ platform, clinicId, add }: ClinicWriter): void {
  // In an older store, the clinic may have written about itself and its people already.
  if (!readClinicValue(platform, clinicId, "siteBrand", null)) changeBrandTexts(platform, clinicId, brand);
  for (const [memberId, texts] of team) {
    // In SQL, || joins texts and binds tighter than =, so the row is found only if all four texts
    // together are blank. A single written title or bio is enough to keep the whole row as it is.
    // A null among them makes the joined text null, which equals nothing, so such a row is not
    // changed either.
    const isBlank = "select 1 from siteTeam where id = ? and titleEn || titleAr || bioEn || bioAr = ''";
    // The update brings in all the texts of the member, credentials and years of experience
    // included, although only titles and bios were tested.
    if (platform.store.get(isBlank, memberId)) platform.store.update("siteTeam", memberId, texts);
  }

  // This stores one picture and returns what keepFile gives back, used below as the media id. Each
  // call reads and keeps the file anew, so naming the same picture twice would call keepFile
  // twice.
  const keep = (name: string) => {
    // The path is resolved from this module and not from the working directory, so seeding works
    // wherever the process was started. A missing file throws here and ends the seeding part way,
    // after the brand and team texts.
    const bytes = readFileSync(new URL(`files/${name}`, import.meta.url));
    // The content type is fixed, so a picture named in the lists above has to be a JPEG.
    return keepFile(platform, { clinicId, purpose: "site picture", contentType: "image/jpeg" }, bytes);
  };
  // picture is split off so that it does not reach the sitePosts record. Positions count from 0
  // and sortOrder from 1: panorama gets 1, schoolWeek 2 and afterExtraction 3.
  for (const [index, { picture, ...post }] of Object.values(demoPosts).entries()) {
    add("sitePosts", { ...post, sortOrder: index + 1 });
    // Only panorama has a picture; the other posts end here, without a siteImages record.
    if (!picture) continue;
    const mediaId = keep(picture);
    // The image is a record of its own that joins the post to the kept file, so the post has to be
    // added first. sortOrder is 1 because a post has at most one picture here.
    add("siteImages", { postId: post.id, mediaId, captionEn: "", captionAr: "", sortOrder: 1 });
  }
  for (const [index, comment] of comments.entries()) {
    // The numbers run over all comments and not for each member: the dentist's two comments get 2
    // and 4.
    add("siteComments", { ...comment, sortOrder: index + 1 });
  }
  for (const [index, { before, after, ...result }] of results.entries()) {
    // Both files are kept before the result is added, because it stores their ids. This also
    // happens for the unpublished case, so two results make four kept pictures.
    const photos = { beforeMediaId: keep(before), afterMediaId: keep(after) };
    // The file names were taken out above, so only the media ids reach the record, under the names
    // that Case leaves out.
    add("siteResults", { ...result, ...photos, sortOrder: index + 1 });
  }
}
