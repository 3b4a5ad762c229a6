/*
 * Runs the services editor in a real browser against a fixture that plays the server. Before each
 * test the fixture is filled with three services, and the tests then press and type as a user
 * would. They compare three things: what the page shows, which requests were written, and what the
 * fixture holds afterwards. Tests that need other data or a phone's width set these up before they
 * render.
 */
import "../../../shell/boot/global.css";
import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { SiteService } from "../../../data/records/site.ts";
import {
  button,
  doesReloadAsk,
  renderSite,
  type SiteFixture,
  siteFixture,
  toast,
} from "../parts/site-fixture.tsx";
import { ServicesEditor } from "./ServicesEditor.tsx";

/**
 * The id also sets the name and the place, so service "2" is called "Service 2" and stands second.
 * `fields` comes last and overrides any of it.
 */
const service = (id: string, fields: Partial<SiteService> = {}): SiteService => ({
  ...{ id, nameEn: `Service ${id}`, nameAr: `خدمة ${id}`, descEn: "", descAr: "", mins: 30 },
  ...{ priceIqd: 25000, siteVisible: true, archived: false, sortOrder: Number(id) },
  ...fields,
});

let site: SiteFixture;
// A width of 1000 gives the wide layout with all buttons in a row. The phone tests set their own
// width.
beforeEach(async () => {
  await page.viewport(1000, 900);
  site = siteFixture({ "/services": [service("1"), service("2"), service("3")] });
});

/**
 * Finds a card by part of its text. This also works while its form is open, because the closer
 * carries the name. Ids of one digit keep "Service 1" from matching a longer number.
 */
const card = (id: string) => page.getByRole("article").filter({ hasText: `Service ${id}` });
const buttonOf = (id: string, name: string) => card(id).getByRole("button", { name, exact: true });
/**
 * The ids of the cards from top to bottom, such as "123". Rows of archived services don't carry
 * this mark and are left out.
 */
const shown = () =>
  [...document.querySelectorAll<HTMLElement>("[data-ws-service]")]
    .map((one) => one.dataset.wsService)
    .join("");
/**
 * The order as it is stored, to be held against `shown`, the order on the page. Rows with equal
 * places keep their order in the list, as the sort is stable.
 */
const order = () =>
  site.lists["/services"]
    ?.toSorted((one, other) => one.sortOrder - other.sortOrder)
    .map(({ id }) => id)
    .join("");
/**
 * Counts the different places. With three services, 3 means that no two share one.
 */
const places = () => new Set(site.lists["/services"]?.map(({ sortOrder }) => sortOrder)).size;

// The cases cover Arabic and Persian digits, letters that are dropped, and empty fields. Empty
// minutes are sent as 0, an empty price as null, and a typed 0 stays 0.
test.each([
  { mins: "٤٥", price: "25a0b00", sent: { mins: 45, priceIqd: 25000 }, told: "45 min · 25000 IQD" },
  { mins: "", price: "", sent: { mins: 0, priceIqd: null }, told: "0 min · Price on request" },
  { mins: "۹۰", price: "0", sent: { mins: 90, priceIqd: 0 }, told: "90 min · 0 IQD" },
])("a new service with $mins minutes and the price “$price”", async ({ mins, price, sent, told }) => {
  await renderSite(<ServicesEditor />);
  await button("Add a service").click();
  // Spaces alone don't count as a name, so the save must fail without any request.
  await userEvent.fill(page.getByLabelText("Service name · English"), "  ");
  await button("Add service").click();
  await toast("Could not save — please try again.");
  expect(site.writes).toEqual([]);

  // The spaces around the name must be gone from what is sent.
  await userEvent.fill(page.getByLabelText("Service name · English"), " Service 4 ");
  // A new form starts with 30 minutes. Without clearing it, the typed digits would be added to
  // them.
  await userEvent.fill(page.getByLabelText("Duration (min)"), "");
  for (const [label, text] of [
    ["Duration (min)", mins],
    ["Price (IQD)", price],
  ] as const) {
    // Typed key by key rather than filled in at once, so each key passes through the filter of the
    // field.
    await page.getByLabelText(label).click();
    if (text) await userEvent.keyboard(text);
  }
  await button("Add service").click();
  await expect.element(card("4")).toMatchTextContent(told);
  await expect.element(button("Add a service")).toBeVisible();
  expect(site.writes).toEqual([
    ["POST /services", { nameEn: "Service 4", nameAr: "", descEn: "", descAr: "", ...sent }],
  ]);
});

