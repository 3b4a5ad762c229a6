// The clinic's back office in three views: the day with its rooms, assistants and devices, the stock, and one's own day.
import { useId } from "react";
import { restMovedRows } from "../../kit/moved-rows.ts";
import { TabStrip } from "../../kit/TabStrip.tsx";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import { ScreenHead } from "../staff-kit/ScreenHead.tsx";
import { DraftKeeper } from "../workspace/drafts.tsx";
import { useStaff } from "../workspace/staff-context.tsx";
import { useLeftState } from "../workspace/use-as-left.ts";
import { ClinicOpsFacet } from "./clinic/ClinicOpsFacet.tsx";
import { useEntryDraft } from "./clinic/use-entry-draft.ts";
import styles from "./InventoryScreen.module.css";
import { MyScheduleFacet } from "./mine/MyScheduleFacet.tsx";
import { StockFacet } from "./stock/StockFacet.tsx";

const COPY = {
  en: {
    lede: "The clinic’s day — rooms, assistants and devices — and the stock behind it.",
    views: "View",
    tabs: { clinic: "Clinic", stock: "Inventory", mine: "My schedule" },
  },
  ar: {
    lede: "يوم العيادة: الغرف والمساعدون والأجهزة — والمخزون وما يُخصم منه.",
    views: "العرض",
    tabs: { clinic: "العيادة", stock: "المخزون", mine: "جدولي" },
  },
};

/**
 * The order here is the order of the tabs. The Facet type is derived from this list, so a new view
 * also needs a label in both languages and a branch in the panel.
 */
const FACETS = ["clinic", "stock", "mine"] as const;
type Facet = (typeof FACETS)[number];

/**
 * Facets is a component of its own so that its hooks run beneath the DraftKeeper. The scroll
 * position is passed as a function, which gives the value at the time of the call, not of the
 * render.
 */
export const InventoryScreen = () => (
  <DraftKeeper name="clinic-day" placeOf={() => scrollY}>
    <Facets />
  </DraftKeeper>
);

function Facets() {
  const { lang, role, isOwnerView } = useStaff();
  const { isPhone } = usePhoneTier();
  const copy = COPY[lang];
  const id = useId();
  // Has to come before the view's state, whose second argument depends on it.
  const { isBegun } = useEntryDraft();
  // Whoever left a half-filled entry to add a patient goes on with it.
  const [facet, setFacet] = useLeftState<Facet>("clinic-day:view", isBegun ? "clinic" : "stock");
  // One answer for all three views: a receptionist or an owner's view gets the managing props, any
  // other role gets false in each.
  const isManager = role === "receptionist" || isOwnerView;
  // The strip and the panel's aria-labelledby both use this, so the two can't drift apart. With an
  // id of "x", the stock tab is "x-stock" and the panel is "x" itself.
  const idOf = (tab: Facet) => `${id}-${tab}`;
  // Only the chosen view is mounted, so switching tabs discards whatever the view keeps in plain
  // component state.
  return (
    <section
      ref={restMovedRows}
      className={styles.screen}
      data-screen-label="Inventory"
      data-inventory-screen=""
    >
      {/* On a phone the app's header says it. */}
      {!isPhone && <ScreenHead lede={copy.lede} />}
      <TabStrip
        tabs={FACETS}
        tab={facet}
        onSelect={setFacet}
        labels={copy.tabs}
        idOf={idOf}
        panelId={id}
        ariaLabel={copy.views}
        marksOf={(tab) => ({ "data-inv-facet": tab })}
        data-inv-facets=""
      />
      <div id={id} role="tabpanel" aria-labelledby={idOf(facet)}>
        {facet === "clinic" && <ClinicOpsFacet canManageRooms={isManager} />}
        {facet === "stock" && <StockFacet canManage={isManager} />}
        {facet === "mine" && <MyScheduleFacet canPickPerson={isManager} />}
      </div>
    </section>
  );
}
