// Stands in the home's place until everything has been read for the first time. If that fails, it says why. Patients can sign
// out and call the clinic meanwhile.
import hidden from "../../kit/visually-hidden.module.css";
import { CallClinic } from "../look/CallClinic.tsx";
import { ppBtnPrimary, ppCard, ppEmpty, ppType } from "../look/style-tokens.ts";
import { usePortal } from "../portal-context.ts";
import { NOTICE_COPY } from "../provider/notice-copy.ts";
import { HomeHeader } from "./HomeHeader.tsx";
import styles from "./HomeSkeleton.module.css";

/**
 * The keys `offline`, `silent` and `refused` are the values of `LoadFailure`, because `Failure`
 * looks its text up with `copy[failure]`. A new kind of failure needs a text in both languages, or
 * that lookup no longer type-checks.
 */
const COPY = {
  en: {
    hello: "Hello",
    loading: "Loading…",
    offline: "There is no connection, so your visits can’t be shown yet.",
    silent: NOTICE_COPY.en.troubleBody,
    refused: "Your visits can’t be shown right now. Please try again, or call the clinic.",
    retry: "Retry",
  },
  ar: {
    hello: "مرحبًا",
    loading: "جارٍ التحميل…",
    offline: "لا يوجد اتصال، لذلك لا يمكن عرض زياراتك الآن.",
    silent: NOTICE_COPY.ar.troubleBody,
    refused: "تعذّر عرض زياراتك الآن. حاول مرة أخرى أو اتصل بالعيادة.",
    retry: "إعادة المحاولة",
  },
};

/** "silent": the clinic gave no answer, although the device has a network. */
export type LoadFailure = "offline" | "silent" | "refused";

/**
 * Both handlers and `isSigningOut` belong to the caller. Nothing here keeps state, so what is on
 * screen follows from the props and the portal's language alone.
 */
type HomeSkeletonProps = {
  /**
   * Null means that the first reading is still under way. As soon as there is a value, the alert
   * with its retry button replaces the grey bars, and null brings them back.
   */
  failure: LoadFailure | null;
  onRetry: () => void;
  onSignOut: () => void;
  isSigningOut: boolean;
};

/**
 * The header and `CallClinic` stand outside the choice between the two states, so they stay
 * mounted when loading turns into a failure or back.
 */
export function HomeSkeleton({ failure, onRetry, onSignOut, isSigningOut }: HomeSkeletonProps) {
  return (
    <div className={styles.screen}>
      <HomeHeader {...{ onSignOut, isSigningOut }} />
      <main className={styles.page}>
        {failure ? <Failure failure={failure} onRetry={onRetry} /> : <Loading />}
        <CallClinic />
      </main>
    </div>
  );
}

/**
 * `role="alert"` has screen readers announce the text when it replaces the skeleton. The kind of
 * failure is also written to `data-portal-load-failed`, which the browser tests read.
 */
function Failure({ failure, onRetry }: { failure: LoadFailure; onRetry: () => void }) {
  const copy = COPY[usePortal().lang];
  return (
    <>
      <h1 style={ppType.display}>{copy.hello}</h1>
      <div role="alert" className={styles.failure} style={ppEmpty()} data-portal-load-failed={failure}>
        <p style={ppType.body}>{copy[failure]}</p>
        <button type="button" data-btn="solid" style={ppBtnPrimary()} onClick={onRetry}>
          {copy.retry}
        </button>
      </div>
    </>
  );
}

/**
 * The headings are the real ones from the dictionary, and bars stand in just for what has to be
 * read. As bars say nothing to a screen reader, the visually hidden text does.
 */
function Loading() {
  const { lang, t } = usePortal();
  const copy = COPY[lang];
  return (
    <div className={styles.parts} data-portal-skeleton="" role="status" aria-busy="true" aria-live="polite">
      <span className={hidden.hidden}>{copy.loading}</span>
      <Bar width="92px" height={11} />
      <h1 style={ppType.display}>{copy.hello}</h1>
      <Bar width="min(58ch, 100%)" height={13} />
      {[t.upcomingTitle, t.planTitle].map((title) => (
        <section key={title} className={styles.card} style={ppCard()} data-clay="">
          <h2 style={ppType.h2}>{title}</h2>
          <Row widths={["68%", "42%"]} />
          <Row widths={["52%", "34%"]} />
        </section>
      ))}
    </div>
  );
}

/**
 * React turns the numeric height into pixels, while the width is a string so that it can also be a
 * percentage or a `min()`. The class name is a global one, not one of this module's styles.
 */
const Bar = ({ width, height }: { width: string; height: number }) => (
  <span className="skeleton" style={{ width, height }} />
);

/**
 * Each width also serves as the React key of its bar, so the two widths of a row must differ.
 */
const Row = ({ widths }: { widths: [string, string] }) => (
  <div className={styles.row}>
    <Bar width="44px" height={44} />
    <div>
      {widths.map((width) => (
        <Bar key={width} width={width} height={13} />
      ))}
    </div>
  </div>
);
