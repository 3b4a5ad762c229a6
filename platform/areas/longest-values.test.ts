// Nobody's request may store so much in one place that others have to wait for it.
import { expect, test } from "vitest";
import { openClinic } from "../clinic-fixture.ts";
import { putColleague, putPatient } from "../records-fixture.ts";

/** JSON that only the client knows. */
test.each<[what: string, method: string, path: string, body: (more: object, teamId: string) => object]>([
  ["a note's visit", "POST", "patients/:patient/annotations", (visitTo) => ({ body: "Recall", visitTo })],
  ["the clinic's hours", "POST", "booking-availability", (more) => ({ bookingHours: { days: {}, ...more } })],
  [
    "a doctor's hours",
    "POST",
    "booking-availability",
    (more, teamId) => ({ team: [{ teamId, availability: { days: {}, ...more } }] }),
  ],
  ["the site's draft", "PUT", "site-content/brand-draft", (draft) => ({ draft })],
])("%s may have 100,000 characters at most", async (_what, method, path, body) => {
  const { as, platform } = openClinic();
  const teamId = putColleague(platform);
  const address = `/api/staff/${path.replace(":patient", putPatient(platform))}`;
  const send = async (name: string, length: number) =>
    (await as("owner")(method, address, body({ [name]: "x".repeat(length) }, teamId))).status;
  expect([await send("more", 99_000), await send("more", 100_000)]).toEqual([200, 400]);
});

test("booking hours don't grow with every save", async () => {
  const { as } = openClinic();
  const save = async (name: string) => {
    const bookingHours = { days: {}, [name]: "x".repeat(60_000) };
    return (await as("owner")("POST", "/api/staff/booking-availability", { bookingHours })).status;
  };
  expect([await save("one"), await save("one"), await save("other")]).toEqual([200, 200, 400]);
});
