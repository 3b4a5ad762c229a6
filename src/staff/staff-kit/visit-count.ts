import { counted } from "../../data/tables/counted.ts";

/** "3 visits" */
export const visitCount = {
  en: counted("en", { one: "1 visit", other: "{n} visits" }),
  ar: counted("ar", { one: "زيارة واحدة", two: "زيارتان", few: "{n} زيارات", other: "{n} زيارة" }),
};
