// Opens the clinic's public website and the patients' app, and copies the booking link.

import { useState } from "react";
import { copyText } from "../../../kit/copy-text.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { openExternalUrl } from "../../../shell/bridges/phone-shell.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import sections from "../deck/sections.module.css";
import { SettingsBlock } from "../parts/SettingsBlock.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import styles from "./SiteSection.module.css";

export function SiteSection() {
  const { session, showToast } = useStaff();
  const texts = useSettingsTexts();
  // Either may be empty: without siteUrl the button opens "/site", and without waLink the whole
  // row for copying is left out.
  const { siteUrl, waLink } = session;
  /** Without the clipboard, people copy the link by hand. The message is gone too soon for that. */
  const [isLinkShown, showLink] = useState(false);
  // A plain function that returns the button, not a component. The id only marks the button in the
  // page, and the address alone decides what opens.
  const openButton = (id: "site" | "portal", label: string, address: string) => (
    <button type="button" data-btn="solid" onClick={() => openExternalUrl(address)} data-eco-btn={id}>
      <span>
        {label} <Icon name="outside" />
      </span>
    </button>
  );
  return (
    <div className={sections.card} data-settings-site-card="">
      <SettingsBlock icon="globe" title={texts.lockWebsiteTitle}>
        {openButton("site", texts.ecoOpenSite, siteUrl || "/site")}
        {waLink && (
          <div className={styles.link} data-settings-walink-row="">
            <span>{texts.waLinkLabel}</span>
            <button
              type="button"
              data-btn="back"
              onClick={async () => {
                // The answer decides both lines below, so they wait for it.
                const isCopied = await copyText(waLink);
                // Set after every attempt, so a later copy that works hides the link again.
                showLink(!isCopied);
                // On failure the toast carries the link itself. For example, a first press that
                // fails shows the link in the toast and below the button, and a second that works
                // leaves only the note that it was copied.
                showToast(isCopied ? texts.waLinkCopied : waLink);
              }}
              data-settings-walink-copy=""
            >
              {texts.waLinkCopy}
            </button>
            {isLinkShown && (
              <bdi dir="ltr" className={styles.byHand}>
                {waLink}
              </bdi>
            )}
          </div>
        )}
      </SettingsBlock>
      <SettingsBlock icon="phone" title={texts.lockAppTitle}>
        {openButton("portal", texts.ecoOpenPortal, "/portal")}
      </SettingsBlock>
    </div>
  );
}
