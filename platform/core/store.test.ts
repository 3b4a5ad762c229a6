/*
 * Drives the store against real SQLite, mostly in memory, and on disk where a second connection
 * must find what the first one left. Tables are made with `define` or `exec`, written through the
 * store, and then read back or looked up in SQLite's own catalogue. That shows both the conversion
 * of values and what a new start does to an existing schema.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { Store } from "./store.ts";

test("columns hold true, false and lists", () => {
  const store = new Store(":memory:");
  store.define("create table if not exists notes (id text, pinned boolean not null, readers json)");
  store.insert("notes", { id: "a", pinned: true, readers: ["sara"] });
  store.run("insert into notes values (?, ?, ?)", "b", false, null);
  expect(store.all("select * from notes order by id")).toEqual([
    { id: "a", pinned: true, readers: ["sara"] },
    { id: "b", pinned: false, readers: null },
  ]);
  // The conversion follows the declared type of the source column, so another name in the result
  // doesn't lose it.
  expect(store.get("select pinned as isPinned from notes where pinned")).toEqual({ isPinned: true });

  // An undefined value leaves its column out of the statement, so the id stays. The row is found
  // through `:rowId`, which can't clash with a changed column.
  store.update("notes", "a", { pinned: false, readers: ["sara", "ali"], id: undefined });
  expect(store.get("select * from notes where id = 'a'")).toEqual({
    id: "a",
    pinned: false,
    readers: ["sara", "ali"],
  });
});

test("a store of an earlier version gets the columns that were added since, and keeps its rows", () => {
  const folder = mkdtempSync(join(tmpdir(), "tavrin-store-"));
  try {
    const file = join(folder, "store.sqlite");
    const old = new Store(file);
    old.define("create table if not exists notes (id text primary key)");
    old.insert("notes", { id: "a" });
    old.close();

    // The index needs `kind`, which the old table lacks, so `define` must add columns before it
    // runs these statements.
    const tables = `
      create table if not exists notes (
        id text primary key, pinned boolean not null default false, kind text not null default 'note', readers json
      );
      create index if not exists notesByKind on notes (kind);
      create table if not exists readers (id text primary key);
    `;
    // The second start finds the columns present; adding one twice would fail.
    for (const _ of ["first start", "second start"]) {
      const store = new Store(file);
      store.define(tables);
      expect(store.all("select * from notes")).toEqual([
        { id: "a", pinned: false, kind: "note", readers: null },
      ]);
      expect(store.all("select * from readers")).toEqual([]);
      store.close();
    }
  } finally {
    rmSync(folder, { recursive: true });
  }
});

test("an index that was defined differently in an earlier version is made anew", () => {
  const store = new Store(":memory:");
  const tables = (columns: string) => `
    create table if not exists notes (id text primary key, patientId text);
    create index if not exists notesOfPatient on notes (${columns});`;
  // The passes make the index, replace it because its text differs, and then leave it as it is.
  for (const columns of ["patientId", "patientId, id", "patientId, id"]) {
    store.define(tables(columns));
    const present = store.all<{ name: string }>("select name from pragma_index_info('notesOfPatient')");
    expect(present.map(({ name }) => name).join(", ")).toBe(columns);
  }
});

test("effects that can't be undone run only after the transaction is stored", () => {
  const store = new Store(":memory:");
  store.exec("create table notes (id text primary key)");
  const done: string[] = [];
  const write = (id: string) => {
    store.insert("notes", { id });
    store.afterwards(() => done.push(`${id} ${store.all("select id from notes").length}`));
  };
  // The inner transaction joins the outer one, so its end is not yet a commit and runs no effect.
  store.transaction(() => {
    store.transaction(() => write("a"));
    write("b");
    expect(done).toEqual([]);
  });
  // Both effects count two rows, so even the first ran after both inserts.
  expect(done).toEqual(["a 2", "b 2"]);
  const refused = () =>
    store.transaction(() => {
      write("c");
      throw new Error("refused");
    });
  expect(refused).toThrow("refused");
  // An effect left over from the refused transaction would run at this commit.
  store.transaction(() => {});
  expect(done).toHaveLength(2);
});

test("the statistics of a large table come from some of its rows, so that nobody waits for them", () => {
  const store = new Store(":memory:");
  store.define(
    "create table if not exists visits (clinicId text); create index if not exists byClinic on visits (clinicId)",
  );
  store.exec(`with recursive numbers (n) as (select 1 union all select n + 1 from numbers where n < 30000)
    insert into visits select 'one' from numbers`);
  store.refreshStatistics();
  const { stat } = store.get<{ stat: string }>("select stat from sqlite_stat1 where idx = 'byClinic'") ?? {};
  // The text begins with the number of rows, then the average for one clinic. A full count would
  // give 30000 for both, so a second number below 20000 shows that only a part was read.
  const [rows, ofOneClinic] = (stat ?? "").split(" ").map(Number) as [number, number];
  expect(rows).toBeGreaterThan(20_000);
  expect(ofOneClinic).toBeLessThan(20_000);
});
