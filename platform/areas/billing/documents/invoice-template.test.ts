/*
 * Checks a clinic's own Word template for invoices through the staff routes, from its upload to
 * the invoice made with it. One helper opens a clinic and sends raw requests, and another adds a
 * patient, a visit with one procedure, and ways to pay and download. Small Word files are built in
 * memory as templates. A download is judged by its x-invoice-doc-source header, which says whether
 * the template, the built-in layout or the fallback was used, and often by the text read back from
 * the file. Some tests reach into the store and the files directly, to bring about states that the
 * routes refuse.
 */
import PizZip from "pizzip";
import { expect, test } from "vitest";
import { openClinic, origin, type Person } from "../../../clinic-fixture.ts";
import { readDocx } from "../../../core/documents/documents-fixture.ts";
import { unzip } from "../../../core/documents/unzip.ts";
import { putItem, putPatient, putVisit } from "../../../records-fixture.ts";
import { clinics } from "../../../seed/people.ts";
import { recordsOf } from "../../exports/records.ts";

const PATH = "/api/staff/invoice-template";

function openTemplates(given: Parameters<typeof openClinic>[0] = {}) {
  const { as, session, fetch, platform } = openClinic(given);
  async function ask(
    method: string,
    path: string,
    { person = "owner" as Person, body = null as Bytes } = {},
  ) {
    const headers = { authorization: `Bearer ${session(person).access_token}` };
    const answer = await fetch(new Request(`${origin}${path}`, { method, headers, body }));
    // The body is kept as bytes, since the answers are Word files and PDFs as well as JSON.
    return { status: answer.status, headers: answer.headers, bytes: await answer.bytes() };
  }
  // The name is percent-encoded and comes back from the server as ف.docx. Without a person, the
  // default in `ask` applies and the owner uploads.
  const upload = (body: Bytes, person?: Person) =>
    ask("POST", `${PATH}?filename=%D9%81.docx`, { person, body });
  return { as, ask, upload, platform };
}

type Bytes = Uint8Array<ArrayBuffer> | null;

/**
 * The main part's type is what tells a Word document from other files, so one test passes the type
 * of files with macros instead.
 */
const contentTypes = (ofDocument: string) =>
  `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/word/document.xml" ContentType="application/${ofDocument}.main+xml"/></Types>`;
const relations = (inside: string) =>
  `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${inside}</Relationships>`;
const relation = (type: string, more: string) =>
  `<Relationship Id="r1" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/${type}" ${more}/>`;

/** A small Word file with this text, and perhaps other parts. */
function word(text: string, parts: Record<string, string> = {}): Uint8Array<ArrayBuffer> {
  const zip = new PizZip();
  // A line that starts with "<" goes in as XML, and any other becomes a paragraph of its own.
  // Nothing is escaped. `parts` comes last, so it can replace a part named here, such as the
  // content types.
  const all = {
    "[Content_Types].xml": contentTypes("vnd.openxmlformats-officedocument.wordprocessingml.document"),
    "_rels/.rels": relations(relation("officeDocument", 'Target="word/document.xml"')),
    "word/document.xml": `<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:body>${text
      .split("\n")
      .map((line) => (line.startsWith("<") ? line : `<w:p><w:r><w:t>${line}</w:t></w:r></w:p>`))
      .join("")}</w:body></w:document>`,
    ...parts,
  };
  for (const [name, content] of Object.entries(all)) zip.file(name, content);
  return Uint8Array.from(zip.generate({ type: "uint8array", compression: "DEFLATE" }));
}

