// The home of a patient who is signed in.
import { useState } from "react";
import type { ClinicBrand, PortalUser } from "../../data/records/portal.ts";
import { useStore } from "../../kit/store.ts";
import { ToastRegion } from "../../kit/toasts/ToastRegion.tsx";
import { toastStore } from "../../kit/toasts/toast-store.ts";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { tellMissingPart } from "../../shell/boot/old-page.ts";
import { mayLosePage } from "../../shell/boot/reload-page.ts";
import { useLatePart } from "../../shell/boot/use-late-part.ts";
import { usePortal } from "../portal-context.ts";
import { NOTICE_COPY } from "../provider/notice-copy.ts";
import { ONLY_PREVIEW } from "../provider/preview-copy.ts";
import { HomeDialogs, type OpenDialog } from "./HomeDialogs.tsx";
import { HomeFrame } from "./HomeFrame.tsx";
import { HomePage } from "./HomePage.tsx";
import { HomeSkeleton } from "./HomeSkeleton.tsx";
import { takeHeadStart } from "./head-start.ts";
import { homeDataOf, UnclearQuestionError } from "./home-data.ts";
import type { TabKey } from "./NavigationBar.tsx";
import { useHomeReads } from "./use-home-reads.ts";
import { useQuestion } from "./use-question.ts";

const COPY = {
  en: {
    unclear:
      "We don’t know yet whether your message has arrived. Please send it again: the clinic gets it only once.",
    rest: "Your first message had arrived. What you wrote since is still in the field.",
  },
  ar: {
    unclear: "لا نعرف بعد إن كانت رسالتك قد وصلت. أرسلها مرة أخرى، ولن تصل إلى العيادة إلا مرة واحدة.",
    rest: "وصلت رسالتك الأولى. أما ما كتبته بعدها فلم يُرسَل، وما زال في خانة الكتابة.",
  },
};

/** Near the top: the dialog stays open when its request fails, and its buttons in sight. */
const ABOVE_BUTTONS = "calc(100dvh - 136px)";

/**
 * Importing the module also runs its top level, which sets the question about losses and plans the
 * early fetch of the sign-in.
 */
const loadExtras = async () => (await import("./HomeExtras.tsx")).HomeExtras;

type HomeScreenProps = {
  user: PortalUser;
  brand: ClinicBrand;
  /** Answers whether the patient is signed out. */
  signOut: () => Promise<boolean>;
};

/**
 * Holds the state that the frame, the pages, the dialogs and the toasts share. Until the first
 * data is there, the skeleton stands in for all but the toasts, with a way to retry and to sign
 * out.
 */
export function HomeScreen({ user, brand, signOut }: HomeScreenProps) {
  const { db, isAr, lang, t, isPreview } = usePortal();
  const copy = COPY[lang];
  // Made in the first render and then kept, so a later change of `db` or `user` has no effect on
  // it. Another patient needs a new mount.
  const [home] = useState(() => homeDataOf(db, user.patientId, takeHeadStart(user.id)));
  const data = useStore(home.shown);
  const [{ shown, showToast: showPortalToast, showFailure, closeToast }] = useState(toastStore);
  const toast = useStore(shown);
  /** `why` is for patients. The platform takes nothing from an operator who only looks. */
  const showNotDone = (why: string) => showFailure(isPreview ? ONLY_PREVIEW[lang] : why);
  const [activeTab, setActiveTab] = useState<TabKey>("visits");
  const [opened, setOpened] = useState<OpenDialog>({});
  // HomeExtras reports this height. The page makes room at its end for it, and the toast moves up
  // by it.
  const [covered, setCovered] = useState(0);
  const question = useQuestion({
    send: (body, clientRef) => {
      closeToast(); // it may say of the last try that it failed
      return home.sendQuestion(body, clientRef);
    },
    // An unclear failure asks the patient to send again, which the text can promise to be harmless
    // as the clinic gets the message only once. Other failures get the general text.
    onFailed: (error) =>
      showNotDone(error instanceof UnclearQuestionError ? copy.unclear : t.manageActionFail),
    onRest: () => showFailure(copy.rest),
  });

  /** What was said of an earlier try doesn't hold any more, neither at the next one nor beside its result. */
  function open(dialog: OpenDialog): void {
    closeToast();
    // The whole object is replaced, not merged, so opening one dialog closes the one before, and
    // `open({})` closes whichever is open.
    setOpened(dialog);
  }

  const tellMissing = (isOldPage: boolean) =>
    tellMissingPart({ lang, showFailure }, isOldPage, NOTICE_COPY[lang].troubleBody);

  // `{ bookingOpen: true }` counts as a dialog and makes the home occupied. `{ manageTarget }`
  // counts as a dialog too, but leaves the home unoccupied unless a question is being sent.
  const hasDialog = Object.values(opened).some(Boolean);
  // A question about a visit goes on showing when the visit is.
  const isOccupied = (hasDialog && !opened.manageTarget) || question.chatSending;
  const reads = useHomeReads(home, isOccupied, activeTab === "chat");

  const Extras = useLatePart(loadExtras, false, () => {});
  const leaving = useOneWrite();
  // Two answers can keep the patient here: a no to the question about losses ends it silently,
  // while a failed sign-out is told. A preview skips the question.
  const leave = () =>
    leaving.run(async () => {
      if (!isPreview && !(await mayLosePage("signOut"))) return;
      if (!(await signOut())) showFailure(NOTICE_COPY[lang].stillIn);
    });

  // Opening the alerts marks them as read, but not in a preview: an operator's look must not use
  // up the patient's unread marks.
  function selectTab(tab: TabKey): void {
    setActiveTab(tab);
    if (tab === "alerts" && !isPreview) home.markAlertsRead();
  }

  // The toast's distance from the bottom adds 12 pixels only above a card: `covered` 100 gives 112
  // + 84 = 196 pixels plus the safe area, and 0 gives just 84 plus that area.
  return (
    <>
      {data ? (
        <>
          <HomeFrame
            {...{ activeTab, selectTab }}
            patientLite={data.patientLite}
            unreadAlerts={data.alertItems.filter(({ readAt }) => !readAt).length}
            onSignOut={leave}
            isSigningOut={leaving.busy}
          >
            <HomePage
              {...{ user, brand, data, reads, activeTab, selectTab, question, open, hasDialog, covered }}
              onMissing={(isOldPage) => {
                // Leaves the page that can't be shown; otherwise the patient would stay on an
                // empty one.
                setActiveTab("visits");
                tellMissing(isOldPage);
              }}
            />
          </HomeFrame>
          <HomeDialogs
            {...{ opened, home, brand, showPortalToast, showNotDone }}
            onClose={() => open({})}
            onMissing={(isOldPage) => {
              // First close, then tell: `open` clears the toast, so the other order would wipe out
              // the message.
              open({});
              tellMissing(isOldPage);
            }}
          />
          {Extras && !isPreview && (
            <Extras isAr={isAr} areAlertsOpen={activeTab === "alerts"} onHeight={setCovered} />
          )}
        </>
      ) : (
        <HomeSkeleton
          failure={reads.failure}
          onRetry={reads.load}
          onSignOut={leave}
          isSigningOut={leaving.busy}
        />
      )}
      <ToastRegion
        toast={toast}
        lang={lang}
        onClose={closeToast}
        bottom={
          opened.deleteOpen
            ? ABOVE_BUTTONS
            : `calc(${covered && covered + 12}px + 84px + env(safe-area-inset-bottom, 0px))`
        }
      />
    </>
  );
}
