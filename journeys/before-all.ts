// Runs once before all journeys: the workers only read the built pages.
import { buildPages } from "../scripts/build-pages.ts";
import { JOURNEY_BUILD } from "./build-settings.ts";

export default async function buildForJourneys() {
  process.env.TAVRIN_JOURNEY_PAGES = await buildPages(JOURNEY_BUILD);
}