async function openInvoice(given?: Parameters<typeof openClinic>[0]) {
  const opened = openTemplates(given);
  const patientId = putPatient(opened.platform, { mobilePhone: "+964 770 123 4567" });
  const visitId = putVisit(opened.platform, patientId);
  // The name has characters that would break the XML if they were filled in unescaped. The cost
  // counts thousands: 50 is printed as 50,000 dinars.
  const item = { kind: "procedure", name: "تاج زركونيا (سن 11) & <ضمان>", cost: 50 };
  await opened.as("reception")("POST", `/api/staff/visits/${visitId}/mx`, item);
  const invoice = `/api/staff/patients/${patientId}/invoices/${visitId}`;
  // Payments are in single dinars, unlike the cost above.
  const pay = (amountIqd: number) =>
    opened.as("reception")("POST", `${invoice}/payments`, { kind: "payment", amountIqd, method: "cash" });
  async function download(format: "pdf" | "docx", lang = "ar") {
    const { status, headers, bytes } = await opened.ask("POST", `${invoice}/${format}?lang=${lang}`);
    // Holds for the fallback too: a template that can't be used must not cost anybody the invoice.
    expect(status).toBe(200);
    return { source: headers.get("x-invoice-doc-source"), bytes };
  }
  return { ...opened, pay, download };
}

test("the reference, uploaded as it is, gives a proper invoice in both languages", async () => {
  const { ask, upload, pay, download } = await openInvoice();
  // 60,000 paid for 50,000 leaves a rest of 0 and a credit of 10,000, which the texts below
  // expect.
  await pay(60_000);
  const reference = await ask("GET", `${PATH}/reference`, { person: "dentist" });
  expect(reference.headers.get("content-disposition")).toContain('"invoice-template-reference.docx"');
  expect((await upload(Uint8Array.from(reference.bytes))).status).toBe(200);

  const item = "تاج زركونيا (سن 11) & <ضمان>";
  for (const { lang, texts } of [
    {
      lang: "ar",
      texts: [
        "عيادة النخلة لطب الأسنان",
        "سارة علي",
        "إجراء",
        "٥٠٬٠٠٠ د.ع",
        "٠ د.ع",
        "رصيد للمريض",
        "١٠٬٠٠٠ د.ع",
        "الدفعات",
      ],
    },
    {
      lang: "en",
      texts: ["Sara Ali", "Procedure", "50,000 IQD", "0 IQD", "Credit to patient", "10,000 IQD", "Payments"],
    },
  ]) {
    const { source, bytes } = await download("docx", lang);
    expect(source).toBe("template");
    const lines = readDocx(bytes);
    // The order of the lines doesn't matter here, only that each text is a whole line of its own.
    expect(lines).toEqual(expect.arrayContaining([...texts, item, "000001", "+964 770 123 4567"]));
    // A brace left over would be a tag that was not filled in.
    expect(lines.join("\n")).not.toMatch(/[{}]/);
    // The reference has a part for each language, and the other language's part must not be
    // printed.
    expect(lines.includes("Invoice")).toBe(lang === "en");
    // Headers are parts of their own in a Word file, so their tags are checked separately.
    expect(readDocx(bytes, "word/header1.xml").join()).toMatch(/ · 000001 · /);
  }
});

test("the clinic's template is used for Word files until it is removed, and PDFs keep the built-in layout", async () => {
  const { as, ask, upload, download, platform } = await openInvoice();
  const none = { hasTemplate: false, filename: null, byteSize: null, updatedAt: null };
  expect((await as("dentist")("GET", PATH)).body).toEqual(none);
  expect((await download("pdf")).source).toBe("built-in");

  const old = word("Old {patient}");
  // The tags around the list stand in paragraphs of their own, which must leave no empty lines
  // behind: the result below has just two lines.
  const own = word("Ours {number}\n{#items}\n{item}: {amount}\n{/items}");
  const stored = await upload(old);
  const byteSize = old.length;
  expect(JSON.parse(Buffer.from(stored.bytes).toString())).toEqual({
    ok: true,
    filename: "ف.docx",
    byteSize,
  });
  // Receptionists edit the clinic's content unless the owner says otherwise.
  expect((await upload(own, "reception")).status).toBe(200);
  const status = {
    hasTemplate: true,
    filename: "ف.docx",
    byteSize: own.length,
    updatedAt: expect.any(String),
  };
  expect((await as("dentist")("GET", PATH)).body).toEqual(status);
  // The second owner belongs to another clinic, where nothing was uploaded.
  expect((await as("secondOwner")("GET", PATH)).body).toEqual(none);

  const { source, bytes } = await download("docx");
  expect(source).toBe("template");
  expect(readDocx(bytes)).toEqual(["Ours 000001", "تاج زركونيا (سن 11) & <ضمان>: ٥٠٬٠٠٠"]);
  expect((await download("pdf")).source).toBe("built-in");

  expect((await ask("DELETE", PATH, { person: "dentist" })).status).toBe(403);
  expect((await as("owner")("DELETE", PATH)).body).toEqual(none);
  // Removing a template that is already gone succeeds as well.
  expect((await as("owner")("DELETE", PATH)).status).toBe(200);
  expect((await download("docx")).source).toBe("built-in");
  // Nothing is erased: exports still have both.
  const { clinicId } = platform.store.get<{ clinicId: string }>("select clinicId from uploads") ?? {};
  // The rows of each table are spread into an array so that they can be counted.
  const exported = Object.fromEntries(
    [...recordsOf(platform, { clinicId: clinicId ?? "" })].map(([table, rows]) => [table, [...rows]]),
  );
  expect(exported.uploads).toHaveLength(2);
});

