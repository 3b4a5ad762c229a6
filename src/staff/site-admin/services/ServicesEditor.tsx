// What the clinic offers, and what it costs. Patients book from this list too.
import { useRef, useState } from "react";
import { listSiteServices, patchSiteService } from "../../../data/api/site-content.ts";
import type { Id } from "../../../data/records/session.ts";
import type { SiteService } from "../../../data/records/site.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { useMoves } from "../../staff-kit/order/use-moves.ts";
import { useDraft } from "../../workspace/drafts.tsx";
import { ContentFrame } from "../parts/ContentFrame.tsx";
import { changeSiteRead, noteRevised } from "../parts/site-reads.ts";
import { useAskFirst } from "../parts/UnsavedQuestion.tsx";
import type { OnDirtyChange } from "../parts/unsaved.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { ArchivedServices } from "./ArchivedServices.tsx";
import { ServiceCard } from "./ServiceCard.tsx";
import { ServiceFields } from "./ServiceFields.tsx";
import styles from "./ServicesEditor.module.css";
import { SERVICES } from "./service-kind.ts";
import { useServiceList } from "./use-service-list.ts";

export function ServicesEditor({ onDirtyChange }: { onDirtyChange?: OnDirtyChange }) {
  const t = useSiteTexts();
  const askFirst = useAskFirst();
  // Called once for the whole editor. The cards, the form for a new service and the archived rows
  // share its forms and its `busy`.
  const list = useServiceList(onDirtyChange);
  /** The service whose pictures show. They are a draft because captions that were typed there are one. */
  const [galleryId, showGallery] = useDraft<Id | null>("open gallery", null);
  /** The service whose rarer actions show on a phone. */
  const [panelId, showPanel] = useState<Id | null>(null);
  const records = useRef<HTMLDivElement>(null);
  // When the focused part of the list disappears, such as a row that was just restored, the
  // container takes the focus. Its `tabIndex` of -1 makes that possible without adding a stop for
  // the Tab key.
  const focus = useLostFocus(records);
  /** A form stays in its place although a colleague has archived its service meanwhile. */
  const isListed = ({ id, archived }: SiteService) => !archived || id === list.edited?.id;
  // `isMovable` is the same test that splits the lists below, so a service moves among the
  // neighbours that are seen on the page. The writes go through `list.run`, which ties them to the
  // list's other writes.
  const { ordered, isMoving, move } = useMoves<SiteService>({
    isMovable: isListed,
    read: listSiteServices,
    store: async (services) => {
      // One after the other. A write that throws ends the loop, and the places stored before it
      // stay, so two services can share a place until a later move sets them apart.
      for (const { id, sortOrder } of services) await patchSiteService(id, { sortOrder });
    },
    show: (services) => {
      changeSiteRead<SiteService[]>(SERVICES.path, () => services);
      noteRevised(SERVICES.entity);
    },
    write: list.run,
  });
  const active = ordered(list.items);
  // The exact opposite of what the cards show, so each service stands in one of the two lists.
  const archived = list.items.filter((service) => !isListed(service));

  /** Captions that aren't saved go with the gallery that is open. */
  const openGallery = (id: Id | null, next?: () => void) =>
    askFirst(list.inside.isDirty, () => {
      // This runs only when the question is settled or wasn't needed. The old captions are dropped
      // before another gallery shows, and `next` comes last.
      list.inside.discard();
      showGallery(id);
      next?.();
    });

  // If the pictures of this service are open, they are closed first, and the write waits as
  // `next`: whoever chooses to keep unsaved captions doesn't archive the service. With another
  // gallery open, or none, the write starts at once.
  function archive(service: SiteService): void {
    const write = () => void list.write(service, { archived: true });
    if (service.id === galleryId) openGallery(null, write);
    else write();
  }

  return (
    <ContentFrame
      list={list}
      texts={{ lede: t.wsLede, add: t.wsAdd, create: t.wsCreate, empty: t.wsEmpty }}
      fields={(open) => <ServiceFields {...open} mode="add" question={list.question} />}
      isEmpty={active.length === 0}
    >
      <div ref={records} tabIndex={-1} className={styles.records} {...focus}>
        {active.map((service) => (
          <ServiceCard
            key={service.id}
            service={service}
            list={list}
            active={active}
            isMoving={isMoving}
            onMove={move}
            hasGallery={service.id === galleryId}
            onGallery={() => openGallery(service.id === galleryId ? null : service.id)}
            onArchive={() => archive(service)}
            hasPanel={service.id === panelId}
            onPanel={() => showPanel(service.id === panelId ? null : service.id)}
          />
        ))}
        {archived.length > 0 && <ArchivedServices services={archived} list={list} />}
      </div>
    </ContentFrame>
  );
}
