/*
 * Renders the account tab in a browser and reads from the page what a patient would see. The tests
 * go through `open`, which fills in a clinic, a signed-in user and a fixed time of reading, so
 * that a test names just what it varies. `texts` gathers the content of all matching elements in
 * document order, so a comparison also fails on a row too many or out of place.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import type { ClinicBrand, PatientHeader, PortalUser } from "../../data/records/portal.ts";
import { texts as ar } from "../dictionary/ar.ts";
import { texts as en } from "../dictionary/en.ts";
import { visit } from "../home/home-fixture.ts";
import { PortalGround } from "../provider/PortalGround.tsx";
import { AccountTab } from "./AccountTab.tsx";

/**
 * The number has Arabic digits and spaces on purpose: the tests below need both for the address to
 * call and for the order of the groups.
 */
const clinic = { nameAr: "عيادة النخلة", nameEn: "Nakhla Dental", phone: "+٩٦٤ ٧٧٠ ١٢٣" } as ClinicBrand;
const sessionUser = { username: "sara101" } as PortalUser;

type Given = {
  isAr?: boolean;
  patient?: PatientHeader;
  phone?: string;
  upcoming?: ReturnType<typeof visit>[];
};

/**
 * The time of reading decides what became of a request: at this moment one for 9:00 on 9 March has
 * gone unanswered, while one for 09:30 still waits.
 */
const open = ({ isAr = false, patient, phone = clinic.phone, upcoming = [] }: Given) =>
  render(
    <PortalGround lang={isAr ? "ar" : "en"}>
      <AccountTab
        {...{ isAr, sessionUser, upcoming }}
        t={isAr ? ar : en}
        patientLite={patient ?? null}
        readAt={Date.parse("2025-03-09T06:00:00Z")}
        brand={{ ...clinic, phone }}
      />
    </PortalGround>,
  );

const texts = (selector: string) => [...document.querySelectorAll(selector)].map((one) => one.textContent);

// An empty name falls back to the other language, so the English page shows the Arabic name. With
// both names empty the row is left out, and two values remain instead of three.
test.each([
  [false, "سارة كريم", "", ["سارة كريم", "sara101", "Nakhla Dental"]],
  [true, "سارة كريم", "Sara Karim", ["سارة كريم", "sara101", "عيادة النخلة"]],
  [true, "", "", ["sara101", "عيادة النخلة"]],
])("says who is signed in, in Arabic: %j, with the names “%s” and “%s”", async (isAr, ...names) => {
  const [displayNameAr, displayNameEn, shown] = names;
  await open({ isAr, patient: { displayNameAr, displayNameEn } });
  expect(texts("dd")).toEqual(shown);
});

test("each booking has its reference, and one that isn't confirmed says so", async () => {
  const upcoming = [
    visit("booked", { ref: "TV-4821" }),
    visit("unanswered", { status: "requested", time: "9:00" }),
    visit("requested", { status: "requested", titleEn: "" }),
    visit("declined", { status: "canceled", ref: "TV-4822" }),
  ];
  await open({ upcoming });
  // The text of neighbouring elements is joined without spaces. A dash stands where there is no
  // reference, and the empty English title gives way to the Arabic one.
  expect(texts("[data-portal-account-booking]")).toEqual([
    "CleaningTV-4821Sunday 9 March · 09:30",
    "Cleaning—Sunday 9 March · 09:00The clinic didn’t answer in time",
    `تنظيف—Sunday 9 March · 09:30${en.w3ReqPill}`,
    `CleaningTV-4822Sunday 9 March · 09:30${en.w3Declined}`,
  ]);
  await expect.element(page.getByText(en.ppAccountNoBookings)).not.toBeInTheDocument();
});

test.each([
  [clinic.phone, "tel:+964770123"],
  ["12", undefined],
])("the clinic's number %s calls %s", async (phone, address) => {
  await open({ phone });
  await expect.element(page.getByText(phone)).toBeVisible();
  // Without a link the optional chain gives undefined, which is what the row for “12” expects.
  expect(document.querySelector("a[href^=tel]")?.getAttribute("href")).toBe(address);
});

test("a clinic without a number asks nobody to call", async () => {
  await open({ phone: "" });
  // Waits for a line that is there in any case, so that the missing call line isn't merely one not
  // yet rendered.
  await expect.element(page.getByText(en.ppPrivacyLine)).toBeVisible();
  await expect.element(page.getByText(en.footCall)).not.toBeInTheDocument();
});

test.each([true, false])("groups of Arabic digits keep their order, in Arabic: %j", async (isAr) => {
  await open({ isAr });
  // A range needs the text node itself, not the link around it, because its offsets count
  // characters there.
  const number = document.querySelector("[data-portal-account-tel]")?.firstChild as Text;
  const leftOf = (group: string) => {
    const range = document.createRange();
    range.setStart(number, number.data.indexOf(group));
    range.setEnd(number, number.data.indexOf(group) + group.length);
    return range.getBoundingClientRect().left;
  };
  // Compares places on the screen, since the text in the document would be the same even if the
  // groups were drawn in reverse.
  expect(leftOf("٩٦٤")).toBeLessThan(leftOf("١٢٣"));
});
