/*
 * Lists the services that are out of the active cards, each with a button that brings it back. A
 * press goes through the `list` shared with the cards and writes `archived: false` for that one
 * service. Nothing is kept here: a row goes when ServicesEditor, which picks the rows, no longer
 * counts the service as archived.
 */
import type { SiteService } from "../../../data/records/site.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { Pill } from "../../staff-kit/admin-form/Pill.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import styles from "./ServicesEditor.module.css";
import type { ServiceList } from "./use-service-list.ts";

/**
 * `services` comes filtered from ServicesEditor. A service that was archived while its form is
 * open isn't among them, so it doesn't stand here and as a card at once.
 */
export function ArchivedServices({ services, list }: { services: SiteService[]; list: ServiceList }) {
  const { isAr } = useStaff();
  const t = useSiteTexts();
  return (
    <section className={form.card} data-ws-archived="">
      <h3>{t.webArchivedTag}</h3>
      <p className={form.hint}>{t.wsArchivedNote}</p>
      <ul className={styles.archived}>
        {services.map((service) => (
          <li key={service.id}>
            <Pill tone="archived">{t.webArchivedTag}</Pill>
            <strong {...AUTO_DIR}>{inLanguage(service.nameEn, service.nameAr, isAr) || "—"}</strong>
            <button
              type="button"
              data-btn="back"
              aria-disabled={list.busy}
              onClick={(event) => isSecondPress(event) || void list.write(service, { archived: false })}
              data-ws-restore={service.id}
            >
              {t.wsRestore}
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}