test("a save sends what was changed and closes the form; ✕ says that a change is lost, Cancel doesn't", async () => {
  await renderSite(<ServicesEditor />);
  const price = page.getByLabelText("Price (IQD)");
  // The check at the start of each round looks back on the one before. In the second round it
  // proves that Cancel gave no message; the toast after the loop then belongs to ✕.
  for (const leave of ["Cancel", "Close: Service 2"]) {
    await expect.element(page.getByText("Change not saved")).not.toBeInTheDocument();
    await buttonOf("2", "Edit").click();
    await price.fill("30000");
    await button(leave).click();
    await expect.element(buttonOf("2", "Edit")).toHaveFocus();
  }
  await toast("Change not saved");
  await buttonOf("2", "Edit").click();
  await price.fill("");
  await button("Save service").click();
  await expect.element(card("2")).toMatchTextContent("Price on request");
  await expect.element(buttonOf("2", "Edit")).toHaveFocus();
  // Only the changed field is sent. `seen` adds the value that the form started from, here 25000.
  expect(site.writes).toEqual([["PATCH /services/2", { priceIqd: null, seen: { priceIqd: [25000] } }]]);
});

test("a price of 25 dinars is asked about, for a new service too, and one press saves what was meant", async () => {
  // The stored price of 500 must survive a change of the minutes without a question.
  site = siteFixture({ "/services": [service("2", { priceIqd: 500 })] });
  await renderSite(<ServicesEditor />);
  const price = page.getByLabelText("Price (IQD)");
  await button("Add a service").click();
  await page.getByLabelText("Service name · English").fill("Service 3");
  await price.fill("٢٥");
  // The second Enter comes right after the first. It must neither answer the question nor save the
  // price of 25.
  await userEvent.keyboard("{Enter}{Enter}");
  await expect.element(page.getByRole("alertdialog", { name: "25,000 or 25 dinars?" })).toHaveFocus();
  expect(site.writes).toEqual([]);
  await button("25,000 IQD").click();
  await expect.element(card("3")).toMatchTextContent("25000 IQD");

  // Whoever changes something else isn't asked.
  await buttonOf("2", "Edit").click();
  await page.getByLabelText("Duration (min)").fill("45");
  await button("Save service").click();
  await expect.element(card("2")).toMatchTextContent("45 min · 500 IQD");
  await buttonOf("2", "Edit").click();
  await price.fill("250");
  await button("Save service").click();
  await button("250 IQD").click();
  await expect.element(card("2")).toMatchTextContent("250 IQD");
  // One write for the new service, one for the minutes and one for the price of 250. Raising a
  // question adds none.
  expect(site.writes).toHaveLength(3);
});

test("part of a minute or of a dinar is refused, and never saved as ten times as much", async () => {
  await renderSite(<ServicesEditor />);
  const price = page.getByLabelText("Price (IQD)");
  const minutes = page.getByLabelText("Duration (min)");
  await buttonOf("2", "Edit").click();
  // Dropping the separator would turn 1.5 into 15 and ٢٥،٥ into 255. The last column is valid
  // although it has a separator: 90.0 is a whole number, and ٢٥،٥٠٠ is 25500 with its thousands
  // set apart.
  for (const [field, typed, told, right] of [
    [minutes, "1.5", "Type whole minutes, such as 45.", "90.0"],
    [price, "٢٥،٥", "The price is in whole dinars, such as 25,500.", "٢٥،٥٠٠"],
  ] as const) {
    await field.clear();
    await userEvent.keyboard(`${typed}{Enter}`);
    await toast(told);
    await field.clear();
    await userEvent.keyboard(right);
  }
  // By now each field has been refused once and holds its right value, but nothing has been
  // submitted since the last correction.
  expect(site.writes).toEqual([]);
  await button("Save service").click();
  await expect.element(card("2")).toMatchTextContent("90 min · 25500 IQD");
});

test("whoever types the price anew instead of answering isn't interrupted", async () => {
  await renderSite(<ServicesEditor />);
  const price = page.getByLabelText("Price (IQD)");
  await buttonOf("2", "Edit").click();
  await price.fill("30");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("alertdialog")).toHaveFocus();
  // The question is still open here. Typing must go on in the field, and the new price of 30000 is
  // saved without an answer.
  await price.clear();
  await userEvent.keyboard("30000{Enter}");
  await expect.element(card("2")).toMatchTextContent("30000 IQD");
});

test("what is hidden or archived is told, and comes back", async () => {
  await renderSite(<ServicesEditor />);
  const colorOf = (name: string) => getComputedStyle(buttonOf("1", name).element()).color;
  await expect.element(buttonOf("1", "Archive")).toBeVisible();
  // Compares the colours that the browser computed, so it fails if archiving no longer stands out
  // from editing.
  expect(colorOf("Archive")).not.toBe(colorOf("Edit"));
  await buttonOf("1", "Hide from site").click();
  await expect.element(card("1")).toMatchTextContent("Hidden from site");
  await buttonOf("1", "Show on site").click();
  await expect.element(buttonOf("1", "Hide from site")).toBeVisible();
  await buttonOf("1", "Archive").click();
  await expect.element(page.getByText("Archived — hidden from your site.")).toBeVisible();
  // The archived service has left the cards. After it is restored, it is back in its old place,
  // first.
  expect(shown()).toBe("23");
  await button("Restore").click();
  await expect.poll(shown).toBe("123");
  expect(site.writes.map(([, changes]) => changes)).toEqual([
    { siteVisible: false },
    { siteVisible: true },
    { archived: true },
    { archived: false },
  ]);
});

