/*
 * Draws the card against a small scripted platform that keeps a staff list and notes down the
 * writes. `trouble` can hold up or replace an answer before or after the work is done, which lets
 * a test tell a refused change from one whose answer got lost. The tests press the switches and
 * compare three things: what the row says, which message shows, and what was really written. List,
 * notes and `trouble` are set anew before each test.
 */
import "../../../shell/boot/global.css";
import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import type { ContentAdmin } from "../../../data/records/site.ts";
import { scriptFetch } from "../../../data/requests/fetch-fixture.ts";
import { secondClick } from "../../../kit/press-fixture.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { ContentAdminsCard } from "./ContentAdminsCard.tsx";

/**
 * The id also serves as the English name unless `fields` says otherwise, as these are spread last.
 * `person("", { id: "noor" })` thus gives somebody without an English name.
 */
const person = (id: string, fields: Partial<ContentAdmin>): ContentAdmin => ({
  ...{ id, fullName: id, fullNameAr: "", role: "clinician", isSuperAdmin: false, flagOn: false },
  isContentAdmin: false,
  ...fields,
});

let staff: ContentAdmin[];
let writes: object[];
/** May answer in place of the platform, or wait. */
let trouble: (method: string, when: "before" | "after") => unknown;

// `trouble` is looked up at each request, so a test can swap it after the card is drawn. A
// `Response` from it ends the request, a promise delays it, and undefined lets it pass. "before"
// comes ahead of the write, "after" once `staff` has changed.
beforeEach(() => {
  staff = [
    person("Dr. Ali", {}),
    person("Dr. Zainab", { isSuperAdmin: true, isContentAdmin: true }),
    person("", { id: "noor", fullNameAr: "نور", role: "receptionist", flagOn: true, isContentAdmin: true }),
  ];
  writes = [];
  trouble = () => undefined;
  scriptFetch(async ({ method, init }) => {
    const before = await trouble(method, "before");
    if (before instanceof Response) return before;
    if (method === "POST") {
      const { staffId, on } = JSON.parse(String(init?.body));
      writes.push({ staffId, on });
      staff = staff.map((one) => (one.id === staffId ? { ...one, flagOn: on } : one));
    }
    const answer = method === "GET" ? { staff } : { ok: true };
    const after = await trouble(method, "after");
    return after instanceof Response ? after : Response.json(answer);
  });
});

/**
 * Finds the switch by a part of its name. That name is made of person and state, so "Dr. Ali"
 * matches in both states and "Dr. Ali Can edit" only when the right is on.
 */
const rightOf = (name: string) => page.getByRole("switch", { name });
const lost = () => Response.json({}, { status: 502 });

// The list comes as Ali, Zainab, noor and is shown as Zainab, noor, Ali: the owner has place 0,
// the receptionist 1, the doctor 2. `textContent` puts the words together without spaces.
test("the owner comes first and has no switch, then the reception, with a name in either language", async () => {
  await renderStaff(<ContentAdminsCard />);
  await expect.element(rightOf("نور Can edit")).toBeChecked();
  const rows = page
    .getByRole("listitem")
    .elements()
    .map((row) => row.textContent);
  expect(rows).toEqual([
    "Dr. ZainabOwnerAlwaysCan edit",
    "نورReceptionistCan edit",
    "Dr. AliDoctorNo access",
  ]);
});

test("a switch shows the new state at once, and nobody can press another one meanwhile", async () => {
  await renderStaff(<ContentAdminsCard />);
  const written = Promise.withResolvers<void>();
  // Holds the write before it is noted, which keeps the first change under way while the second
  // switch is pressed.
  trouble = (method, when) => (method === "POST" && when === "before" ? written.promise : undefined);
  await rightOf("Dr. Ali").click();
  await expect.element(rightOf("Dr. Ali Can edit")).toBeDisabled();
  // This switch is not disabled, so the click does arrive. `change` ignores it, and one write is
  // all that's left at the end.
  await rightOf("نور").click();
  written.resolve();
  await expect.element(page.getByText("Content access granted")).toBeVisible();
  await expect.element(rightOf("Dr. Ali Can edit")).toBeEnabled();
  expect(writes).toEqual([{ staffId: "Dr. Ali", on: true }]);
});

test("the next press counts, also while the list is still being read again", async () => {
  await renderStaff(<ContentAdminsCard />);
  await expect.element(rightOf("Dr. Ali")).toBeVisible();
  const read = Promise.withResolvers<void>();
  // Set after the first list has been read, so it holds only the reading after the change. Both
  // messages have to appear before `read.resolve()`.
  trouble = (method) => (method === "GET" ? read.promise : undefined);
  await rightOf("Dr. Ali").click();
  await expect.element(page.getByText("Content access granted")).toBeVisible();
  await rightOf("نور").click();
  await expect.element(page.getByText("Content access removed")).toBeVisible();
  expect(writes).toHaveLength(2);
  read.resolve();
});

test("a double click gives the right, and doesn't take it away again", async () => {
  await renderStaff(<ContentAdminsCard />);
  await rightOf("Dr. Ali").click();
  // Waits until the switch is enabled again, so that it isn't the disabled state that stops the
  // second click.
  await expect.element(rightOf("Dr. Ali Can edit")).toBeEnabled();
  secondClick(rightOf("Dr. Ali"));
  await expect.element(rightOf("Dr. Ali Can edit")).toBeEnabled();
  expect(writes).toEqual([{ staffId: "Dr. Ali", on: true }]);
});

// Lost before the work, the list still says off, and the change counts as failed. Lost after it,
// the list read again says on, and the same 502 ends as a success.
test.each([
  ["before", "Could not change access.", "No access"],
  ["after", "Content access granted", "Can edit"],
] as const)("a request that is lost %s the work: %s", async (moment, told, state) => {
  await renderStaff(<ContentAdminsCard />);
  trouble = (method, when) => (method === "POST" && when === moment ? lost() : undefined);
  await rightOf("Dr. Ali").click();
  await expect.element(page.getByText(told)).toBeVisible();
  await expect.element(rightOf(`Dr. Ali ${state}`)).toBeEnabled();
  // A button loses the focus when it is disabled, so it has to be given back once the change is
  // over.
  await expect.element(rightOf("Dr. Ali")).toHaveFocus();
});

test("when the list can't be read after a change, the one from before is not shown", async () => {
  await renderStaff(<ContentAdminsCard />);
  await expect.element(rightOf("Dr. Ali")).toBeVisible();
  // The write itself goes through, only the reading fails. The old list must give way to the
  // failure, though the right was granted.
  trouble = (method) => (method === "GET" ? lost() : undefined);
  await rightOf("Dr. Ali").click();
  await expect.element(page.getByText("Could not load your site content.")).toBeVisible();
  await expect.element(rightOf("Dr. Ali")).not.toBeInTheDocument();
  trouble = () => undefined;
  await page.getByRole("button", { name: "Reload" }).click();
  await expect.element(rightOf("Dr. Ali")).toBeChecked();
});
