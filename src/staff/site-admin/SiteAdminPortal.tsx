// The clinic's public site in one place: what it says, who may edit it, and its earlier versions. With "edit=1" in the
// address, the forms of everything on the site stand above the rest.

import { useEffect, useState } from "react";
import { useSearch } from "wouter";
import { Icon } from "../../kit/Icon.tsx";
import { openedIntoView } from "../../kit/into-view.ts";
import { isSecondPress } from "../../kit/second-press.ts";
import { ExternalLink } from "../../shell/services/ExternalLink.tsx";
import { ScreenHead } from "../staff-kit/ScreenHead.tsx";
import { isTyped } from "../staff-kit/sections/use-edits.ts";
import { DraftKeeper, useDrafts } from "../workspace/drafts.tsx";
import { useStaff } from "../workspace/staff-context.tsx";
import { ContentAdminsCard } from "./admins/ContentAdminsCard.tsx";
import { OwnerOnlyNotice } from "./admins/OwnerOnlyNotice.tsx";
import { RevisionHistoryPanel } from "./history/RevisionHistoryPanel.tsx";
import { UnsavedQuestion, useAskFirst } from "./parts/UnsavedQuestion.tsx";
import { useInside } from "./parts/unsaved.ts";
import styles from "./SiteAdminPortal.module.css";
import { openSiteInEditMode, publicPageLinks } from "./site-addresses.ts";
import { WebsiteEditor } from "./WebsiteEditor.tsx";

const COPY = {
  en: {
    lede: "Everything about your site’s content, images, and admin accounts — one obvious place.",
    content: "Site content",
    contentText:
      "Brand, services, team, results, and posts. What visitors already see changes as soon as you save. New posts are drafts until you publish them. Undo lives in Version history below.",
    openSite: "Open site in edit mode",
    preview: "Public page preview",
    previewText: "Exactly as a visitor sees it — no edit chrome.",
    admins: "Admins & seats",
    history: "Version history",
    advanced: "Edit the content here",
  },
  ar: {
    lede: "كل شيء يخص محتوى الموقع وصوره وحساباته من هنا — مكان واحد واضح.",
    content: "محتوى الموقع",
    contentText:
      "هوية العيادة والخدمات والفريق والنتائج والمنشورات. ما يراه الزوار يتغيّر فور الحفظ، أما المنشور الجديد فيبقى مسودّة حتى تنشره. ويمكنك التراجع من «سجل الإصدارات» أدناه.",
    openSite: "فتح الموقع في وضع التحرير",
    preview: "معاينة الصفحات العامة",
    previewText: "كما يراها الزائر تماماً — بلا أدوات تحرير.",
    admins: "المشرفون والمقاعد",
    history: "سجل الإصدارات",
    advanced: "تحرير المحتوى هنا",
  },
};

/**
 * Puts the keeper of drafts and the question about unsaved texts around `Portal`, which uses both
 * through hooks and so can't render them itself.
 */
export function SiteAdminPortal() {
  const { isPlatformSuperView } = useStaff();
  // Only the exact value counts: "edit=1" is edit mode, "edit=true" is not.
  const isEditMode = new URLSearchParams(useSearch()).get("edit") === "1";
  return (
    <DraftKeeper name="site-admin" placeOf={() => scrollY}>
      <UnsavedQuestion>
        {/* In each case the forms stand in another place, and a new `Portal` finds out whether an unsaved text has to show. */}
        <Portal key={`${isEditMode} ${isPlatformSuperView}`} isEditMode={isEditMode} />
      </UnsavedQuestion>
    </DraftKeeper>
  );
}

/** Whether texts were typed, or pictures couldn't be added yet. */
const isUnsaved = (drafts: Readonly<Record<string, unknown>>) =>
  Object.values(drafts).some((draft) => Array.isArray(draft) || isTyped(draft));

/**
 * Puts the forms in one place at most. With "edit=1" they stand on top for everybody. Without it
 * the operator gets `Advanced` at the end, and others see them on top only if they left a text
 * unsaved. `Advanced` is left out in edit mode, so two editors never work on the same drafts side
 * by side.
 */
