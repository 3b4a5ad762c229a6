// The home of a patient who is signed in: what they have open, and what their buttons do.
import { useRef, useState } from "react";
import type { ClinicBrand, PortalUser } from "../../data/records/portal.ts";
import { useStore } from "../../kit/store.ts";
import { ToastRegion } from "../../kit/toasts/ToastRegion.tsx";
import { toastStore } from "../../kit/toasts/toast-store.ts";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { usePortal } from "../portal-context.ts";
import { VisitsTab } from "../visits/VisitsTab.tsx";
import type { ManageTarget } from "../visits/visit-rows.ts";
import { HomeFrame } from "./HomeFrame.tsx";
import { HomeSkeleton } from "./HomeSkeleton.tsx";
import { homeDataOf } from "./home-data.ts";
import type { TabKey } from "./NavigationBar.tsx";
import { useAccountDeletion } from "./use-account-deletion.ts";
import { useHomeReads } from "./use-home-reads.ts";
import { useQuestion } from "./use-question.ts";

const COPY = {
  en: {
    stillIn: "You are still signed in on this phone: the clinic couldn’t be reached. Please try again.",
    rest: "Your first message had arrived. What you wrote since is still in the field.",
  },
  ar: {
    stillIn: "ما زلت مسجّل الدخول على هذا الهاتف لأن الاتصال بالعيادة تعذّر. حاول مرة أخرى.",
    rest: "رسالتك الأولى كانت قد وصلت. ما كتبته بعدها ما زال في الحقل ولم يُرسل.",
  },
};

/** At most one dialog is open. */
type Opened = { manageTarget?: ManageTarget; bookingOpen?: boolean; deleteOpen?: boolean };

type HomeScreenProps = {
  user: PortalUser;
  brand: ClinicBrand;
  /** Answers whether the patient is signed out. */
  signOut: () => Promise<boolean>;
};

export function HomeScreen({ user, brand, signOut }: HomeScreenProps) {
  const { db, isAr, lang, t } = usePortal();
  const copy = COPY[lang];
  const [home] = useState(() => homeDataOf(db, user.patientId));
  const data = useStore(home.shown);
  const [toasts] = useState(toastStore);
  const { showToast, showFailure, closeToast } = toasts;
  const toast = useStore(toasts.shown);

  const [activeTab, setActiveTab] = useState<TabKey>("visits");
  const [{ manageTarget, bookingOpen, deleteOpen }, open] = useState<Opened>({});
  const leaving = useOneWrite();

  const { chatDraft, onChatDraft, chatSending, sendChat } = useQuestion({
    send: home.sendQuestion,
    onFailed: () => showFailure(t.manageActionFail),
    onRest: () => showFailure(copy.rest),
  });
  const { deleteReason, setDeleteReason, deleteBusy, requestAccountDelete } = useAccountDeletion(
    () => {
      open({});
      showToast(t.ppDeleteAccountSent);
    },
    () => showFailure(t.ppDeleteAccountFail),
  );

  // Readings ask for the latest value, also those that were arranged before a dialog opened.
  const dialogOpen = useRef(false);
  dialogOpen.current = Boolean(manageTarget || bookingOpen || deleteOpen || deleteBusy || chatSending);
  const { failure, load } = useHomeReads(home, dialogOpen, activeTab === "chat");

  function selectTab(tab: TabKey): void {
    setActiveTab(tab);
    if (tab === "alerts") home.markAlertsRead();
  }

  const leave = () =>
    leaving.run(async () => {
      if (!(await signOut())) showFailure(copy.stillIn);
    });

  const region = (
    <ToastRegion
      toast={toast}
      lang={lang}
      onClose={closeToast}
      bottom="calc(84px + env(safe-area-inset-bottom, 0px))"
    />
  );
  if (!data) {
    return (
      <>
        <HomeSkeleton failure={failure} onRetry={load} />
        {region}
      </>
    );
  }

  const { patientLite, shownAlbum, upcoming, alertItems } = data;
  return (
    <>
      <HomeFrame
        {...{ patientLite, activeTab, selectTab }}
        unreadAlerts={alertItems.filter(({ readAt }) => !readAt).length}
        onSignOut={leave}
        isSigningOut={leaving.busy}
      >
        {activeTab === "visits" && (
          <VisitsTab
            {...{ isAr, t, upcoming }}
            name={isAr ? patientLite?.displayNameAr : patientLite?.displayNameEn}
            albumLine={(isAr && shownAlbum?.titleAr) || shownAlbum?.title || ""}
            onBook={() => open({ bookingOpen: true })}
            onManage={(target) => open({ manageTarget: target })}
          />
        )}
      </HomeFrame>
      {region}
    </>
  );
}
