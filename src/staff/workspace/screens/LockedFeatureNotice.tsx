// Somebody who asked for a locked feature is sent to a screen of their own, with the feature's name in the parameter
// `locked`. This notice above that screen says why.

import { useState } from "react";
import { useSearch } from "wouter";
import { Icon } from "../../../kit/Icon.tsx";
import { useStaff } from "../staff-context.tsx";
import styles from "./LockedFeatureNotice.module.css";
import type { Viewer } from "./screen-table.ts";
import { useViewer } from "./use-viewer.ts";

const COPY = {
  grant: {
    en: {
      tag: "Locked · access required",
      title: "Site admin is locked for your account",
      text: "A clinic superadmin grants this from Site admin → Admins & seats.",
    },
    ar: {
      tag: "مقفل · صلاحية مطلوبة",
      title: "إدارة الموقع مقفلة لحسابك",
      text: "يمنح هذه الصلاحية مشرف العيادة من «إدارة الموقع ← المشرفون والمقاعد».",
    },
  },
  "platform-owner": {
    en: {
      tag: "Restricted · platform oversight",
      title: "The platform console is not available to this account",
      text: "This console belongs to the Tavrin platform operator alone — it is not granted from inside a clinic, and nothing was taken from your account. Your work lives on your usual screens.",
    },
    ar: {
      tag: "مقيّد · إشراف المنصّة",
      title: "وحدة إشراف المنصّة ليست متاحة لهذا الحساب",
      text: "هذه اللوحة لمشغّل منصّة تافرين وحده — لا تُمنح من داخل العيادة، ولم تفقد شيئاً من صلاحياتك. عملك كله في شاشاتك المعتادة.",
    },
  },
};

function lockOf(feature: string | null, viewer: Viewer): keyof typeof COPY | null {
  if (feature === "website" && viewer.isReceptionistView && !viewer.isSiteEditor) return "grant";
  return feature === "superadmin" && !viewer.isOperator ? "platform-owner" : null;
}

/** Reads the address only when it is mounted, so it needs a key that changes with the path. */
export function LockedFeatureNotice() {
  const { lang, t } = useStaff();
  const search = useSearch();
  const [feature, setFeature] = useState(() => new URLSearchParams(search).get("locked"));
  const lock = lockOf(feature, useViewer());
  if (!lock) return null;
  const { tag, title, text } = COPY[lock][lang];
  return (
    <section
      role="status"
      aria-live="polite"
      className={styles.notice}
      data-role="tier-locked-notice"
      data-locked-feature={lock === "grant" ? "website" : "superadmin"}
      data-locked-reason={lock}
    >
      <span className={styles.tile}>
        <Icon name="lock" />
      </span>
      <div className={styles.words}>
        <span className={styles.tag}>{tag}</span>
        <h2>{title}</h2>
        <p>{text}</p>
      </div>
      <button type="button" data-btn="back" data-locked-dismiss="" onClick={() => setFeature(null)}>
        {t.lockSiteDismiss}
      </button>
    </section>
  );
}
