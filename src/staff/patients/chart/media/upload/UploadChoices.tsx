// What is to be done with a picked file: how a picture or a film is kept, and where it shows.
import { formatBytes } from "../../../../../data/tables/sizes.ts";
import { resolveForLane } from "../../../../../shell/files/classify-upload.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import { latin } from "./latin.ts";
import styles from "./UploadChoices.module.css";
import type { Choices, Upload } from "./uploads.ts";

/**
 * Shows the choices that fit the file's kind, with a hint on what the chosen one means. Nothing is
 * kept here: the pressed buttons are read from `upload`, and a press goes up through `onChoose`,
 * so the display follows once a changed `upload` comes back down. Pictures choose a lane and a
 * destination, films a mode with its details, and other files just get their size and a hint.
 * `storeFile` later reads the lane and the film's settings from the same upload.
 */
const COPY = {
  en: {
    general: "General",
    diagnostic: "Diagnostic",
    generalHint: "WebP, ≤1920px — light & fast for documentation.",
    gifHint: "GIF, kept as it is, so it still moves.",
    diagnosticHint: "Full resolution, lossless — for X-rays & anything you diagnose from.",
    gallery: "Gallery",
    series: "Progress series",
    galleryHint: "Adds to the bottom of the patient’s photo gallery.",
    seriesHint: "Adds a new dated entry to the patient’s progress timeline.",
    full: "Full quality",
    optimize: "Optimize",
    fullHint: "Original size & length, no transcode.",
    optimizeHint: "Transcoded after upload — no caps.",
    split: "Split into sections",
    pdfHint: "Stored as-is (no re-encode). Opens in the PDF viewer.",
    scanHint: "Stored byte-for-byte — never re-encoded. Opens in your system viewer.",
    pairHint:
      "If the lab sent a pair (a .hdr beside its .img), upload both files — each is stored on its own.",
  },
  ar: {
    general: "عام",
    diagnostic: "تشخيصي",
    generalHint: "WebP، ≤1920px — خفيف وسريع للتوثيق.",
    gifHint: "GIF، يُحفظ كما هو ليبقى متحركاً.",
    diagnosticHint: "دقة كاملة بلا ضغط — للأشعة وكل ما تُشخّص منه.",
    gallery: "المعرض",
    series: "سلسلة المتابعة",
    galleryHint: "تُضاف إلى أسفل معرض صور المريض.",
    seriesHint: "تُضيف مدخلاً جديداً بتاريخه إلى الخط الزمني لمتابعة المريض.",
    full: "جودة كاملة",
    optimize: "تحسين",
    fullHint: "الحجم والطول الأصلي، بلا تحويل.",
    optimizeHint: "يُحوّل بعد الرفع — بلا حدود.",
    split: "تقسيم إلى مقاطع",
    pdfHint: "يُحفظ كما هو بلا تحويل. يُفتح في عارض PDF.",
    scanHint: "يُحفظ كما هو بالبايت — بلا إعادة ترميز. يُفتح في عارض النظام.",
    pairHint: `إذا أرسل المختبر ملفين معاً (${latin(".hdr")} مع ${latin(".img")}) فارفع كليهما — يُحفظ كل ملف على حدة.`,
  },
};

type UploadChoicesProps = { upload: Upload; onChoose: (choices: Choices) => void };

/**
 * For a picture, a press hands over just the key that was changed, such as `{ lane: "diagnostic"
 * }`. The receiver has to leave the other choices as they are.
 */
export function UploadChoices({ upload, onChoose }: UploadChoicesProps) {
  const { lang } = useStaff();
  const t = COPY[lang];
  const { kind } = upload.classified;
  if (kind === "image") {
    const { lane, destination, classified } = upload;
    // Puts the same question to `resolveForLane` as `contentOf` does before sending, so the hint
    // about WebP appears only where re-encoding is planned. In the diagnostic lane the answer
    // isn't shown.
    const generalHint = resolveForLane(classified, lane).reEncode ? t.generalHint : t.gifHint;
    return (
      <>
        <Choice
          options={{ general: t.general, diagnostic: t.diagnostic }}
          chosen={lane}
          onChoose={(lane) => onChoose({ lane })}
        />
        <p className={styles.hint}>{lane === "diagnostic" ? t.diagnosticHint : generalHint}</p>
        <Choice
          options={{ gallery: t.gallery, series: t.series }}
          chosen={destination}
          onChoose={(destination) => onChoose({ destination })}
          isDestination
        />
        <p className={styles.hint}>{destination === "series" ? t.seriesHint : t.galleryHint}</p>
      </>
    );
  }
  // What gets past this line has nothing to choose. A PDF has its own hint, any other kind gets
  // the one for scans, and "attachment" also gets the advice about pairs.
  if (kind === "video") return <FilmChoices upload={upload} onChoose={onChoose} />;
  return (
    <p className={styles.hint}>
      <bdi>{formatBytes(upload.file.size)}</bdi> · {kind === "pdf" ? t.pdfHint : t.scanHint}
      {kind === "attachment" && ` ${t.pairHint}`}
    </p>
  );
}

function FilmChoices({ upload: { video }, onChoose }: UploadChoicesProps) {
  const { lang } = useStaff();
  const t = COPY[lang];
  // Quality and splitting matter only when optimizing, and `filmFields` leaves them out for full
  // quality. Their values stay in `video` meanwhile, so switching back to optimizing shows them as
  // they were.
  const isOptimized = video.mode === "optimize";
  // Hands over the whole `video` object, because its fields are nested under one key. From
  // optimize, 720p and no split, a press on 480p gives optimize, 480p and no split; without the
  // spread the mode and the split would be missing.
  const choose = (change: Partial<Upload["video"]>) => onChoose({ video: { ...video, ...change } });
  return (
    <>
      <Choice
        options={{ full: t.full, optimize: t.optimize }}
        chosen={video.mode}
        onChoose={(mode) => choose({ mode })}
      />
      {isOptimized && (
        <>
          <Choice
            options={{ "720p": "720p", "480p": "480p" }}
            chosen={video.quality}
            onChoose={(quality) => choose({ quality })}
          />
          <label className={styles.split}>
            <input type="checkbox" checked={video.split} onChange={() => choose({ split: !video.split })} />
            {t.split}
          </label>
        </>
      )}
      <p className={styles.hint}>{isOptimized ? t.optimizeHint : t.fullHint}</p>
    </>
  );
}

/**
 * `Key` ties the three together: there must be words for each possible choice, and `onChoose` can
 * only report one of them. With `chosen` null no button is pressed.
 */
type ChoiceProps<Key extends string> = {
  options: Record<Key, string>;
  chosen: Key | null;
  onChoose: (key: Key) => void;
  isDestination?: boolean;
};

/**
 * The buttons stand in the order in which the options are written. That holds for keys such as
 * "720p", but one that is a whole number, such as "720", would be moved to the front by
 * `Object.entries`. The cast is needed because that function gives its keys back as plain strings.
 * A press on the chosen button reports it again. `isDestination` changes only the data attributes,
 * not the behaviour.
 */
function Choice<Key extends string>({ options, chosen, onChoose, isDestination }: ChoiceProps<Key>) {
  return (
    <div className={styles.choice} data-dest-toggle={isDestination ? "" : undefined}>
      {(Object.entries(options) as [Key, string][]).map(([key, words]) => (
        <button
          key={key}
          type="button"
          aria-pressed={key === chosen}
          data-dest={isDestination ? key : undefined}
          onClick={() => onChoose(key)}
        >
          {words}
        </button>
      ))}
    </div>
  );
}
