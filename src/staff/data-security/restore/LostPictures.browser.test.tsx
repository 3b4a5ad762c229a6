/*
 * Mounts the list of files that a restore could not bring back, first by itself with made-up
 * losses, then inside the whole restore card with a scripted server answer. The losses go in as
 * plain records and are checked as the rows and sentences a reader sees, in English and in Arabic.
 * Names come from the `listPatients` stub, so an id that it lacks is shown as a deleted patient.
 * Page memory is emptied before each test, so that nothing one test left there reaches the next.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import type { ExportJob } from "../../../data/records/administration.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { scriptFetch } from "../../../data/requests/fetch-fixture.ts";
import { recoveryKeyText } from "../../../data/tables/recovery-key.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { LostPictures } from "./LostPictures.tsx";
import { RestoreCard } from "./RestoreCard.tsx";

const patient = (id: string, fullName: string, fullNameAr = "") =>
  ({ id, fullName, fullNameAr, mobilePhone: "07701234567" }) as Patient;

const PATIENTS = [patient("sara", "Sara Ali", "سارة علي"), patient("noor", "Noor Adel", "نور عادل")];
/**
 * Four losses make two rows. Sara's two of 9 March fall together as "(2)", her 2 March joins the
 * same row although another patient's record stands between, and `gone` is in no patient list.
 */
const LOST = [
  { patientId: "sara", date: "2025-03-09" },
  { patientId: "sara", date: "2025-03-09" },
  { patientId: "gone", date: "2024-12-31" },
  { patientId: "sara", date: "2025-03-02" },
];
const db = { listPatients: async () => PATIENTS };

beforeEach(forgetPageMemory);
afterEach(() => vi.unstubAllGlobals());

const rows = () => page.getByRole("listitem");

test.each([
  [
    "en",
    ["Sara Ali · 9 Mar 2025 (2) · 2 Mar 2025", "A deleted patient · 31 Dec 2024"],
    "6 files could not be brought back",
    "2 files belong to no patient",
  ],
  [
    "ar",
    ["سارة علي · 9 مارس 2025 (2) · 2 مارس 2025", "مريض محذوف · 31 ديسمبر 2024"],
    "تعذّرت استعادة 6 ملفات",
    "ملفان لا يخصّان مريضاً",
  ],
] as const)(
  "lost pictures are told by patient and day, and other files by their number (%s)",
  async (lang, told, all, others) => {
    // Six files less the four in `LOST` leave the two that belong to no patient.
    await renderStaff(<LostPictures files={6} lost={LOST} />, { db, lang });
    await expect.element(page.getByText(all)).toBeVisible();
    await expect.element(page.getByText(others)).toBeVisible();
    for (const [place, text] of told.entries())
      await expect.element(rows().nth(place)).toMatchTextContent(text);
    expect(rows().elements()).toHaveLength(2);
  },
);

test("of hundreds of patients the card names the first, and the others when it is asked to", async () => {
  // The ids "0" to "299" are 300 different patients, so there are 300 rows: ten at first, and 290
  // behind the button.
  const lost = Array.from({ length: 300 }, (_, at) => ({ patientId: `${at}`, date: "2025-03-09" }));
  await renderStaff(<LostPictures files={300} lost={lost} />, { db });
  const rest = page.getByRole("button", { name: "Show the rest (290)" });
  await expect.element(rest).toBeVisible();
  expect(rows().elements()).toHaveLength(10);
  await rest.click();
  await expect.element(rest).not.toBeInTheDocument();
  expect(rows().elements()).toHaveLength(300);
});

test("whoever looks into a patient's file after a restore finds the other lost pictures when they come back", async () => {
  localStorage.clear();
  scriptFetch(() => Response.json({ outcome: "ok", lostFiles: 4, lost: LOST }));
  const job = {
    id: "job",
    scope: "full",
    format: "v4",
    status: "ready",
    createdAt: "2025-03-09T22:30:00.000Z",
  };
  const card = <RestoreCard lane="desktop" readyArchive={job as ExportJob} />;
  const { show } = await renderStaff(card, {
    db: { ...db, getSeats: async () => ({ isOwner: true, unlinked: 0, roster: [] }) },
  });
  await page.getByRole("textbox", { name: "Recovery key" }).fill(recoveryKeyText(new Uint8Array(32).fill(7)));
  await page.getByRole("button", { name: "Restore this clinic" }).click();
  await expect.element(page.getByText("Sara Ali")).toBeVisible();
  // Taking the card off the screen throws its component state away, so the second showing has to
  // find the lost files somewhere outside it.
  await show(null);
  await show(card);
  await expect.element(page.getByText("Sara Ali")).toBeVisible();
});
