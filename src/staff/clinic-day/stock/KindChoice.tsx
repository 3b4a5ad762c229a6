// Whether a material is used up or is a device.
import type { InventoryItem } from "../../../data/records/stock.ts";
import { INVENTORY_KINDS, type InventoryKind } from "../../../data/records/stock.ts";
import { kindLabel } from "../../../data/tables/stock-kinds.ts";
import { ChoiceButtons } from "../../../kit/fields/ChoiceButtons.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { KIND } from "./stock-texts.ts";

type KindChoiceProps = {
  /** Older materials may have none. */
  kind: InventoryItem["kind"];
  onChange: (kind: InventoryKind) => void;
  /** The attribute of its buttons. */
  mark: `data-${string}`;
  /** Stands before the kind in that attribute's value. */
  markPrefix?: string;
};

export function KindChoice({ kind, onChange, ...marks }: KindChoiceProps) {
  const { lang, isAr } = useStaff();
  const choices = INVENTORY_KINDS.map((id) => ({ id, label: kindLabel(id, isAr) }));
  return <ChoiceButtons label={KIND[lang]} choices={choices} chosen={kind} onChoose={onChange} {...marks} />;
}
