// The page between header and navigation. What all of them know of the patient comes from the home.
import { type CSSProperties, useState } from "react";
import type { ClinicBrand, PortalUser } from "../../data/records/portal.ts";
import { useFocusBack } from "../../kit/use-focus-back.ts";
import { useLostFocus } from "../../kit/use-lost-focus.ts";
import type { ZoomImage } from "../../shell/images/ImageZoomViewer.tsx";
import { AsOfLine } from "../as-of/AsOfLine.tsx";
import { usePortal } from "../portal-context.ts";
import { clinicZone } from "../portal-dates.ts";
import { VisitsTab } from "../visits/VisitsTab.tsx";
import type { OpenDialog } from "./HomeDialogs.tsx";
import styles from "./HomePage.module.css";
import type { HomePart, ShownHome } from "./home-data.ts";
import { LatePart } from "./LatePart.tsx";
import type { TabKey } from "./NavigationBar.tsx";
import type { HomeReads } from "./use-home-reads.ts";
import type { useQuestion } from "./use-question.ts";

/** What each page shows of the home, and so how old it is. */
const PARTS: Record<TabKey, HomePart[]> = {
  visits: ["upcoming"],
  plan: ["rest"],
  chat: ["queries"],
  alerts: ["alertItems", "upcoming"],
  account: ["upcoming"],
};

type HomePageProps = {
  user: PortalUser;
  brand: ClinicBrand;
  data: ShownHome;
  reads: HomeReads;
  activeTab: TabKey;
  selectTab: (tab: TabKey) => void;
  question: ReturnType<typeof useQuestion>;
  open: (dialog: OpenDialog) => void;
  /** One of them is open. */
  hasDialog: boolean;
  /** How much of the page's end lies under a card, in pixels. */
  covered: number;
  /** The page's code can't be fetched. */
  onMissing: (isOldPage: boolean) => void;
};

/** What the patient has set here stays while they look at another page. */
export function HomePage(props: HomePageProps) {
  const { activeTab, covered, hasDialog, brand, data, reads } = props;
  const { isAr } = usePortal();
  // One failed part is enough to show the line below, and it names the oldest reading. On the
  // alerts page, with `alertItems` read at 10:05 and `upcoming` at 10:00, it says 10:00, so
  // nothing on the page is older than stated.
  const known = PARTS[activeTab].map((part) => data.known[part]);
  // Kept here and not in `Content`, because `main` has the tab as its key: a change of tab builds
  // everything below it anew, and state held there is lost.
  const [compareSplit, setCompareSplit] = useState(62);
  // What was pressed may be gone, such as the button of a visit that was cancelled.
  const content = useFocusBack<HTMLDivElement>(hasDialog);
  const lostFocus = useLostFocus(content);
  // The room at the end is the larger of the two heights, not their sum: a card of 120 pixels with
  // a banner room of 48 gives 120. The column has `tabIndex` -1 so that code can focus it without
  // making it a stop for the Tab key.
  return (
    <main
      key={activeTab}
      className={styles.page}
      style={{ "--covered": `max(${covered}px, var(--banner-room, 0px))` } as CSSProperties}
      data-portal-page={activeTab}
      {...lostFocus}
    >
      <div ref={content} className={styles.column} tabIndex={-1}>
        <Content {...props} {...{ compareSplit, setCompareSplit }} />
      </div>
      {known.some(({ hasFailed }) => hasFailed) && (
        <div className={styles.asOf}>
          <AsOfLine
            isAr={isAr}
            readAt={Math.min(...known.map(({ readAt }) => readAt))}
            timezone={clinicZone(brand)}
            isReading={reads.isReading}
            onReadAgain={reads.load}
          />
        </div>
      )}
    </main>
  );
}

type ContentProps = HomePageProps & { compareSplit: number; setCompareSplit: (split: number) => void };

/**
 * Picks the page for the tab. Only the visits are imported directly; the other pages go through
 * `LatePart` and need `onMissing` for when their code can't be fetched.
 */
function Content(props: ContentProps) {
  const { user, brand, data, reads, activeTab, selectTab, question, open, onMissing } = props;
  const { compareSplit, setCompareSplit } = props;
  const { isAr, lang, t, isPreview } = usePortal();
  // Null means that no image is enlarged. This state goes with a change of tab, so the viewer
  // never reappears on coming back to the plan.
  const [zoomView, setZoomView] = useState<{ images: ZoomImage[]; index: number } | null>(null);
  const { patientLite, shownAlbum, upcoming, alertItems, queries } = data;
  const book = () => open({ bookingOpen: true });

  switch (activeTab) {
    // HomeScreen starts on this page and returns to it when another page's code is missing, so it
    // mustn't depend on late code itself. The album line takes the Arabic title only in Arabic and
    // only if there is one; otherwise it falls back to the general title.
    case "visits":
      return (
        <VisitsTab
          {...{ isAr, t, upcoming }}
          known={data.known.upcoming}
          timezone={clinicZone(brand)}
          name={isAr ? patientLite?.displayNameAr : patientLite?.displayNameEn}
          albumLine={(isAr && shownAlbum?.titleAr) || shownAlbum?.title || ""}
          onBook={book}
          onManage={(manageTarget) => open({ manageTarget })}
        />
      );
    case "plan":
      return (
        <>
          <LatePart
            part="plan"
            {...{ onMissing, isAr, t, compareSplit }}
            {...data}
            onCompareSplit={setCompareSplit}
            isReading={reads.isReading}
            onReadAgain={reads.load}
            onZoom={(images, index) => setZoomView({ images, index })}
          />
          {zoomView && (
            <LatePart part="zoom" {...{ onMissing, lang }} {...zoomView} onClose={() => setZoomView(null)} />
          )}
        </>
      );
    // The state in `question` belongs to HomeScreen, so it outlives this page when the patient
    // looks at another tab.
    case "chat":
      return (
        <LatePart
          part="chat"
          {...{ onMissing, isAr, t, brand, queries }}
          {...question}
          onSend={question.sendChat}
        />
      );
    case "alerts":
      return (
        <LatePart
          part="alerts"
          {...{ onMissing, isAr, t, isPreview, alertItems, upcoming }}
          userId={user.id}
          timezone={clinicZone(brand)}
          onRebook={() => {
            // Booking starts over the visits, so that the patient is on that page when the dialog
            // closes.
            selectTab("visits");
            book();
          }}
          onDeleteAccount={() => open({ deleteOpen: true })}
        />
      );
    // The readings are passed with the time of `upcoming`, the same part that `PARTS` lists for
    // this page.
    case "account":
      return (
        <LatePart
          part="account"
          {...{ onMissing, isAr, t, isPreview, patientLite, brand, upcoming }}
          sessionUser={user}
          readAt={data.known.upcoming.readAt}
        />
      );
  }
}
