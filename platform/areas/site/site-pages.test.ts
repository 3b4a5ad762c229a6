/*
 * Checks the HTML that visitors get: which records it shows, in which order and language, how
 * typed text is escaped, and whose clinic it belongs to. Rows mostly go straight into the store
 * through put and the fixtures, past the editors' routes. The test about dates uses those routes,
 * because publishing through them is what sets the day. Pages are then read without a session,
 * except where the test is about who has signed in.
 */
import { expect, test } from "vitest";
import { type Ask, openClinic, type Person } from "../../clinic-fixture.ts";
import type { Stored } from "../../core/store.ts";
import { putColleague, putService } from "../../records-fixture.ts";
import { clinics } from "../../seed/people.ts";
import { putPortalPatient, signIn } from "../portal/patient-fixture.ts";
import { changeBrandTexts } from "./brand-record.ts";
import { SITE_PAGES } from "./site-pages/page.ts";

const clinicId = clinics.nakhla.id;

function openSite() {
  const clinic = openClinic();
  const { store } = clinic.platform;
  // Columns in the row win over the ones set here, because they are spread last. With the same
  // sortOrder by default, a test that cares about order has to get it from something else.
  const put = (table: string, row: Record<string, Stored>): string => {
    const id = crypto.randomUUID();
    store.insert(table, { id, clinicId, sortOrder: 1, ...row });
    return id;
  };
  // Only the row of an upload, without a file. That is enough here, as the pages carry the
  // picture's address and nobody loads it.
  const putPicture = (): string => {
    const key = crypto.randomUUID();
    const about = { purpose: "site picture", contentType: "image/png", bytes: 1, expiresAt: "" };
    store.insert("uploads", { key, clinicId, ...about });
    return key;
  };
  const read = async (path: string): Promise<string> => (await clinic.ask("GET", path)).body;
  return { ...clinic, put, putPicture, read };
}

test("visitors see what is published, and nothing else", async () => {
  const { platform, put, putPicture, read } = openSite();
  const dentist = putColleague(platform, { nameAr: "د. رند" });
  const gone = putColleague(platform, { nameAr: "زميل سابق", archived: true });
  const opinion = { bodyEn: "", authorName: "مريض", published: true };
  const post = { kind: "post", titleEn: "", bodyEn: "", bodyAr: "", published: true };
  const news = put("sitePosts", { ...post, titleAr: "خبر منشور" });
  const [shown, removed] = [putPicture(), putPicture()];
  const photos = { beforeMediaId: putPicture(), afterMediaId: putPicture() };
  const result = { titleEn: "", captionEn: "", captionAr: "", published: true, consentConfirmed: true };

  putService(platform, { nameAr: "خدمة ظاهرة" });
  putService(platform, { nameAr: "خدمة مخفية", siteVisible: false });
  put("siteComments", { ...opinion, teamId: dentist, bodyAr: "رأي منشور" });
  // The home page shows this featured opinion but not the plain one above it, while the team page
  // shows both. Being featured doesn't help a draft, or an opinion about an archived colleague.
  put("siteComments", { ...opinion, teamId: dentist, bodyAr: "رأي بارز", featured: true });
  put("siteComments", { ...opinion, teamId: dentist, bodyAr: "رأي مسودة", featured: true, published: false });
  put("siteComments", { ...opinion, teamId: gone, bodyAr: "رأي عن زميل سابق", featured: true });
  put("sitePosts", { ...post, titleAr: "خبر مؤرشف", archived: true });
  put("siteImages", { postId: news, mediaId: shown, captionAr: "", captionEn: "" });
  put("siteImages", { postId: news, mediaId: removed, captionAr: "", captionEn: "", archived: true });
  put("siteResults", { ...result, ...photos, titleAr: "حالة بموافقة" });
  put("siteResults", { ...result, titleAr: "حالة بلا موافقة", consentConfirmed: false });
  // With no Arabic text, the Arabic page falls back to the English one instead of leaving the
  // section out.
  changeBrandTexts(platform, clinicId, { aboutAr: "", aboutEn: "Only in English" });

  for (const [path, seen, unseen] of [
    ["/site", ["رأي بارز", "خدمة ظاهرة"], ["رأي منشور", "رأي مسودة", "رأي عن زميل سابق", "خدمة مخفية"]],
    ["/site/services", ["خدمة ظاهرة", "السعر عند الطلب", "٣٠ دقيقة"], ["خدمة مخفية"]],
    ["/site/team/", ["د. رند", "رأي منشور", "رأي بارز"], ["زميل سابق", "رأي مسودة"]],
    ["/site/updates", ["خبر منشور", `/api/site/media/${shown}`], ["خبر مؤرشف", removed]],
    ["/site/results", ["حالة بموافقة", ...Object.values(photos)], ["حالة بلا موافقة"]],
    ["/site/about", ["Only in English"], []],
  ] as const) {
    const page = await read(path);
    expect([path, seen.filter((text) => !page.includes(text))]).toEqual([path, []]);
    expect([path, unseen.filter((text) => page.includes(text))]).toEqual([path, []]);
  }
});

