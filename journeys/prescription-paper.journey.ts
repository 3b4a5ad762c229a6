// A dentist prescribes amoxicillin to a patient who is allergic to penicillin, and prints that, then a long report.
import { putItem, putPatient, putVisit } from "../platform/records-fixture.ts";
import { expect, openAs, test } from "./clinic.ts";
import { printed } from "./printed.ts";

/**
 * The entries of `unprinted` are written without spaces, as in "NEXTVISIT", because the printed
 * text loses its spaces before they are looked for.
 */
const TEXTS = {
  ar: {
    open: "طباعة الوصفة",
    banner: "الحساسية الدوائية",
    warning: "خطر حساسية متصالبة",
    medicines: "أدوية إضافية",
    notOnFile: "على هذه الورقة فقط",
    advice: "نصائح للمريض…",
    line: "تمضمض بماء وملح بعد كل وجبة",
    report: "تقرير كامل",
    unprinted: ["إلغاء", "سطر", "التعليمات", "الفحوصاتالمطلوبة", "الموعدالقادم", "…"],
  },
  en: {
    open: "Print prescription",
    banner: "Drug allergy",
    warning: "Review before dispensing",
    medicines: "Further medication",
    notOnFile: "Only on this paper",
    advice: "Advice for the patient…",
    line: "Rinse with warm salt water after every meal",
    report: "Full report",
    unprinted: ["Cancel", "+Line", "Instructions", "INVESTIGATIONS", "NEXTVISIT", "…"],
  },
};

/**
 * Two digits each, so no number is the start of another. Twelve visits with one complaint and four
 * steps each give 60 names, to spread the report over more than one page.
 */
const VISITS = [11, 12, 13, 14, 15, 16, 17, 21, 22, 23, 24, 25];
const STEPS = ["Opening", "Cleaning", "Filling", "Crown"];

for (const lang of ["ar", "en"] as const) {
  test(`a prescription warns of the allergy and is always one page, in "${lang}"`, async ({
    page,
    clinic,
  }) => {
    const { open, banner, warning, medicines, notOnFile, advice, line, report, unprinted } = TEXTS[lang];
    const id = putPatient(clinic.platform, { fullNameAr: "نور عادل" });
    await clinic.ask("dentist", "PATCH", `/patients/${id}/baseline`, { drugAllergy: "Penicillin" });
    const medicine = { patientId: id, drugName: "Amoxicillin", strength: "500 mg", frequency: "TID" };
    const old = { ...medicine, drugName: "Metronidazole", duration: "5 days" };
    const { id: oldId } = await clinic.ask("dentist", "POST", "/regimens", old);
    // The request above gives no start, so the store is changed directly. Five days from June 2024
    // are long over, and the paper must leave this medicine out until its box is ticked.
    clinic.platform.store.run("update regimens set since = '2024-06-01T09:00:00.000Z' where id = ?", oldId);
    await clinic.ask("dentist", "POST", "/regimens", medicine);
    for (const n of VISITS) {
      const visitId = putVisit(clinic.platform, id, { chiefComplaint: `Tooth ${n}` });
      for (const step of STEPS) putItem(clinic.platform, visitId, { name: `${step} ${n}` });
    }
    // The language has to be stored before the app's own scripts run, so it goes in ahead of the
    // first load.
    await page.addInitScript((lang) => localStorage.setItem("dc_lang", lang), lang);
    await openAs(page, "dentist", `/app/finance?id=${id}`);
    await page.getByRole("button", { name: open, exact: true }).click();
    const paper = page.getByRole("dialog");
    await paper.getByRole("button", { name: open }).click();
    await expect(paper.getByRole("region", { name: banner })).toContainText(warning);
    await expect(paper.getByRole("button", { name: open })).toBeEnabled();
    await paper.getByRole("textbox", { name: medicines }).fill("Clindamycin 300 mg");
    // The dentist sees this remark on the screen, but it must not be on the print below.
    await expect(paper.getByText(notOnFile)).toBeVisible();

    // One entry is one page, so an empty `more` means that everything fitted on a single sheet,
    // here A5.
    const [small, ...more] = await printed(page);
    expect(more).toEqual([]);
    expect(small).toMatchObject({ widthMm: 148, heightMm: 210 });
    // Above, the browser may print a line of its own.
    expect(small?.topMm).toBeGreaterThan(12);
    expect(small?.text).toContain("Amoxicillin 500 mg");
    expect(small?.text).toContain("Clindamycin 300 mg");
    expect(small?.text).not.toContain(notOnFile);
    expect(small?.text).toContain(warning);
    expect(small?.text).not.toContain("Metronidazole");
    expect(small?.text).not.toContain("2024");
    expect(small?.text).not.toMatch(/\n\s*\n/);
    // Capitals are set apart, which puts spaces between them.
    for (const text of unprinted) expect(small?.text.replaceAll(" ", "")).not.toContain(text);

    await paper.getByRole("checkbox", { name: "Metronidazole" }).click();
    expect((await printed(page))[0]?.text).toContain("Metronidazole 500 mg");

    await paper.getByRole("textbox", { name: advice }).fill(Array(60).fill(line).join("\n"));
    // Sixty lines of advice are too much for A5. The print waits for the change of size, or it
    // could still catch the smaller paper.
    await expect(paper.getByRole("article")).toHaveAttribute("data-paper", "A4");
    const [large, ...others] = await printed(page);
    expect(others).toEqual([]);
    expect(large).toMatchObject({ widthMm: 210, heightMm: 297 });
    // Splitting at 60 occurrences gives 61 pieces, so a line that is cut off or printed twice
    // would change the count.
    expect(large?.text.split(line)).toHaveLength(61);

    await paper.getByRole("button", { name: report }).click();
    const pages = await printed(page);
    expect(pages.length).toBeGreaterThan(1);
    expect(
      pages
        .map(({ text }) => text)
        .join("")
        .split(line),
    ).toHaveLength(61);
    // Whoever reads a page knows of each treatment when it was done.
    for (const n of VISITS) {
      // For 11 this finds "Tooth 11", "Opening 11" and so on up to "Crown 11". A visit split over
      // two pages would give two matches and a lost one none, so exactly one means that what is
      // printed of a visit stands together.
      const its = pages.filter(({ text }) => new RegExp(`(Tooth|${STEPS.join("|")}) ${n}\\b`).test(text));
      expect(its).toHaveLength(1);
    }
  });
}
