/*
 * Types into the field as an owner would, with the real parser behind it, and reads what assistive
 * technology is told. Unfinished and well-formed keys must leave the field valid and without an
 * alert, while a bad key needs both the alert and the invalid mark.
 */
import { useState } from "react";
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { parseRecoveryKey, recoveryKeyText } from "../../../data/tables/recovery-key.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { RecoveryKeyField } from "./RecoveryKeyField.tsx";

const KEY = recoveryKeyText(new Uint8Array(32).fill(7));

/**
 * The field keeps no text itself, so this holds it and parses it anew on each change.
 */
function TypedKey() {
  const [typed, setTyped] = useState("");
  return (
    <RecoveryKeyField value={typed} onChange={setTyped} disabled={false} state={parseRecoveryKey(typed)} />
  );
}

test("the key field says how far somebody has come, and what is wrong", async () => {
  await renderStaff(<TypedKey />);
  const field = page.getByRole("textbox", { name: "Recovery key" });
  const alert = page.getByRole("alert");
  await expect.element(field).toHaveAccessibleDescription("0 / 56");
  // Six characters count as five because the separator is no symbol. Small letters are accepted
  // too.
  for (const [typed, told] of [
    [KEY.slice(0, 6), "5 / 56 — characters entered so far"],
    [KEY.toLowerCase(), /^56 \/ 56 — Well formed/],
  ] as const) {
    await field.fill(typed);
    await expect.element(field).toHaveAccessibleDescription(told);
    await expect.element(field).toBeValid();
    await expect.element(alert).not.toBeInTheDocument();
  }
  for (const [typed, told] of [
    [`${KEY}0`, "longer than a key"],
    [`U${KEY.slice(1)}`, "The letter U is never used"],
    [`Z${KEY.slice(1)}`, "This key has a typo"],
  ] as const) {
    await field.fill(typed);
    await expect.element(alert).toMatchTextContent(told);
    await expect.element(field).toBeInvalid();
  }
});
