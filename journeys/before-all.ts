// Builds the pages once, before the workers start.
import { buildPages } from "../scripts/build-pages.ts";
import { JOURNEY_BUILD } from "./build-settings.ts";

export default async function buildForJourneys() {
  process.env.TAVRIN_JOURNEY_PAGES = await buildPages(JOURNEY_BUILD);
}