test("an invoice gets the usual layout when the template can't be filled in", async () => {
  const { upload, download, platform } = await openInvoice();
  await upload(word("{patient}"));
  const { key } = platform.store.get<{ key: string }>("select key from uploads") ?? {};
  // Written straight into the stored file, because an upload with an unclosed tag would be
  // refused.
  platform.files.write(key ?? "", word("{patient"));
  const damaged = await download("docx");
  expect(damaged.source).toBe("template-fallback");
  expect(readDocx(damaged.bytes)).toContain("٥٠٬٠٠٠ د.ع");
  // Now the clinic's record names a file that no longer exists, which also has to end in the usual
  // layout and not in an error.
  platform.files.remove(key ?? "");
  expect((await download("docx")).source).toBe("template-fallback");
  // As an archive that somebody made up may bring it back.
  platform.store.exec(
    `update clinicValues set value = '{"key":"../tavrin.sqlite"}' where name = 'invoiceTemplate'`,
  );
  // The record now holds a key that belongs to none of the clinic's uploads, and the invoice still
  // comes.
  expect((await download("docx")).source).toBe("template-fallback");
});

/** The sizes in the file's list are changed to one byte. */
function withFalseSizes(zip: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const bytes = Buffer.from(zip);
  // Each entry in a zip's central directory starts with these four bytes and has its unpacked size
  // 24 bytes further on. The search goes on after each find and ends when indexOf gives -1.
  for (let at = 0; (at = bytes.indexOf("PK\x01\x02", at, "latin1")) >= 0; at += 4)
    bytes.writeUInt32LE(1, at + 24);
  return Uint8Array.from(bytes);
}

/**
 * 60 MiB of spaces pass the limit of 50 MiB for unpacked files, yet compress to less than 1 MiB.
 */
const bomb = word(`{patient}${" ".repeat(60 * 1024 * 1024)}`);
// The broken tags fail while the template is read or filled in. "Invoice" alone fills in without
// an error, but is refused since nothing of the invoice would be printed.
test.each<[string, Uint8Array<ArrayBuffer>]>([
  ["an empty file", new Uint8Array()],
  ["another kind of file", Uint8Array.from(Buffer.from("%PDF-1.7 {patient}"))],
  ["half a file", word("{patient}").slice(0, 400)],
  ["a file without tags", word("Invoice")],
  ["a tag that isn't closed", word("{patient")],
  ["a list that isn't closed", word("{#items}{item}")],
  ["an unknown tag", word("{patient} {totl}")],
  ["a row's tag outside of its list", word("{patient} {item}")],
  ["a small file that becomes huge", bomb],
  ["one that lies about its size", withFalseSizes(bomb)],
  [
    "the type of files with macros",
    word("{patient}", { "[Content_Types].xml": contentTypes("vnd.ms-word.document.macroEnabled") }),
  ],
])("a template with %s is refused", async (_what, bytes) => {
  const { as, upload } = openTemplates();
  // Shows that the upload's own size limit, which answers 413, is not what refuses these files.
  expect(bytes.length).toBeLessThan(1024 * 1024);
  const { status, bytes: answer } = await upload(bytes);
  // The answer is the same whatever the reason.
  expect([status, Buffer.from(answer).toString()]).toEqual([422, '{"error":"not_usable"}']);
  expect((await as("owner")("GET", PATH)).body.hasTemplate).toBe(false);
});

