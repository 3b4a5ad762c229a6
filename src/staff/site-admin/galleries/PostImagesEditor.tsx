/*
 * Sets up the shared gallery editor for one post: the list, entity, patch call and title are fixed
 * here, while onDirtyChange passes through in rest and all handling of pictures stays in
 * GalleryEditor.
 */
import { patchSitePostImages } from "../../../data/api/site-content.ts";
import type { Id } from "../../../data/records/session.ts";
import type { OnDirtyChange } from "../parts/unsaved.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { GalleryEditor } from "./GalleryEditor.tsx";

type PostImagesEditorProps = { postId: Id; onDirtyChange?: OnDirtyChange };

export const PostImagesEditor = ({ postId, ...rest }: PostImagesEditorProps) => (
  <GalleryEditor
    ownerId={postId}
    list="posts"
    entity="post"
    patch={patchSitePostImages}
    title={useSiteTexts().wpImages}
    loading={{ spinner: 22, height: 60 }}
    {...rest}
  />
);
