// The documents that the patient can open.
import type { PatientView } from "../../../../data/records/portal.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { captionOf } from "../media/gallery/stored-media.ts";
import { mediaLabel } from "../media/media-label.ts";
import { HiddenTray, ItemList, ViewItem, type ViewPart, ViewSection } from "./ViewSection.tsx";

type Report = PatientView["sections"]["reports"][number];

/**
 * The visible reports form the list and the hidden ones go to the tray, which only editors get.
 * With 0 visible and 3 hidden, the section says that it is empty and the tray beneath still offers
 * the 3.
 */
export function ReportsPart(part: ViewPart) {
  const { lang } = useStaff();
  const { reports } = part.view.sections;
  const seen = reports.filter(({ visible }) => visible);
  const hidden = reports.filter(({ visible }) => !visible);
  // Serves both lists. A report that is shown or hidden changes lists and so gets a new row, but
  // its tick or refusal goes along, because `changes` keeps these by item and not by row.
  const row = (item: Report) => (
    <ViewItem
      key={item.id}
      {...part}
      shelf="reports"
      item={item}
      marks={{ [item.visible ? "data-pv-report" : "data-pv-hidden-report"]: item.id }}
    >
      <h4>
        <bdi>{captionOf(item, lang) || mediaLabel(item.type, null, lang)}</bdi>
      </h4>
    </ViewItem>
  );
  return (
    <ViewSection
      {...part}
      name="reports"
      count={seen.length}
      isEmpty={seen.length === 0}
      list={<ItemList>{seen.map(row)}</ItemList>}
    >
      {part.isEditing && <HiddenTray count={hidden.length}>{hidden.map(row)}</HiddenTray>}
    </ViewSection>
  );
}