test("a form stays when a colleague archives its service, and a double click hides a service only once", async () => {
  await renderSite(<ServicesEditor />);
  await buttonOf("2", "Edit").click();
  await page.getByLabelText("Price (IQD)").fill("30000");
  // Changes the stored row directly, past the page, as a colleague's write would.
  Object.assign(site.lists["/services"]?.[1] ?? {}, { archived: true });
  await buttonOf("1", "Hide from site").dblClick({ delay: 100 });
  await expect.element(card("1")).toMatchTextContent("Hidden from site");
  await button("Save service").click();
  await expect.element(page.getByText("Archived — hidden from your site.")).toBeVisible();
  expect(site.lists["/services"]?.[1]).toMatchObject({ priceIqd: 30000, archived: true });
  // One write hides service 1 and one saves the price. If the second press of the double click
  // counted, there would be a third.
  expect(site.writes).toHaveLength(2);
});

test("services with the same place can be moved, by keyboard and as far as it goes", async () => {
  // With all places equal, swapping two of them would change nothing. The move has to hand out
  // different places.
  for (const one of site.lists["/services"] ?? []) one.sortOrder = 1;
  await renderSite(<ServicesEditor />);
  await expect.element(buttonOf("3", "Move up")).toBeVisible();
  const asked: boolean[] = [];
  // Notes at each request whether leaving the page would raise a question. It returns undefined,
  // so the request goes on as usual.
  site.trouble = () => void asked.push(doesReloadAsk());
  await buttonOf("3", "Move up").click();
  // The button has kept the focus, so Enter moves the service again without waiting for the first
  // move: 123 becomes 132, then 312.
  await userEvent.keyboard("{Enter}");
  expect(shown()).toBe("312");
  await expect.element(buttonOf("3", "Move up")).toHaveFocus();
  await expect.element(buttonOf("3", "Move up")).toHaveAttribute("aria-disabled", "true");
  await expect.element(buttonOf("2", "Move down")).toHaveAttribute("aria-disabled", "true");
  await expect.poll(order).toBe("312");
  expect(places()).toBe(3);
  expect(asked[0]).toBe(true);
  // Once the move is stored, nothing is pending and the page may be left without a question.
  await expect.poll(doesReloadAsk).toBe(false);
});

test("a move of which only half was stored is told, and put right by the next one", async () => {
  await renderSite(<ServicesEditor />);
  await expect.element(buttonOf("1", "Edit")).toBeVisible();
  // Refuses only the write to service 1, before it is stored. Service 2 has then taken place 1
  // while service 1 still holds it, which leaves two different places for three services.
  site.trouble = (request, when) =>
    when === "before" && request === "PATCH /services/1" ? Response.json({}, { status: 400 }) : undefined;
  await buttonOf("2", "Move up").click();
  await toast("Could not save — please try again.");
  expect(places()).toBe(2);
  site.trouble = () => undefined;
  // Moves another service than the failed one. Afterwards the places must differ again and match
  // the order on the page.
  await buttonOf("3", "Move up").click();
  await expect.poll(places).toBe(3);
  expect(order()).toBe(shown());
});

test("a phone shows signs, and the rarer actions in a panel", async () => {
  // 481 and 480 are the two sides of the limit: the wide layout ends and the phone's begins
  // between them.
  await page.viewport(481, 900);
  await renderSite(<ServicesEditor />);
  await expect.element(buttonOf("1", "Archive")).toBeVisible();
  await page.viewport(480, 900);
  await expect.element(buttonOf("1", "Archive")).not.toBeInTheDocument();
  await expect.element(buttonOf("1", "Hide from site")).toHaveAttribute("aria-pressed", "true");
  await buttonOf("1", "More actions").click();
  // Opening the panel of one card closes that of the other.
  await buttonOf("2", "More actions").click();
  await expect.element(buttonOf("1", "Archive")).not.toBeInTheDocument();
  await buttonOf("2", "Move up").click();
  await expect.poll(order).toBe("213");
  // This Cancel is in the panel, so the press also shows that the move before it left the panel
  // open.
  await buttonOf("2", "Cancel").click();
  await expect.element(buttonOf("2", "More actions")).toHaveFocus();
  await expect.element(buttonOf("2", "Archive")).not.toBeInTheDocument();
});

test("a double click opens a service's pictures and its rarer actions", async () => {
  await page.viewport(390, 900);
  await renderSite(<ServicesEditor />);
  for (const name of ["Examples gallery", "More actions"]) {
    // Both buttons toggle. If the two presses counted separately, each would end closed again.
    await buttonOf("1", name).dblClick();
    await expect.element(buttonOf("1", name)).toHaveAttribute("aria-expanded", "true");
  }
});

test("Arabic has its own digits", async () => {
  await renderSite(<ServicesEditor />, { lang: "ar" });
  // The price has Arabic digits and an Arabic thousands separator. All three services cost the
  // same, hence `first`.
  await expect.element(page.getByText("٢٥٬٠٠٠ د.ع").first()).toBeVisible();
  await expect.element(page.getByText(/٣٠ دقيقة/).first()).toBeVisible();
});
