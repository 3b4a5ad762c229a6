// Builds the pages once, before the workers start.
import { buildPages } from "../scripts/build-pages.ts";
import { JOURNEY_BUILD, REMOTE_BUILD } from "./build-settings.ts";

export default async function buildForJourneys() {
  const [pages] = await Promise.all([JOURNEY_BUILD, REMOTE_BUILD].map(buildPages));
  process.env.TAVRIN_JOURNEY_PAGES = pages;
}
