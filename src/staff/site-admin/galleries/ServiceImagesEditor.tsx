/*
 * Sets up the shared gallery editor for one service, with its own list, entity, patch call, title
 * and smaller loading area; onDirtyChange passes through in rest, and all handling of pictures
 * stays in GalleryEditor.
 */
import { patchSiteServiceImages } from "../../../data/api/site-content.ts";
import type { Id } from "../../../data/records/session.ts";
import type { OnDirtyChange } from "../parts/unsaved.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { GalleryEditor } from "./GalleryEditor.tsx";

type ServiceImagesEditorProps = { serviceId: Id; onDirtyChange?: OnDirtyChange };

export const ServiceImagesEditor = ({ serviceId, ...rest }: ServiceImagesEditorProps) => (
  <GalleryEditor
    ownerId={serviceId}
    list="services"
    entity="service"
    patch={patchSiteServiceImages}
    title={useSiteTexts().wsGallery}
    loading={{ spinner: 20, height: 40 }}
    {...rest}
  />
);
