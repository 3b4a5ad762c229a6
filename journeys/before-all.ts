// Runs once before all journeys: the workers only read the built pages.
import { buildPages, WITH_RECORDS_PAGE } from "../scripts/build-pages.ts";

export default async function buildForJourneys() {
  process.env.TAVRIN_JOURNEY_PAGES = await buildPages(WITH_RECORDS_PAGE);
}
