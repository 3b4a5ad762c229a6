/*
 * Holds the label of each type in ALL_NOTIF_TYPES to its title in NOTIFY_BRIEF_TITLES, in both
 * languages. Labels that notifTypeMeta takes from the loaded texts instead could otherwise drift
 * from that table.
 */
import { expect, test } from "vitest";
import { ALL_NOTIF_TYPES } from "../../../data/records/alerts.ts";
import { NOTIFY_BRIEF_TITLES } from "../../../data/tables/notify-detail.ts";
import { loadFrameTexts, STR } from "../dictionary/dictionary.ts";
import { notifTypeMeta } from "./notif-types.ts";

test.each(["en", "ar"] as const)("in %s, the app names an alert as its push does", async (lang) => {
  await loadFrameTexts(lang);
  const texts = STR[lang];
  for (const type of ALL_NOTIF_TYPES) {
    expect(texts && notifTypeMeta(type, lang, texts).label).toBe(NOTIFY_BRIEF_TITLES[type][lang]);
  }
});
