// Invites patients to install the app, in a card over the bottom of the home.
import { Icon } from "../../kit/Icon.tsx";
import { useBottomChrome } from "../../shell/boot/bottom-chrome.ts";
import { ppBtnPrimary, ppBtnText, ppType } from "../look/style-tokens.ts";
import { usePortal } from "../portal-context.ts";
import { IosSteps } from "./IosSteps.tsx";
import styles from "./PortalInstallInvitation.module.css";
import { useInvitation } from "./use-invitation.ts";
import { useUpdateWaiting } from "./use-update-waiting.ts";

const COPY = {
  en: {
    android: {
      title: "Install the clinic app on your phone",
      body: "Open it with one tap from your home screen, and get appointment reminders without opening a browser.",
    },
    ios: {
      title: "Add the app to your Home Screen",
      body: "So appointment reminders can reach you and the app opens with one tap.",
    },
    close: "Close",
    notNow: "Not now",
    install: "Install",
    gotIt: "Got it",
  },
  ar: {
    android: {
      title: "ثبّت تطبيق العيادة على هاتفك",
      body: "افتحه بلمسة واحدة من شاشتك الرئيسية، واستقبل تذكير مواعيدك دون فتح المتصفح.",
    },
    ios: {
      title: "أضف التطبيق إلى شاشتك الرئيسية",
      body: "لتصلك تذكيرات المواعيد ويفتح التطبيق بلمسة واحدة.",
    },
    close: "إغلاق",
    notNow: "ليس الآن",
    install: "تثبيت",
    gotIt: "فهمت",
  },
};

type PortalInstallInvitationProps = {
  /** It may begin: the home has loaded, and nothing else is asked. */
  ready: boolean;
  /** Something else on the page says already how to install the app on Apple's phones. */
  suppressIos?: boolean;
};

export function PortalInstallInvitation({ ready, suppressIos = false }: PortalInstallInvitationProps) {
  const { isAr, lang } = usePortal();
  const isUpdateWaiting = useUpdateWaiting();
  const { variant, dismiss, install } = useInvitation(ready);
  // The offers of push and of an update lie in the same place. They may come late, and the invitation is there again after them.
  const { prompt } = useBottomChrome(true, false);
  if (!variant || isUpdateWaiting || prompt > 0 || (variant === "ios" && suppressIos)) return null;

  const copy = COPY[lang];
  const { title, body } = copy[variant];
  return (
    <div className={styles.invitation} role="status" aria-live="polite" data-install-invite={variant}>
      <span className={styles.icon}>
        <Icon name={variant === "ios" ? "share" : "phone"} size={22} />
      </span>
      <div className={styles.text}>
        <p style={{ ...ppType.body, fontWeight: 700 }}>{title}</p>
        <p className={styles.soft} style={ppType.small}>
          {body}
        </p>
      </div>
      <button
        type="button"
        className={styles.close}
        aria-label={copy.close}
        onClick={dismiss}
        data-install-invite-btn="close"
      >
        <Icon name="cross" size={18} />
      </button>
      {variant === "ios" && <IosSteps isAr={isAr} />}
      <div className={styles.actions}>
        {variant === "android" && (
          <button
            type="button"
            data-btn="text"
            style={ppBtnText()}
            onClick={dismiss}
            data-install-invite-btn="dismiss"
          >
            {copy.notNow}
          </button>
        )}
        <button
          type="button"
          className={styles.main}
          data-btn="solid"
          style={ppBtnPrimary()}
          onClick={variant === "android" ? install : dismiss}
          data-install-invite-btn={variant === "android" ? "install" : "gotit"}
        >
          {variant === "android" ? copy.install : copy.gotIt}
        </button>
      </div>
    </div>
  );
}
