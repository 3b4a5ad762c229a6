/*
 * Sets up a clinic with one billed visit, downloads its invoice through the routes, and reads the
 * PDF or Word bytes back into lines of text to compare them. Some tests are about what the
 * documents say and how they break into pages, others about the thread that makes them: it must
 * hold up neither the server nor another clinic, and must outlive a failure. Tests that need
 * unusual records change them through the returned `platform` before they download.
 */
import { expect, test } from "vitest";
import { openClinic, origin, type Person } from "../../../clinic-fixture.ts";
import { writeClinicValue } from "../../../core/clinic-values.ts";
import { readDocx, readPdf } from "../../../core/documents/documents-fixture.ts";
import { keepFile } from "../../../core/uploads.ts";
import { putItem, putPatient, putVisit } from "../../../records-fixture.ts";
import { clinics } from "../../../seed/people.ts";
import { threadOf } from "./documents.ts";
import type { InvoiceText } from "./invoice-text.ts";

type Item = { kind: "procedure" | "drug"; name: string; cost: number };

/**
 * Gives the clinic a letterhead and one patient with a visit whose invoice number is 1, which
 * documents show as 000001. The same path serves for the downloads and, with `/payments`, for what
 * is paid.
 */
async function openBilledVisit(items: Item[]) {
  const { as, session, fetch, platform } = openClinic();
  const patientId = putPatient(platform, { mobilePhone: "+964 770 123 4567" });
  const visitId = putVisit(platform, patientId, { invoiceNo: 1 });
  const invoice = `/api/staff/patients/${patientId}/invoices/${visitId}`;
  // Bills have names from before the platform limited their length.
  for (const item of items) putItem(platform, visitId, item);
  await as("owner")("PATCH", "/api/staff/rx-brand", {
    name: "Nakhla Dental",
    nameAr: "عيادة النخلة لطب الأسنان",
    addressAr: "بغداد، شارع ١٤ رمضان",
    phone: "0700 555 0100",
    website: "https://clinic.example",
  });

  /** Asks as the app does, without a body. */
  async function download(
    format: string,
    lang: string,
    { person = "reception" as Person, of = invoice } = {},
  ) {
    // Built by hand, because the tests need the answer's headers and raw bytes. `of` can point to
    // another invoice.
    const headers = { authorization: `Bearer ${session(person).access_token}` };
    const request = new Request(`${origin}${of}/${format}?lang=${lang}`, { method: "POST", headers });
    const answer = await fetch(request);
    const bytes = new Uint8Array(await answer.arrayBuffer());
    return { status: answer.status, headers: answer.headers, bytes };
  }

  const pay = (kind: string, amountIqd: number) =>
    as("reception")("POST", `${invoice}/payments`, { kind, amountIqd, method: "cash" });
  return { platform, patientId, invoice, download, pay };
}

/**
 * Costs are in thousands of dinars: this is 1,234,500 IQD, and with the drug's 12,500 the invoice
 * comes to 1,247,000.
 */
const crown: Item = { kind: "procedure", name: "تاج زركونيا (سن 11)", cost: 1_234.5 };
const drug: Item = { kind: "drug", name: "Amoxicillin (500 mg)", cost: 12.5 };