test("the newest post comes first, by the day on which it was first published", async () => {
  const { platform, put, as, read } = openSite();
  const posts = "/api/staff/site-content/posts";
  const write = async (method: string, path: string, body: object) =>
    (await as("owner")(method, path, body)).body.id;
  // Put straight into the store, the two posts made from this are published without a day.
  const old = { kind: "post", titleEn: "", bodyEn: "", bodyAr: "", published: true };
  const unknown = put("sitePosts", { ...old, titleAr: "خبر قديم" });
  put("sitePosts", { ...old, titleAr: "خبر قديم آخر" });
  const first = await write("POST", posts, { kind: "post", titleAr: "الأول" });
  const second = await write("POST", posts, { kind: "post", titleAr: "الثاني" });
  // The second post goes out on 10 March at 22:00 UTC, which is 01:00 on 11 March in Baghdad.
  // Hiding it on the 13th and showing it again on the 14th keeps that first day, so it stays below
  // the post of the 12th. Correcting the undated post on the 15th gives it no day either.
  for (const [now, id, change] of [
    // Past midnight in Baghdad.
    ["2025-03-10T22:00:00Z", second, { published: true }],
    ["2025-03-12T09:00:00Z", first, { published: true }],
    ["2025-03-13T09:00:00Z", second, { published: false }],
    ["2025-03-14T09:00:00Z", second, { published: true }],
    ["2025-03-15T09:00:00Z", unknown, { titleAr: "خبر قديم مصحّح" }],
  ] as const) {
    platform.clock.set(Date.parse(now));
    await write("PATCH", `${posts}/${id}`, change);
  }
  // Turns each card into its lines of text without tags and drops the first line, which leaves the
  // title and, where there is one, the day.
  const shown = (page: string) =>
    [...page.matchAll(/<li data-record.*?<\/li>/gs)].map(([card]) =>
      card
        .replace(/<[^>]*>/g, "")
        .trim()
        .split(/\s*\n\s*/)
        .slice(1),
    );
  expect(shown(await read("/site/updates"))).toEqual([
    ["الأول", "نُشر في ١٢ آذار ٢٠٢٥"],
    ["الثاني", "نُشر في ١١ آذار ٢٠٢٥"],
    ["خبر قديم مصحّح"],
    ["خبر قديم آخر"],
  ]);
  expect(await read("/site/updates?lang=en")).toContain("Published 12 March 2025");
  const { body } = await as("owner")("GET", posts);
  expect(body.map(({ id }: { id: string }) => id).slice(-2)).toEqual([first, second]);
});