test("invoices don't wait for a file that takes too long to try out", async () => {
  const { upload, download } = await openInvoice();
  await upload(word("{patient}"));
  // inItself(2) gives {#arabic} twice, then {patient}, then {/arabic} twice. At 1600 levels the
  // file is still small but takes very long to fill in.
  const inItself = (times: number) => `${"{#arabic}\n".repeat(times)}{patient}${"\n{/arabic}".repeat(times)}`;
  let isTrying = true;
  // Not awaited, so that the downloads below run during the trial.
  const trial = upload(word(inItself(1600))).finally(() => {
    isTrying = false;
  });
  // The template uploaded before stays in use while the new one is tried out.
  for (let made = 0; made < 5; made++) expect((await download("docx")).source).toBe("template");
  // If the downloads had waited for the trial, it would be over by now.
  expect(isTrying).toBe(true);
  // The trial is given up after its time limit, and the file counts as unusable.
  expect((await trial).status).toBe(422);
});

test("a file that only a real invoice makes slow keeps no other clinic waiting", async () => {
  const { platform, ask, upload, download } = await openInvoice();
  const visit = platform.store.get<{ id: string }>("select id from visits")?.id ?? "";
  // openInvoice has put one item on the visit already, so these eleven make twelve.
  for (let items = 1; items < 12; items++) putItem(platform, visit);
  // It is tried out with one item. An invoice with twelve prints 12 × 12 × 12 × 12 lines.
  const lists = `${"{#items}\n".repeat(4)}{patient}${"\n{/items}".repeat(4)}`;
  expect((await upload(word(lists))).status).toBe(200);

  const { id: clinicId } = clinics.dhifaf;
  const patientId = putPatient(platform, { clinicId });
  const visitId = putVisit(platform, patientId, { clinicId, invoiceNo: 1 });
  // This clinic gets a simple template of its own, so that only the first clinic's is slow.
  await upload(word("{patient}"), "secondOwner");
  const path = `/api/staff/patients/${patientId}/invoices/${visitId}/docx?lang=ar`;
  const downloadElsewhere = async () =>
    (await ask("POST", path, { person: "secondOwner" })).headers.get("x-invoice-doc-source");
  // The first one also waits for its thread to start.
  expect(await downloadElsewhere()).toBe("template");

  const made: string[] = [];
  // The slow one is asked for first. `made` records the order in which they finish.
  await Promise.all([
    download("docx").then(() => made.push("the slow one")),
    downloadElsewhere().then(() => made.push("the other clinic's")),
  ]);
  // On a shared thread, the slow invoice would have finished first.
  expect(made).toEqual(["the other clinic's", "the slow one"]);
});

test("a template works as Word saves it, with its tags in pieces and links to what lies elsewhere", async () => {
  const { upload, download } = await openInvoice();
  const piece = (text: string, look = "") => `<w:r>${look}<w:t>${text}</w:t></w:r>`;
  // Together the pieces read “{Patient }”: one tag over two runs, with spelling marks between
  // them, a capital letter and a space before the brace. It must still be found as `patient`.
  const saved = [
    ...[piece("“{Pat"), '<w:proofErr w:type="spellStart"/>', piece("ient", "<w:rPr><w:b/></w:rPr>")],
    ...['<w:proofErr w:type="spellEnd"/>', piece(" }”"), '<w:bookmarkEnd w:id="0"/>'],
  ];
  // The picture is only a link to another place, and the embedded object is no real one. Neither
  // may make the template unusable.
  const links = relation("image", 'Target="https://x.example/a.png" TargetMode="External"');
  const parts = { "word/_rels/document.xml.rels": relations(links), "word/embeddings/oleObject1.bin": "x" };
  expect((await upload(word(`<w:p>${saved.join("")}</w:p>`, parts))).status).toBe(200);
  expect(readDocx((await download("docx")).bytes)).toEqual(["“سارة علي”"]);
});