// `lines` are looked for in the PDF and `texts` in the Word file. An Arabic row of the PDF is not
// listed in reading order: its amount comes first and its number last.
test.each([
  {
    lang: "en",
    lines: [
      "Nakhla Dental",
      "0700 555 0100 · https://clinic.example",
      "Sara Ali 09/03/2025 +964 770 123 4567",
      "1 (11 سن) تاج زركونيا Procedure 1,234,500",
      "2 Amoxicillin (500 mg) Drug 12,500",
      "Partly paid Invoice total 1,247,000 IQD",
      "Paid 40,000 IQD",
      "Remaining 1,207,000 IQD",
      "09/03/2025 · 11:00 Refund · Cash -60,000",
    ],
    texts: ["Nakhla Dental", "000001", "Sara Ali", "1,234,500", "1,247,000 IQD", "1,207,000 IQD", "-60,000"],
  },
  {
    lang: "ar",
    lines: [
      "عيادة النخلة لطب الأسنان",
      "رمضان ١٤ بغداد، شارع ن",
      "0700 555 0100 · https://clinic.example",
      "+964 770 123 4567 09/03/2025 سارة علي",
      "١٬٢٣٤٬٥٠٠ إجراء (11 سن) تاج زركونيا 1",
      "١٢٬٥٠٠ دواء Amoxicillin (500 mg) 2",
      "ع.د ٤٠٬٠٠٠ المدفوع",
    ],
    texts: [
      ...["عيادة النخلة لطب الأسنان", "000001", "سارة علي", "١٬٢٣٤٬٥٠٠", "١٬٢٤٧٬٠٠٠ د.ع", "١٬٢٠٧٬٠٠٠ د.ع"],
      ...["مسدّدة جزئياً", "استرداد · نقداً", "-٦٠٬٠٠٠"],
    ],
  },
])("an invoice in $lang has the letterhead, exact sums and every word in its place", async (expected) => {
  const { lang, lines, texts } = expected;
  // The drug is stored first, yet the crown is expected as number 1: treatments stand before
  // drugs.
  const { download, pay } = await openBilledVisit([drug, crown]);
  // 100,000 paid and 60,000 given back leave 40,000 as paid, so 1,207,000 of the 1,247,000 remain.
  await pay("payment", 100_000);
  await pay("refund", 60_000);

  const pdf = await download("pdf", lang);
  expect([pdf.status, pdf.headers.get("content-type")]).toEqual([200, "application/pdf"]);
  // The file's name has the patient's Latin name in both languages.
  expect(pdf.headers.get("content-disposition")).toBe('attachment; filename="Invoice 000001 Sara Ali.pdf"');
  expect(pdf.headers.get("x-invoice-doc-source")).toBe("built-in");
  const pages = await readPdf(pdf.bytes);
  // The outer list has a single entry, so the invoice must fit on one page. That page may have
  // other lines too.
  expect(pages).toEqual([expect.arrayContaining(lines)]);

  const word = await download("docx", lang);
  expect(word.headers.get("content-disposition")).toContain('filename="Invoice 000001 Sara Ali.docx"');
  // Names, phone number and date are written alike in both languages.
  const both = [crown.name, drug.name, "+964 770 123 4567", "09/03/2025"];
  expect(readDocx(word.bytes)).toEqual(expect.arrayContaining([...texts, ...both]));
});

test("a long list goes on on further pages, each with the head of the table", async () => {
  // Numbered, so that an item that is lost, doubled or moved at the end of a page shows up below.
  const names = Array.from({ length: 60 }, (_, place) => `Filling ${place + 1}`);
  const { download } = await openBilledVisit(names.map((name) => ({ kind: "procedure", name, cost: 1 })));
  const pages = await readPdf((await download("pdf", "en")).bytes);
  expect(pages.length).toBeGreaterThan(1);
  for (const [place, page] of pages.entries()) {
    expect(page).toContain("# Item Type Amount (IQD)");
    expect(page).toContain(`Page ${place + 1} of ${pages.length}`);
  }
  // Lines without an item become an empty list, which `flatMap` drops.
  const listed = pages.flat().flatMap((line) => /Filling \d+/.exec(line)?.[0] ?? []);
  expect(listed).toEqual(names);
  expect(pages.at(-1)).toContain("Invoice total 60,000 IQD");
});

// The drug's name has 20,000 characters and runs on over the end of the first page, so there is a
// second one whose head can be checked.
test("a long name stays whole at the top of further pages", async () => {
  const { platform, patientId, download } = await openBilledVisit([
    { kind: "drug", name: "Mouthwash ".repeat(2000), cost: 1 },
  ]);
  const fullName = "Abdulrahman Mohammed Abdulkareem Al-Naqshbandi Al-Mosuli bin Abdulrazzaq Al-Hashimi";
  platform.store.run("update patients set fullName = ? where id = ?", fullName, patientId);
  // Without a second page the list is empty, and the expectation below fails with a readable
  // message.
  const [, second = []] = await readPdf((await download("pdf", "en")).bytes);
  // What stands above the table is compared word by word, because a long name may be broken into
  // several lines.
  const head = second.slice(0, second.indexOf("# Item Type Amount (IQD)")).join(" ").split(" ");
  expect(head).toEqual(expect.arrayContaining(fullName.split(" ")));
});

test("the platform goes on answering others while a document is made", async () => {
  const { download } = await openBilledVisit([{ kind: "drug", name: "كلام طويل ".repeat(200), cost: 1 }]);
  // Made once beforehand, so that the starting of the thread and the loading of its package are
  // not part of what is measured.
  await download("pdf", "ar");
  let turns = 0;
  let isMade = false;
  // `finally` also runs when the download fails. Otherwise the loop below would never end.
  const making = download("pdf", "ar").finally(() => {
    isMade = true;
  });
  // Each round lets the event loop turn once. If the document were made on this thread, the loop
  // would stand still meanwhile and few turns would be counted.
  for (; !isMade; turns++) await new Promise(setImmediate);
  expect((await making).status).toBe(200);
  expect(turns).toBeGreaterThan(1000);
});