test("everything typed is shown as text, and only links to web pages lead somewhere", async () => {
  const { platform, put, read } = openSite();
  // Ends an attribute in either kind of quotes and the tag around it, then tries to run a script
  // in two ways.
  const typed = `"'><script>alert(1)</script><img src=x onerror=alert(1)>`;
  const both = (...fields: string[]) =>
    Object.fromEntries(fields.flatMap((field) => [`${field}Ar`, `${field}En`]).map((name) => [name, typed]));
  const teamId = putColleague(platform, both("name", "title", "bio", "credentials"));
  const shown = { published: true };
  putService(platform, both("name", "desc"));
  put("siteComments", { ...shown, ...both("body"), teamId, authorName: typed, featured: true, rating: 4 });
  put("sitePosts", { ...shown, ...both("title", "body"), kind: "event" });
  put("siteResults", { ...shown, ...both("title", "caption"), consentConfirmed: true });
  platform.store.update("clinics", clinicId, { name: typed, nameAr: typed, city: typed, cityAr: typed });
  platform.store.insert("siteBrands", {
    clinicId,
    phone: typed,
    palette: typed,
    brandGrade: { seed: typed },
  });
  // heroMediaId is no picture's id here, and the map's link isn't a web address. Of the two social
  // links, the one with plain http must be left out, and the one with https must stay, with its
  // quote and brackets escaped.
  changeBrandTexts(platform, clinicId, {
    ...both("tagline", "hero", "heroSub", "about", "mission", "address", "hours"),
    email: typed,
    valuesList: [{ title_ar: typed, title_en: typed, desc_ar: typed, desc_en: typed }],
    stats: [{ value: typed, label_ar: typed, label_en: typed }],
    heroMediaId: typed,
    mapUrl: "javascript:alert(1)",
    socials: { facebook: "http://plain.example/", x: 'https://safe.example/"><b>' },
  });
  // Goes over SITE_PAGES itself, so a page added there is tested too.
  for (const leaf of Object.keys(SITE_PAGES)) {
    for (const lang of ["ar", "en"]) {
      const page = await read(`/site${leaf}?lang=${lang}`);
      // Shows that typed text did reach the page. Without it, a page that left everything out
      // would pass the next check.
      expect(page).toContain("&lt;script&gt;");
      expect(page).not.toMatch(/<script|<img src=x|javascript:|plain\.example/);
    }
  }
  expect(await read("/site/contact-details")).toContain('href="https://safe.example/&quot;&gt;&lt;b&gt;"');
});

test("a text in the other language says so, and stays where it belongs", async () => {
  const { platform, put, read } = openSite();
  const teamId = putColleague(platform, { nameEn: "Dr. Rand", nameAr: "" });
  const opinion = { teamId, bodyEn: "Kind.", bodyAr: "", published: true, featured: true };
  put("siteComments", { ...opinion, authorName: "أم حسين" });
  put("siteComments", { ...opinion, authorName: "" });
  changeBrandTexts(platform, clinicId, { aboutAr: "بدأنا بكرسي واحد.", aboutEn: "" });

  // An English page without an English text shows the Arabic one and marks it with lang, so that
  // browsers and screen readers can treat it as Arabic.
  expect(await read("/site/about?lang=en")).toMatch(/<p dir="auto" lang="ar"[^>]*>بدأنا/);
  expect(await read("/site/team")).toMatch(/<h2 dir="auto" lang="en"[^>]*>Dr\. Rand/);
  const footers = (await read("/site?lang=en")).match(/<footer>.*<\/footer>/g) ?? [];
  // Without an author the footer is the colleague's name alone, with no separator in front.
  expect(footers.map((footer) => footer.replace(/<[^>]*>/g, ""))).toEqual(["أم حسين · Dr. Rand", "Dr. Rand"]);
});

test("the clinic's phone can be called, also a landline", async () => {
  const { platform, read } = openSite();
  platform.store.insert("siteBrands", { clinicId, phone: "01 778 1234" });
  // The spaces go, and the leading 0 stays: 01 778 1234 becomes 017781234.
  expect(await read("/site/contact-details")).toContain('href="tel:017781234"');
});

