// The texts of the settings, which no other screen loads.
import { priceList as pricesAr } from "../workspace/dictionary/ar/price-list.ts";
import { settings as settingsAr } from "../workspace/dictionary/ar/settings.ts";
import { priceList as prices } from "../workspace/dictionary/en/price-list.ts";
import { settings } from "../workspace/dictionary/en/settings.ts";
import { useStaff } from "../workspace/staff-context.tsx";

/**
 * The price list is spread last, so its text wins where both have the same key.
 */
const TEXTS = { en: { ...settings, ...prices }, ar: { ...settingsAr, ...pricesAr } };

/**
 * The return type makes the compiler demand every English key in Arabic too.
 */
export const useSettingsTexts = (): typeof TEXTS.en => TEXTS[useStaff().lang];
