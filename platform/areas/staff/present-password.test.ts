/*
 * Tests that owners have to give their present password on both ways to a new one, and that these
 * ways share one count of wrong tries with the sign-in. The second test covers a reset that is
 * sent twice.
 */
import { expect, test } from "vitest";
import { openClinic, PASSWORD } from "../../clinic-fixture.ts";
import { seats } from "../../seed/people.ts";

const newPassword = "Another 1";
/**
 * The last item is the status of a refusal: the reset answers 400, the request 200 with `ok:
 * false`.
 */
const ways = [
  ["resets their own password", `/api/staff/seats/${seats.owner.id}/reset-credential`, {}, 400],
  ["asks a colleague to approve a new one", "/api/staff/password-requests", { newPassword }, 200],
] as const;

test.each(ways)(
  "an owner who %s needs the present one, and can't guess it",
  async (_way, path, fields, refused) => {
    const { as, signIn, platform } = openClinic({ rateLimits: true });
    const owner = as("owner");
    const change = async (currentPassword?: string, clientRef?: string) => {
      const { status, body } = await owner("POST", path, { ...fields, currentPassword, clientRef });
      return [status, body.reason];
    };
    expect(await change()).toEqual([refused, "password_required"]);
    // Every answer gets lost, so each try is sent twice.
    for (const clientRef of ["1", "1", "2", "2", "3", "3", "4", "4"]) {
      expect(await change("wrong", clientRef)).toEqual([refused, "password_incorrect"]);
    }
    // The fifth wrong try: four above, as a repeat doesn't count and neither does the one without
    // a password. After it even the right password is refused, here and at the sign-in.
    expect((await signIn(seats.owner.email, "wrong")).status).toBe(400);
    expect(await change(PASSWORD)).toEqual([refused, "unavailable"]);
    expect((await signIn(seats.owner.email)).status).toBe(429);

    platform.clock.advance(10 * 60_000);
    expect(await change(PASSWORD)).toEqual([200, undefined]);
  },
);

test("a new password whose answer got lost is still the same when the owner asks again", async () => {
  const { as, signIn } = openClinic();
  const owner = as("owner");
  const fields = { currentPassword: PASSWORD, clientRef: "once" };
  // The clientRef stays the same, which marks the second call as a repeat.
  const reset = async () => (await owner("POST", ways[0][1], fields)).body.password;
  const first = await reset();
  expect(await reset()).toBe(first);
  expect((await signIn(seats.owner.email, first)).status).toBe(200);
});
