// News, events and milestones of the clinic, each with its pictures.
import { patchSitePost } from "../../../data/api/site-content.ts";
import { POST_KINDS, type SitePost } from "../../../data/records/site.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { POST_TEXTS } from "../../../data/tables/site-limits.ts";
import { ChoiceButtons } from "../../../kit/fields/ChoiceButtons.tsx";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { Pill } from "../../staff-kit/admin-form/Pill.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { PostImagesEditor } from "../galleries/PostImagesEditor.tsx";
import { ContentFrame } from "../parts/ContentFrame.tsx";
import { RecordCard } from "../parts/RecordCard.tsx";
import { TextPair } from "../parts/TextPair.tsx";
import { trimmed } from "../parts/trimmed.ts";
import type { OnDirtyChange } from "../parts/unsaved.ts";
import { type ContentKind, type OpenForm, useContentList } from "../parts/use-content-list.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import styles from "./PostsEditor.module.css";

/**
 * Only what the form edits. The pictures of a post aren't part of it: PostImagesEditor handles
 * them apart and reports its own unsaved changes through `list.inside.tell`.
 */
type PostDraft = Pick<SitePost, "kind" | "titleEn" | "titleAr" | "bodyEn" | "bodyAr">;

/**
 * How posts differ from other site content, for useContentList. It stands outside the component,
 * so each render hands over the same object.
 */
const POSTS: ContentKind<SitePost, PostDraft> = {
  entity: "post",
  path: "/posts",
  patch: patchSitePost,
  empty: { kind: "post", titleEn: "", titleAr: "", bodyEn: "", bodyAr: "" },
  // Names its five fields one by one, so that the id and whatever else a post carries stay out of
  // the draft. A new text field must be added here, in `empty` and in PostDraft.
  draftOf: ({ kind, titleEn, titleAr, bodyEn, bodyAr }) => ({ kind, titleEn, titleAr, bodyEn, bodyAr }),
  fieldsOf: trimmed,
  // A title in one language is enough, and spaces don't count: "  " and "" give "", so the post
  // isn't filled. The body has no say, so a post with nothing but a body isn't filled either.
  isFilled: ({ titleEn, titleAr }) => (titleEn + titleAr).trim() !== "",
  staysOpen: true,
};

/**
 * Keeps one list state for the whole page: the frame and each card get the same `list`, and both
 * draw their form with the same `fields`.
 */
export function PostsEditor({ onDirtyChange }: { onDirtyChange?: OnDirtyChange }) {
  const { isAr } = useStaff();
  const t = useSiteTexts();
  const list = useContentList(POSTS, onDirtyChange);
  // PostFields is rendered as a component and not called, because it uses a hook of its own.
  const fields = (open: OpenForm<PostDraft>) => <PostFields {...open} />;
  return (
    <ContentFrame
      list={list}
      texts={{ lede: t.wpLede, add: t.wpNew, create: t.wpCreate, empty: t.wpEmpty }}
      fields={fields}
      isEmpty={list.items.length === 0}
    >
      {list.items.map((post) => (
        <RecordCard
          key={post.id}
          list={list}
          item={post}
          title={inLanguage(post.titleEn, post.titleAr, isAr)}
          // Beside "published", an ordinary post would have the same Arabic word twice.
          badge={post.kind !== "post" && <Pill tone="draft">{t[`wpKind_${post.kind}`]}</Pill>}
          texts={{
            save: t.wpSave,
            publish: t.wpPublish,
            unpublish: t.wpUnpublish,
            archive: t.wpArchive,
            restore: t.wpRestore,
          }}
          told={{ published: t.webLiveTag, unpublished: t.webDraftTag }}
          fields={fields}
        >
          <PostImagesEditor postId={post.id} onDirtyChange={list.inside.tell} />
        </RecordCard>
      ))}
    </ContentFrame>
  );
}

/**
 * Holds no state: the draft comes in, and a choice of kind goes out through `change` as a partial
 * draft with nothing but `kind`. While the form is being saved, such a choice is dropped, so the
 * draft keeps the kind it had.
 */
function PostFields({ draft, change, isSaving }: OpenForm<PostDraft>) {
  const t = useSiteTexts();
  // What both text pairs have in common. They differ in their label, name, placeholder and number
  // of rows.
  const pair = { draft, change, isSaving, limits: POST_TEXTS };
  return (
    <>
      <div className={styles.kind}>
        <span aria-hidden="true">{t.wpKind}</span>
        <ChoiceButtons
          label={t.wpKind}
          choices={POST_KINDS.map((kind) => ({ id: kind, label: t[`wpKind_${kind}`] }))}
          chosen={draft.kind}
          onChoose={(kind) => isSaving || change({ kind })}
          mark="data-post-kind"
        />
      </div>
      <div className={form.langGrid}>
        <TextPair {...pair} label={t.wpFieldTitle} name="title" placeholder={t.wpTitlePh} />
      </div>
      <div className={form.langGrid}>
        <TextPair {...pair} label={t.wpBody} name="body" placeholder={t.wpBodyPh} rows={5} />
      </div>
    </>
  );
}
