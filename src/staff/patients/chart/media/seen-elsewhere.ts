// A photo is shown to the patient, or hidden, in the gallery and in the progress series separately. Where it is hidden
// in one while the patient still sees it in the other, people read this.
import type { Lang } from "../../../../shell/boot/language.ts";

export const SEEN_ELSEWHERE: Record<Lang, { inSeries: string; inGallery: string }> = {
  en: {
    inSeries: "The patient sees it in the series. Hide it there.",
    inGallery: "The patient sees it in the gallery. Hide it there.",
  },
  ar: {
    inSeries: "يراها المريض في السلسلة، وتُخفى من هناك.",
    inGallery: "يراها المريض في المعرض، وتُخفى من هناك.",
  },
};