test("the button to book calls the clinic, and only those with a username are led to the app", async () => {
  const { platform, read } = openSite();
  // Looks at the booking section alone, so links in the rest of the page don't count. If the
  // section is missing, the text is empty and the checks fail.
  const booking = async () =>
    /data-site-section="booking">(.*?)<\/section>/s.exec(await read("/site/book?lang=en"))?.[1] ?? "";
  const linksOf = (text: string) => [...text.matchAll(/<a href="([^"]*)"/g)].map(([, href]) => href);
  const unreachable = await booking();
  expect(linksOf(unreachable)).toEqual(["/portal"]);
  expect(unreachable).toContain("Our address and phone number will be here soon.");
  changeBrandTexts(platform, clinicId, { email: "hello@clinic.example" });
  expect(await booking()).toContain("Contact us");

  platform.store.insert("siteBrands", { clinicId, phone: "0770 555 0101" });
  const known = await booking();
  expect(linksOf(known)).toEqual(["tel:07705550101", "/portal"]);
  expect(known).toMatch(/Contact us.*class="button".*username/s);
});

test("people of every clinic see their own site at the same address", async () => {
  const clinic = openSite();
  const nameAt = async (cookie: string, path = "/site") =>
    /<title>(.*)<\/title>/.exec((await clinic.ask("GET", path, undefined, { cookie })).body)?.[1];
  // The session as the browser keeps it: JSON in base64url, in the cookie that tokenOfCookies
  // reads.
  const cookieOf = (person: Person) =>
    `hosted-auth-token=${Buffer.from(JSON.stringify(clinic.session(person))).toString("base64url")}`;
  const { nakhla, dhifaf } = clinics;
  clinic.platform.store.insert("siteBrands", { clinicId: dhifaf.id, host: "dhifaf.example" });

  expect(await nameAt("")).toBe(nakhla.nameAr);
  expect(await nameAt("hosted-auth-token=nonsense")).toBe(nakhla.nameAr);
  expect(await nameAt("", "http://dhifaf.example/site")).toBe(dhifaf.nameAr);
  const ofStaff = cookieOf("secondOwner");
  expect(await nameAt(ofStaff)).toBe(dhifaf.nameAr);
  // These pages ask whose session it is, not whether it still gives access, so the same cookie
  // leads to the same clinic two hours later.
  clinic.platform.clock.advance(2 * 60 * 60_000);
  expect(await nameAt(ofStaff)).toBe(dhifaf.nameAr);
  // A session counts for more than the address: staff and patients of Nakhla see its site at
  // Dhifaf's host too.
  expect(await nameAt(cookieOf("owner"), "http://dhifaf.example/site")).toBe(nakhla.nameAr);
  putPortalPatient(clinic.platform);
  const patient = await signIn(clinic);
  expect((await patient("GET", "http://dhifaf.example/site")).body).toContain(nakhla.nameAr);
  // Adds the staff cookie to each of the patient's requests. With both sessions at once the
  // staff's clinic wins, as clinicOfStaff is asked first.
  const besideStaff: Ask = (method, path, body, more) =>
    clinic.ask(method, path, body, { cookie: `${ofStaff}; ${more?.cookie}` });
  const patientAndStaff = await signIn({ ask: besideStaff });
  expect((await patientAndStaff("GET", "/site")).body).toContain(dhifaf.nameAr);
});

test("pages are never kept, may show our pictures, and lead editors to their screen", async () => {
  const { platform, ask, read } = openSite();
  const { headers } = await ask("GET", "/site/results");
  expect(headers.get("cache-control")).toBe("no-store");
  expect(headers.get("content-security-policy")).toContain("img-src 'self'");
  // The way to the editors' screen works with and without the slash at the end, and needs no
  // session, since showPage doesn't check who asks.
  for (const path of ["/site?edit=1", "/site/team/?edit=1"]) {
    const { status, headers } = await ask("GET", path);
    expect([path, status, headers.get("location")]).toEqual([path, 302, "/app/siteadmin?edit=1"]);
  }

  const english = await read("/site/results?lang=en");
  expect(english).toContain('<html lang="en" dir="ltr">');
  expect(english).toContain('href="/site/team?lang=en"');
  // A clinic may have no English site.
  platform.store.insert("siteBrands", { clinicId, enDisabled: true });
  // The same address now gives Arabic, and no link offers English any more.
  const arabic = await read("/site/results?lang=en");
  expect(arabic).toContain('<html lang="ar" dir="rtl">');
  expect(arabic).not.toContain("lang=en");
});
