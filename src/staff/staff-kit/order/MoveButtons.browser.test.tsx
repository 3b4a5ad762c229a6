/*
 * Renders three rows in a real browser, with a list that ignores the first move and carries out
 * later ones. It checks that focus follows the row that really moves, not the one pressed before
 * it.
 */
import { useState } from "react";
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { moved } from "../../../kit/use-moved-row.ts";
import { renderStaff } from "../../workspace/staff-fixture.tsx";
import { MoveButtons } from "./MoveButtons.tsx";

/** The first press is refused. */
function List() {
  const [ids, setIds] = useState(["a", "b", "c"]);
  const [presses, setPresses] = useState(0);
  return ids.map((id, place) => (
    <MoveButtons
      key={id}
      item={{ id }}
      among={ids.map((id) => ({ id }))}
      onMove={(by) => {
        setPresses(presses + 1);
        // `presses` is still the count before this press, so 0 refuses the first one.
        if (presses > 0) setIds(moved(ids, place, by));
      }}
      names={{ up: `${id} up`, down: `${id} down` }}
    />
  ));
}

test("a row whose move was refused leaves the focus to the row that moves next", async () => {
  await renderStaff(<List />);
  await page.getByRole("button", { name: "b up" }).click();
  const next = page.getByRole("button", { name: "c up" });
  await next.click();
  // Each row has two buttons, so index 2 is "up" of the second row.
  await expect.element(page.getByRole("button").nth(2)).toHaveAccessibleName("c up");
  await expect.element(next).toHaveFocus();
});