function Portal({ isEditMode }: { isEditMode: boolean }) {
  const { lang, isAr, session, isOwnerView, isPlatformSuperView, refreshSession } = useStaff();
  const t = COPY[lang];
  // The owner may have taken the right away since the page was opened.
  useEffect(() => void refreshSession(), [refreshSession]);
  // `useState` keeps the answer of the first render, though the drafts are asked again at later
  // ones. Typing or saving therefore doesn't make the forms jump in or out while somebody works in
  // them. A new answer needs a new mount, which the `key` in `SiteAdminPortal` brings about.
  const [wasLeftUnsaved] = useState(useDrafts(isUnsaved));
  // Only the operator can unfold the forms further down. Everybody else finds a text that they left up here.
  const isEditing = isEditMode || (wasLeftUnsaved && !isPlatformSuperView);
  // The flag may be absent from the session, and the comparison turns that into a plain `false`.
  const pages = publicPageLinks(session.siteUrl, { hostIsTenant: session.hostIsTenant === true });
  // The forms follow `isEditing`, but the button for the edit mode follows `isEditMode`. Whoever
  // comes back to a left text sees both, since the address is still without "edit=1".
  return (
    <section className={styles.screen} data-screen-label="Site admin" data-admin-density="">
      <ScreenHead lede={t.lede} />
      {isEditing && <WebsiteEditor />}
      <section className={styles.card} data-siteadmin-content="">
        <h2>{t.content}</h2>
        <p>{t.contentText}</p>
        {!isEditMode && (
          <button
            type="button"
            data-btn="solid"
            onClick={() => openSiteInEditMode(session)}
            data-open-site-edit=""
          >
            <span>
              {t.openSite} <Icon name="outside" />
            </span>
          </button>
        )}
        <div className={styles.preview} data-siteadmin-preview="">
          <h3>{t.preview}</h3>
          <p>{t.previewText}</p>
          <div className={styles.pages}>
            {pages.map(({ key, labelEn, labelAr, href }) => (
              <ExternalLink key={key} href={href} className={styles.page} data-site-preview-link={key}>
                <Icon name="eye" size={22} />
                <span>{isAr ? labelAr : labelEn}</span>
              </ExternalLink>
            ))}
          </div>
        </div>
      </section>
      <section className={styles.card} data-siteadmin-admins="">
        <h2>{t.admins}</h2>
        {isOwnerView ? <ContentAdminsCard /> : <OwnerOnlyNotice isAr={isAr} />}
      </section>
      <section className={styles.card} data-siteadmin-history="">
        <h2>{t.history}</h2>
        <RevisionHistoryPanel />
      </section>
      {isPlatformSuperView && !isEditMode && <Advanced wasLeftUnsaved={wasLeftUnsaved} />}
    </section>
  );
}

/**
 * The operator's foldable copy of the forms. `WebsiteEditor` reports through `forms.tell` whether
 * something in it is unsaved, and the button uses that to decide between closing and asking.
 */
function Advanced({ wasLeftUnsaved }: { wasLeftUnsaved: boolean }) {
  const t = COPY[useStaff().lang];
  const askFirst = useAskFirst();
  // Starts unfolded if a text was left, because the operator would otherwise see no sign of it.
  const [isOpen, setOpen] = useState(wasLeftUnsaved);
  // Kept out here and not in the editor, since the button needs to know about unsaved texts and
  // has to be able to discard them.
  const forms = useInside();
  // Handed to `askFirst` instead of being called, so that it waits for the answer while something
  // is unsaved. Discarding comes before folding, as it is the mounted forms that told how to do
  // it. Folding alone would leave the drafts, and the texts would be back at the next opening.
  const close = () => {
    forms.discard();
    setOpen(false);
  };
  // A second press of a double click is dropped before the state is looked at. Without that, the
  // first press would open the section and the second would close it.
  return (
    <div className={styles.advanced}>
      <button
        type="button"
        className={styles.toggle}
        data-btn="card"
        aria-expanded={isOpen}
        onClick={(event) => isSecondPress(event) || (isOpen ? askFirst(forms.isDirty, close) : setOpen(true))}
        data-siteadmin-advanced-toggle=""
      >
        <Icon name="star" size={22} />
        <span>{t.advanced}</span>
        <Icon name="fold" size={22} />
      </button>
      {isOpen && (
        <div ref={openedIntoView} className={styles.panel} data-siteadmin-advanced="">
          <WebsiteEditor onDirtyChange={forms.tell} />
        </div>
      )}
    </div>
  );
}