test("a very long invoice keeps no other clinic waiting for its own", async () => {
  const { platform, invoice, download } = await openBilledVisit([drug]);
  const { id: clinicId } = clinics.dhifaf;
  // The second clinic gets an invoice of its own, which its owner downloads.
  const patientId = putPatient(platform, { clinicId });
  const visitId = putVisit(platform, patientId, { clinicId, invoiceNo: 1 });
  const elsewhere = {
    person: "secondOwner",
    of: `/api/staff/patients/${patientId}/invoices/${visitId}`,
  } as const;
  // The first ones also wait for their threads to start.
  await Promise.all([download("pdf", "en"), download("pdf", "en", elsewhere)]);
  // Added only after both threads have run, so that the short documents above start them quickly.
  // The visit's id is the last part of the invoice's path.
  putItem(platform, invoice.split("/").at(-1) ?? "", { name: "x".repeat(100_000) });

  // Filled in the order in which the documents are finished. The long one is asked for first and
  // still has to come last, which could not be if both clinics waited in one line.
  const made: string[] = [];
  await Promise.all([
    download("pdf", "en").then(() => made.push("the long one")),
    download("pdf", "en", elsewhere).then(() => made.push("the other clinic's")),
  ]);
  expect(made).toEqual(["the other clinic's", "the long one"]);
});

test("after a document that can't be made, others still are", async () => {
  const { download } = await openBilledVisit([drug]);
  // Goes to the thread directly, because the route would read a proper invoice. The empty one
  // makes the PDF fail there, and the error has to come back as a rejection.
  const broken = threadOf(clinics.nakhla.id)({ format: "pdf", invoice: {} as InvoiceText });
  // Asked for before the failure is awaited, so that it can already be under way when the thread
  // reports the error.
  const next = download("docx", "en");
  await expect(broken).rejects.toThrow(TypeError);
  expect((await next).status).toBe(200);
});

test("a document is refused to another clinic, for a visit without an invoice, and in an unknown language", async () => {
  const { platform, patientId, invoice, download } = await openBilledVisit([drug]);
  // A visit of the same patient that has no invoice number.
  const unbilled = invoice.replace(/[^/]+$/, putVisit(platform, patientId));
  // The visit does have an invoice, but the path names another patient of the clinic. Both ids
  // have to belong together.
  const ofSomebodyElse = invoice.replace(patientId, putPatient(platform));
  for (const format of ["pdf", "docx"]) {
    expect((await download(format, "en", { person: "secondOwner" })).status).toBe(404);
    expect((await download(format, "en", { of: unbilled })).status).toBe(404);
    expect((await download(format, "en", { of: ofSomebodyElse })).status).toBe(404);
    expect((await download(format, "fr")).status).toBe(400);
  }
});

test("neither a damaged logo nor a text of any script or length keeps somebody from getting an invoice", async () => {
  // Besides its length, the name has a control character, an emoji and Turkish letters, which no
  // single ordinary font or plain XML text can be expected to take.
  const long: Item = { kind: "drug", name: `${"كلام طويل ".repeat(900)}\u0001🦷 Şükrü`, cost: 1 };
  const { platform, patientId, download } = await openBilledVisit([long]);
  const name = "مريم ".repeat(1000);
  // With the Arabic name empty, the long name is the patient's only one.
  platform.store.run("update patients set fullName = ?, fullNameAr = '' where id = ?", name, patientId);
  const logo = { clinicId: clinics.nakhla.id, purpose: "clinic logo", contentType: "image/png" };
  const damaged = Buffer.from("89504e470d0a1a0a0000000d4948445200000010000000100806000000", "hex");
  writeClinicValue(platform, clinics.nakhla.id, "logo", keepFile(platform, logo, damaged));

  const pdf = await download("pdf", "en");
  // The patient's name has no Latin letters, so the file is named by the number alone.
  expect(pdf.headers.get("content-disposition")).toContain('filename="Invoice 000001.pdf"');
  const pages = await readPdf(pdf.bytes);
  // All 900 repetitions must be there, across however many pages they take.
  expect(pages.flat().join(" ").match(/كلام/g)).toHaveLength(900);
  const [text] = readDocx((await download("docx", "en")).bytes).filter((line) => line.startsWith("كلام"));
  // The emoji follows the space directly, so the control character must be gone while all around
  // it is kept.
  expect(text).toMatch(/طويل 🦷 Şükrü$/);
});