test("an invoice links to no template elsewhere, from which Word would fetch macros", async () => {
  const { upload, download } = await openInvoice();
  // &#84; is XML for the letter T, so the type reads attachedTemplate only once it is decoded. The
  // target below has a ">" inside its quotes, where a search for the end of the tag could stop too
  // early.
  const type = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/attached&#84;emplate";
  const link = `<Relationship Id="r2" Target="https://x.example/a>.dotm" TargetMode="External" Type="${type}"/>`;
  const theme = relation("theme", 'Target="theme.xml"');
  const settings = (inside: string) =>
    `<w:settings xmlns:w="w" xmlns:r="r">${inside}<w:zoom w:percent="90"/></w:settings>`;
  const parts = {
    "word/settings.xml": settings('<w:attachedTemplate r:id="r2"/>'),
    "word/_rels/settings.xml.rels": relations(`${link}${theme}`),
  };
  expect((await upload(word("{patient}", parts))).status).toBe(200);
  const made = unzip((await download("docx")).bytes, 1024 * 1024);
  // The element and its relationship both have to go, since the element refers to the other by its
  // id. What stood beside them, the zoom and the theme, stays as it was.
  expect(made.get("word/settings.xml")?.toString()).toBe(settings(""));
  expect(made.get("word/_rels/settings.xml.rels")?.toString()).toBe(relations(theme));
});

/** The reference as a program or person changed it. */
async function changed(ask: ReturnType<typeof openTemplates>["ask"], change: (text: string) => string) {
  const zip = new PizZip((await ask("GET", `${PATH}/reference`)).bytes);
  const text = zip.file("word/document.xml")?.asText() ?? "";
  // Fails when the pattern no longer matches the reference. Otherwise the test would go on with an
  // unchanged file and prove nothing.
  expect(change(text)).not.toBe(text);
  zip.file("word/document.xml", change(text));
  return Uint8Array.from(zip.generate({ type: "uint8array" }));
}

test("a clinic that deletes the page for English gets the usual layout in English", async () => {
  const { ask, upload, download } = await openInvoice();
  // The lookahead lets no second <w:p> come before the tag, so the match starts at the paragraph
  // that holds {#english} and not at the first one in the document.
  const english = /<w:p>(?:(?!<w:p>).)*\{#english\}.*\{\/english\}.*?<\/w:p>/s;
  expect((await upload(await changed(ask, (text) => text.replace(english, "")))).status).toBe(200);
  expect((await download("docx", "ar")).source).toBe("template");
  // In English the body would now show nothing of the invoice, which counts as a failure to fill
  // it in.
  const { source, bytes } = await download("docx", "en");
  expect(source).toBe("template-fallback");
  expect(readDocx(bytes)).toContain("Sara Ali");
});

test("no empty page comes with the invoice when a program saves page breaks as a part of the text", async () => {
  const { ask, upload, download } = await openInvoice();
  const pageBreak = '<w:br w:type="page"/>';
  // Takes the break out of the paragraph's properties and puts it into a run right after them,
  // keeping the other properties through $1.
  const saved = await changed(ask, (text) =>
    text.replace(/<w:pageBreakBefore\/>(.*?<\/w:pPr>)/g, `$1<w:r>${pageBreak}</w:r>`),
  );
  expect((await upload(saved)).status).toBe(200);
  // The pages of both languages are checked, as either could leave its break behind.
  for (const lang of ["ar", "en"]) {
    const filled = unzip((await download("docx", lang)).bytes, 1024 * 1024).get("word/document.xml");
    expect(filled?.toString()).not.toContain(pageBreak);
  }
});

test("who may not upload, too large a file and a clinic without storage are refused in that order", async () => {
  const { upload } = openTemplates({ fileStorage: false });
  // One byte over the limit of 5 MiB. The first upload has all three faults, and each further one
  // drops the fault that was just reported, so the status shows which check comes next.
  const tooLarge = new Uint8Array(5 * 1024 * 1024 + 1);
  expect((await upload(tooLarge, "dentist")).status).toBe(403);
  expect((await upload(tooLarge)).status).toBe(413);
  expect((await upload(word("{patient}"))).status).toBe(501);
});
